/*
 * Shows an audit as boxes joined by arrows, which the user can pan, zoom, select and open. The
 * layout has its own coordinates, and toWindow() maps them to the window with `scale` and `pan`,
 * for painting as well as for finding the box under the mouse. Changes of the view end in
 * updateView(), which applies the fit and the centring, limits the pan, sets the bars and has the
 * canvas redrawn. The code relies on the layout having a root box even without a channel; an empty
 * name marks that case.
 */
#include "features/channels/editor/channel_audit_graph.h"

#include <algorithm>
#include <cmath>

#include <wx/dcmemory.h>

#include "framework/base/translate.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/zoom_scroll_bar.h"

using qwx::systemColour;

namespace {

constexpr double leastAuditZoom = 5.0 / 12;
constexpr double mostAuditZoom = 8;

wxColour forTheme(wxImage::RGBValue light) {
    qwx::HslColour colour = qwx::rgbToHsl(light);
    // Mirrors the lightness and keeps the hue: white text, with lightness 1, becomes black in the
    // dark theme, and light fills become dark.
    colour.lightness = 1 - colour.lightness;
    const wxImage::RGBValue shown = qwx::isDarkTheme() ? qwx::hslToRgb(colour) : light;
    return {shown.red, shown.green, shown.blue};
}

struct AuditBoxLook {
    wxColour fill;
    wxColour border;
    int borderWidth = 1;
    wxColour text = systemColour(wxSYS_COLOUR_WINDOWTEXT);
};

AuditBoxLook lookOf(ChannelAuditNode::Kind kind) {
    switch (kind) {
        case ChannelAuditNode::Kind::Audited:
            return {forTheme({70, 130, 200}), forTheme({40, 90, 160}), 2, forTheme({255, 255, 255})};
        case ChannelAuditNode::Kind::Modifier:
            return {forTheme({220, 160, 60}), forTheme({160, 100, 20})};
        case ChannelAuditNode::Kind::Gauge:
            return {forTheme({180, 220, 180}), forTheme({80, 140, 80})};
        default:
            return {systemColour(wxSYS_COLOUR_BTNFACE), systemColour(wxSYS_COLOUR_BTNSHADOW)};
    }
}

/// Sets the bar's range, and returns the corrected pan. A graph that fits is centred.
int fitToBar(qwx::ZoomScrollBar2& bar, int pan, int content, int view) {
    // With a content of 1000 and a view of 400, the pan stays between -600 and 0, so no gap opens
    // at either end. A content of 300 gets a pan of 50, which centres it.
    const int fitted = content > view ? std::clamp(pan, view - content, 0) : (view - content) / 2;
    // The bar counts from the start of the content, the opposite sign of the pan. A centred graph
    // has a positive pan, which must not become a negative start.
    bar.setRange(std::max(0, -fitted), std::min(view, content), content);
    return fitted;
}

/// Returns the distance by which an area has to move to lie between the margins.
int distanceIntoView(int start, int length, int view, int margin) {
    // In a view of 400 with a margin of 16, an area from 380 to 480 has to move by 400 - 16 - 380
    // - 100 = -96. An area that already lies between the margins gives 0.
    return start < margin ? margin - start : std::min(0, view - margin - start - length);
}

} // namespace

ChannelAuditGraph::ChannelAuditGraph(wxWindow* parent)
    : Panel(parent, wxWANTS_CHARS),
      horizontalBar(new qwx::ZoomScrollBar2(this, wxHORIZONTAL)),
      verticalBar(new qwx::ZoomScrollBar2(this, wxVERTICAL)) {
    setFocusRule(qwx::FocusRule::Accepts);
    canvas.attach(this, [this](wxBitmap& bitmap) {
        wxMemoryDC dc(bitmap);
        paint(dc);
    });
    for (qwx::ZoomScrollBar2* const bar : {horizontalBar, verticalBar}) {
        bar->setHandlesEnabled(false);
        bar->changed.connect(this, [this, bar](int64_t start) {
            // Otherwise updateView() would centre the audited box again and undo the scrolling.
            isCentred = false;
            (bar == horizontalBar ? pan.x : pan.y) = int(-start);
            updateView();
        });
    }
    // The canvas holds a finished picture in the old colours.
    qwx::systemColoursChanged().connect(this, [this] { canvas.invalidate(); });
    bindEvents();
}

