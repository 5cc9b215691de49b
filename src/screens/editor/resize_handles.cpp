/*
 * Places eight squares around a selection, finds the one under the pointer, and works out the
 * rectangle that a drag leads to. A handle is defined by the edges it moves: its place and its
 * cursor follow from them, and `draggedRect` takes the same kind of set. `layout` has to run
 * before hit tests and drawing, as the squares are empty until then.
 */
#include "screens/editor/resize_handles.h"

#include <algorithm>

#include <wx/dc.h>

#include "widgets/graphics/smart_colour.h"

using Edge = GaugeEdge;

wxStockCursor ResizeHandles::Handle::cursor() const {
    if (!edges.has(Edge::Left) && !edges.has(Edge::Right)) return wxCURSOR_SIZENS;
    if (!edges.has(Edge::Top) && !edges.has(Edge::Bottom)) return wxCURSOR_SIZEWE;
    // Only corners get here. Top and left are both set at the top left and both unset at the
    // bottom right, which share one diagonal.
    return edges.has(Edge::Top) == edges.has(Edge::Left) ? wxCURSOR_SIZENWSE : wxCURSOR_SIZENESW;
}

ResizeHandles::ResizeHandles()
    : handles{{{Edge::Top, {}},
               {Edge::Left, {}},
               {Edge::Bottom, {}},
               {Edge::Right, {}},
               {Edge::Top | Edge::Left, {}},
               {Edge::Bottom | Edge::Left, {}},
               {Edge::Bottom | Edge::Right, {}},
               {Edge::Top | Edge::Right, {}}}} {}

void ResizeHandles::layout(const wxRect& rect) {
    // Half a handle further out, so the frame runs through the middle of the squares.
    outer = rect.Inflate(handleSize / 2, handleSize / 2);
    for (Handle& handle : handles) {
        // For x 10 and width 100, the left square covers 4 to 10, the right one 109 to 115, and a
        // middle one starts at 56. The outer squares thus share just the outermost pixel with the
        // rectangle.
        const auto place = [&](int length, Edge first, Edge last) {
            if (handle.edges.has(last)) return length - 1;
            return handle.edges.has(first) ? 1 - handleSize : (length - handleSize) / 2;
        };
        handle.rect = {rect.x + place(rect.width, Edge::Left, Edge::Right),
                       rect.y + place(rect.height, Edge::Top, Edge::Bottom), handleSize, handleSize};
    }
}

const ResizeHandles::Handle* ResizeHandles::hitTest(wxPoint point) const {
    // On a small rectangle the squares overlap. The first match wins, so sides go before corners.
    const auto hit =
        std::ranges::find_if(handles, [&](const Handle& each) { return each.rect.Contains(point); });
    return hit == handles.end() ? nullptr : &*hit;
}

void ResizeHandles::draw(wxDC& dc) const {
    const wxColour highlight = qwx::systemColour(wxSYS_COLOUR_HIGHLIGHT);
    dc.SetPen(highlight);
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    dc.DrawRectangle(outer);
    dc.SetPen(*wxWHITE_PEN);
    dc.SetBrush(highlight);
    for (const Handle& handle : handles) dc.DrawRectangle(handle.rect);
}

wxRect draggedRect(const wxRect& start, GaugeEdges edges, wxPoint way) {
    wxRect rect = start;
    // The right edge stays in place: with x 10 and width 50, dragging by 80 gives width 1 and x
    // 59, not a rectangle that is turned over.
    if (edges.has(Edge::Left)) {
        rect.width = std::max(1, start.width - way.x);
        rect.x += start.width - rect.width;
    }
    if (edges.has(Edge::Top)) {
        rect.height = std::max(1, start.height - way.y);
        rect.y += start.height - rect.height;
    }
    if (edges.has(Edge::Right)) rect.width = std::max(1, start.width + way.x);
    if (edges.has(Edge::Bottom)) rect.height = std::max(1, start.height + way.y);
    return rect;
}
