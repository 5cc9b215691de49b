/*
 * Checks the geometry of the editor's canvas: converting between page and window, resize handles
 * and the dashed outline.
 */
#include "screens/editor/canvas_view.h"

#include <gtest/gtest.h>

#include "screens/editor/resize_handles.h"
#include "screens/editor/selection_outline.h"

namespace {

using Edge = GaugeEdge;

CanvasView viewOf(wxSize page, wxSize window) {
    CanvasView view;
    view.setPageSize(page);
    view.setWindowSize(window);
    return view;
}

TEST(CanvasGeometry, CentresFitsAndScrolls) {
    CanvasView view = viewOf({800, 480}, {1000, 600});
    EXPECT_EQ(view.toWindow({0, 0, 10, 10}), wxRect(100, 60, 10, 10));
    EXPECT_EQ(view.toPage(wxPoint(99, 60)), wxPoint(-1, 0));
    view.setZoom(2, {});
    // At zoom 2 the page is 1600 by 960, so scrolling stops at 1600 - 1000 = 600 and at 0. Page x
    // 300 then lies at 600 - 600 = 0.
    view.scrollTo({5000, -5});
    EXPECT_EQ(view.toWindow({300, 0, 10, 10}), wxRect(0, 0, 20, 20));

    view.setPageSize({480, 272});
    view.setFit(true);
    // A margin of 10 leaves 980 for the width of 480, and the height becomes 272 * 980 / 480,
    // about 555. A window 17 high has no room for that margin.
    EXPECT_EQ(view.toWindow({0, 0, 480, 272}), wxRect(10, 22, 980, 555));
    view.setWindowSize({480, 17});
    EXPECT_EQ(view.scale(), 17.0 / 272);
    view.setFit(false);
    // The zoom from before fitting is kept.
    EXPECT_EQ(view.scale(), 2);
}

TEST(CanvasGeometry, KeepsThePointAtTheAnchor) {
    CanvasView view = viewOf({800, 480}, {640, 400});
    const wxPoint anchor(333, 217), point = view.toPage(anchor);
    for (const double zoom : {3.0, 4.0, 16.0, 2.0, 1.0}) {
        view.setZoom(zoom, anchor);
        EXPECT_EQ(view.toPage(anchor), point) << zoom;
    }
}

TEST(CanvasGeometry, PutsHandlesAroundTheSelection) {
    ResizeHandles handles;
    handles.layout({10, 20, 100, 50});
    // The outer rectangle lies 3 pixels outside the selection, and the handles sit on its edges.
    EXPECT_EQ(handles.outerRect(), wxRect(7, 17, 106, 56));
    for (const auto& [rect, cursor] : {std::pair(wxRect(56, 14, 7, 7), wxCURSOR_SIZENS),
                                       {{109, 41, 7, 7}, wxCURSOR_SIZEWE},
                                       {{109, 69, 7, 7}, wxCURSOR_SIZENWSE},
                                       {{4, 69, 7, 7}, wxCURSOR_SIZENESW}}) {
        ASSERT_TRUE(handles.hitTest(rect.GetPosition()));
        EXPECT_EQ(handles.hitTest(rect.GetPosition())->rect, rect);
        EXPECT_EQ(handles.hitTest(rect.GetPosition())->cursor(), cursor);
    }
    EXPECT_FALSE(handles.hitTest({50, 40}));

    EXPECT_EQ(draggedRect({10, 10, 40, 40}, Edge::Left, {10, 7}), wxRect(20, 10, 30, 40));
    // The right edge stays at 50 and the top at 10, and the size stops at 1 instead of turning
    // over.
    EXPECT_EQ(draggedRect({10, 10, 40, 40}, Edge::Left | Edge::Bottom, {99, -99}), wxRect(49, 10, 1, 1));
}

TEST(CanvasGeometry, RunsTheDashesAround) {
    using Points = std::vector<wxPoint>;
    EXPECT_EQ(SelectionOutline::path({}, 3), Points());
    // Counting the sides as 10 + 5 + 10 + 5 = 30, a start at 30 is back at the first corner, and
    // 11 is one step down the right side.
    EXPECT_EQ(SelectionOutline::path({0, 0, 10, 5}, 30), (Points{{0, 0}, {9, 0}, {9, 4}, {0, 4}, {0, 0}}));
    EXPECT_EQ(SelectionOutline::path({0, 0, 10, 5}, 11),
              (Points{{9, 1}, {9, 4}, {0, 4}, {0, 0}, {9, 0}, {9, 1}}));
}

} // namespace