void ChannelAuditGraph::bindEvents() {
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        updateView();
    });
    Bind(wxEVT_LEFT_DOWN, &ChannelAuditGraph::onPress, this);
    Bind(wxEVT_MOTION, &ChannelAuditGraph::onMove, this);
    Bind(wxEVT_LEFT_UP, [this](wxMouseEvent&) { endDrag(); });
    // The capture is already gone here, so there is nothing to release.
    Bind(wxEVT_MOUSE_CAPTURE_LOST, [this](wxMouseCaptureLostEvent&) { draggedFrom.reset(); });
    Bind(wxEVT_LEFT_DCLICK, [this](wxMouseEvent& event) { activate(boxAt(event.GetPosition())); });
    Bind(wxEVT_MOUSEWHEEL, &ChannelAuditGraph::onWheel, this);
    Bind(wxEVT_CHAR_HOOK, &ChannelAuditGraph::onKey, this);
}

void ChannelAuditGraph::setData(const ChannelAuditData& data) {
    // The selection is an index into the old boxes, so it must not survive the new layout. The
    // scale of 1 holds unless a fit is on, in which case updateView() replaces it.
    graph = ChannelAuditLayout(data);
    navigation = {};
    selected.reset();
    scale = 1;
    isCentred = true;
    updateView();
}

// ---- The view

wxSize ChannelAuditGraph::viewSize() const {
    // Room for both bars is set aside even if the graph fits, so the view's size doesn't depend on
    // the zoom.
    return GetClientSize() -
           wxSize(verticalBar->GetEffectiveMinSize().x, horizontalBar->GetEffectiveMinSize().y);
}

wxRect ChannelAuditGraph::toWindow(const wxRect& area) const {
    // `pan` is the window position of the layout's origin. With a pan of 20 and a scale of 0.5, x
    // = 100 lands at 70.
    return {pan.x + int(area.x * scale), pan.y + int(area.y * scale), int(area.width * scale),
            int(area.height * scale)};
}

void ChannelAuditGraph::setZoom(double zoom) {
    zoomAround(zoom, wxPoint() + viewSize() / 2);
}

void ChannelAuditGraph::zoomAround(double zoom, wxPoint point) {
    const double wanted = std::clamp(zoom, leastAuditZoom, mostAuditZoom);
    // Stores the new scale and divides by the old one in one step. The factor is based on the
    // limited zoom, so at a limit it is 1 and nothing shifts.
    const double factor = wanted / std::exchange(scale, wanted);
    const auto scaled = [factor](int distance) { return int(std::lround(distance * factor)); };
    // Keeps the graph's spot under `point` in place. With a pan of 0, a point at 100 and a factor
    // of 2, the new pan is 100 - 200 + 100... that is, 100 + (0 - 100) * 2 = -100, and the spot at
    // 100 is drawn at 200 - 100 = 100 again.
    panBy(point + wxPoint(scaled(pan.x - point.x), scaled(pan.y - point.y)) - pan);
}

void ChannelAuditGraph::setFit(bool fit) {
    fits = fit;
    // Turning the fit on also centres; turning it off leaves the centring as it was.
    isCentred = isCentred || fit;
    updateView();
}

void ChannelAuditGraph::panBy(wxPoint distance) {
    // Both would override the new pan in updateView(). Zooming passes through here too, so it also
    // ends a fit.
    fits = isCentred = false;
    pan += distance;
    updateView();
}

void ChannelAuditGraph::updateView() {
    const wxSize view = viewSize();
    // Without any area there is nothing to fit or centre, so the view waits for the next change of
    // size.
    if (view.x < 1 || view.y < 1) return;
    // The smaller ratio lets both directions fit. At the least zoom, a large graph remains larger
    // than the view and is scrolled.
    if (fits)
        scale =
            std::max(leastAuditZoom, std::min(double(view.x) / graph.size.x, double(view.y) / graph.size.y));
    // Comes after the fit, as toWindow() needs the final scale, and before the limits below, which
    // win over the centring near the graph's edges.
    if (isCentred) {
        const wxRect audited = toWindow(graph.boxes[size_t(graph.root)].area);
        pan += wxPoint() + view / 2 - (audited.GetPosition() + audited.GetSize() / 2);
    }
    const wxSize client = GetClientSize();
    verticalBar->SetSize(view.x, 0, client.x - view.x, view.y);
    horizontalBar->SetSize(0, view.y, view.x, client.y - view.y);
    pan.x = fitToBar(*horizontalBar, pan.x, int(graph.size.x * scale), view.x);
    pan.y = fitToBar(*verticalBar, pan.y, int(graph.size.y * scale), view.y);
    canvas.invalidate();
    viewChanged.emit();
}

std::optional<int> ChannelAuditGraph::boxAt(wxPoint point) const {
    for (int box = 0; box < std::ssize(graph.boxes); ++box)
        if (toWindow(graph.boxes[size_t(box)].area).Contains(point)) return box;
    return std::nullopt;
}

void ChannelAuditGraph::selectAndReveal(int box) {
    selected = box;
    // Ends the centring but not a fit, so moving the selection by keys doesn't change the zoom.
    isCentred = false;
    const wxRect area = toWindow(graph.boxes[size_t(box)].area);
    const int margin = std::max(8, int(16 * scale));
    pan.x += distanceIntoView(area.x, area.width, viewSize().x, margin);
    pan.y += distanceIntoView(area.y, area.height, viewSize().y, margin);
    updateView();
}

void ChannelAuditGraph::activate(std::optional<int> box) {
    // Gives the mouse back before receivers of the signal run.
    endDrag();
    // Keeps the item, as receivers of `activated` may replace the boxes.
    const quor::RCPtr<SetupItem> item = box ? graph.boxes[size_t(*box)].item : nullptr;
    // The item is null in an empty audit, and may have been removed from the setup since the audit
    // was made.
    if (item && item->isValid()) activated.emit(item);
}

// ---- Drawing

wxFont ChannelAuditGraph::fontOfSize(int leastPoints, int smallerBy) const {
    wxFont font = GetFont();
    // A 9 point font at a scale of 0.5 gives 4.5, rounded to 5. With `smallerBy` 2 it becomes 3,
    // and `leastPoints` stops it from shrinking further.
    font.SetPointSize(std::max(leastPoints, int(std::lround(font.GetPointSize() * scale)) - smallerBy));
    return font;
}

void ChannelAuditGraph::paint(wxDC& dc) const {
    dc.SetBackground(systemColour(wxSYS_COLOUR_WINDOW));
    dc.Clear();
    const wxRect view(viewSize());
    if (graph.boxes[size_t(graph.root)].name.empty()) {
        dc.SetFont(fontOfSize(4, 0));
        dc.SetTextForeground(systemColour(wxSYS_COLOUR_GRAYTEXT));
        return dc.DrawLabel(quor::translate("No channel selected."), view, wxALIGN_CENTRE);
    }
    dc.SetPen(systemColour(wxSYS_COLOUR_WINDOWTEXT));
    // Links come first, so that boxes cover the lines that cross them.
    for (const ChannelAuditLayout::Link& link : graph.links) paintLink(dc, link);
    for (const ChannelAuditLayout::Box& box : graph.boxes)
        if (toWindow(box.area).Intersects(view)) paintBox(dc, box);
    if (!selected) return;
    dc.SetPen(
        {qwx::isDarkTheme() ? wxColour(255, 220, 50) : wxColour(200, 100, 0), std::max(2, int(2 * scale))});
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    // Drawn last and slightly larger than the box, so that neither the box nor its border hides
    // the mark.
    dc.DrawRoundedRectangle(toWindow(graph.boxes[size_t(*selected)].area).Inflate(3), int(scale * 4) + 2);
}

void ChannelAuditGraph::paintLink(wxDC& dc, const ChannelAuditLayout::Link& link) const {
    constexpr double headLength = 8;
    constexpr double headAngle = 0.4;
    const wxRect from = toWindow(graph.boxes[size_t(link.from)].area);
    const wxRect to = toWindow(graph.boxes[size_t(link.to)].area);
    // Arrows run from the middle of the right edge of one box to the middle of the left edge of
    // the other.
    const wxPoint start(from.x + from.width, from.y + from.height / 2);
    const wxPoint end(to.x, to.y + to.height / 2);
    // The area between two points can be flat, and the head reaches beyond it, so it is enlarged
    // before the test.
    if (!wxRect(start, end).Inflate(int(headLength)).Intersects(viewSize())) return;
    dc.DrawLine(start, end);
    const double direction = std::atan2(end.y - start.y, end.x - start.x);
    // The two strokes of the head lead back from its tip. For an arrow pointing right, they end 7
    // pixels to the left and 3 above or below. The head keeps its size at any zoom.
    for (const double angle : {direction - headAngle, direction + headAngle})
        dc.DrawLine(end, end - wxPoint(int(std::lround(headLength * std::cos(angle))),
                                       int(std::lround(headLength * std::sin(angle)))));
}

void ChannelAuditGraph::paintBox(wxDC& dc, const ChannelAuditLayout::Box& box) const {
    const AuditBoxLook look = lookOf(box.kind);
    const wxRect area = toWindow(box.area);
    dc.SetPen({look.border, look.borderWidth});
    dc.SetBrush(look.fill);
    dc.DrawRoundedRectangle(area, int(scale * 4));

    const auto write = [&](const quor::String& text, const wxRect& part, int alignment) {
        dc.DrawLabel(qwx::ellipsizeEnd(text, part.width - int(scale * 8), dc), part,
                     wxALIGN_CENTRE_HORIZONTAL | alignment);
    };
    dc.SetFont(fontOfSize(4, 0));
    dc.SetTextForeground(look.text);
    if (box.detail.empty()) return write(box.name, area, wxALIGN_CENTRE_VERTICAL);
    // A height of 40 gives 24 to the name and 16 to the detail. The name sits at the bottom of its
    // part and the detail at the top, so the two lines stay together.
    const int upper = area.height * 6 / 10;
    write(box.name, {area.x, area.y, area.width, upper}, wxALIGN_BOTTOM);
    dc.SetFont(fontOfSize(3, 2));
    dc.SetTextForeground(systemColour(wxSYS_COLOUR_GRAYTEXT));
    write(box.detail, {area.x, area.y + upper, area.width, area.height - upper}, wxALIGN_TOP);
}

// ---- Mouse and keys

void ChannelAuditGraph::onPress(wxMouseEvent& event) {
    SetFocus();
    selected = boxAt(event.GetPosition());
    canvas.invalidate();
    // A drag may start on a box as well as beside one. The capture keeps it going when the pointer
    // leaves the window.
    draggedFrom = event.GetPosition();
    if (!HasCapture()) CaptureMouse();
}

void ChannelAuditGraph::onMove(wxMouseEvent& event) {
    if (!event.LeftIsDown()) return endDrag();
    // Stores the new position and takes the distance from the previous one, so each event pans by
    // just the latest movement.
    if (draggedFrom) panBy(event.GetPosition() - *std::exchange(draggedFrom, event.GetPosition()));
}

void ChannelAuditGraph::endDrag() {
    draggedFrom.reset();
    if (HasCapture()) ReleaseMouse();
}

void ChannelAuditGraph::onWheel(wxMouseEvent& event) {
    constexpr double zoomStep = 1.1;
    constexpr int panStep = 40;
    const bool isAway = event.GetWheelRotation() > 0;
    // Zooms around the pointer. One step away and one back cancel out, unless a limit is reached.
    if (event.ControlDown())
        return zoomAround(isAway ? scale * zoomStep : scale / zoomStep, event.GetPosition());
    const int distance = isAway ? panStep : -panStep;
    // A positive rotation means right on the horizontal axis but away from the user on the
    // vertical one, hence the opposite sign.
    if (event.GetWheelAxis() == wxMOUSE_WHEEL_HORIZONTAL) return panBy({-distance, 0});
    panBy(event.ShiftDown() ? wxPoint(distance, 0) : wxPoint(0, distance));
}

void ChannelAuditGraph::onKey(wxKeyEvent& event) {
    using enum ChannelAuditNavigation::Direction;
    // Keys with a modifier match nothing below and are passed on.
    const int key = event.HasAnyModifiers() ? WXK_NONE : event.GetKeyCode();
    for (const auto& [arrow, direction] :
         {std::pair(WXK_LEFT, Left), {WXK_RIGHT, Right}, {WXK_UP, Up}, {WXK_DOWN, Down}})
        if (key == arrow) return selectAndReveal(navigation.step(graph, selected, direction));
    if (key == WXK_RETURN || key == WXK_NUMPAD_ENTER) return activate(selected);
    // The keys handled above aren't passed on, so Enter opens the selected box without also
    // pressing the dialog's default button.
    event.Skip();
}
