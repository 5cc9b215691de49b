/*
 * Drags a selection rectangle over a panel and checks the signals that it sends and what it
 * paints. A press on the canvas hands the band to the drag handler, which then reports movements
 * as rectangles and the release as finished, or as clicked if there was no real drag. The slots
 * store all this in the fixture for comparison.
 */
#include "widgets/dragging/rubber_band_select.h"

#include <vector>

#include "support/window_test.h"
#include "widgets/dragging/drag_event_handler.h"
#include "widgets/windows/panel.h"

namespace {

class RubberBand : public WindowTest {
  protected:
    void SetUp() override {
        // The canvas doesn't lie at the origin of its parent, so rectangles in the wrong
        // coordinates would be noticed.
        canvas->SetSize(100, 100, 300, 200);
        band.setTargetWindow(canvas);
        band.rectChanged.connect(&band, [this](const wxRect& rect) { selected.push_back(rect); });
        band.finished.connect(&band, [this] { ++finished; });
        band.clicked.connect(&band, [this] { ++clicked; });
        canvas->Bind(wxEVT_LEFT_DOWN, [this](wxMouseEvent& event) {
            qwx::DragEventHandler::beginDrag(&band, event.GetButton(),
                                             canvas->ClientToScreen(event.GetPosition()));
        });
        settle();
    }

    qwx::Panel* const area = new qwx::Panel(frame);
    qwx::Panel* const canvas = new qwx::Panel(area);
    qwx::RubberBandSelect band;
    std::vector<wxRect> selected;
    int finished = 0;
    int clicked = 0;
};

TEST_F(RubberBand, SelectsWhatLiesBetweenPressAndPointer) {
    const struct {
        wxPoint from, to;
        // In the canvas's coordinates, with both end points included: from 20 to 119 are 100
        // pixels. The third rectangle is cut off at the canvas, which is 300 wide and 200 high, so
        // 300 - 250 and 200 - 150 leave 50 each.
        wxRect selected;
    } cases[] = {
        {{20, 30}, {119, 79}, {20, 30, 100, 50}},
        {{119, 79}, {20, 30}, {20, 30, 100, 50}},
        {{250, 150}, {500, 400}, {250, 150, 50, 50}}, // ends at the window's edge
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.to.x);
        finished = 0;
        drag(*canvas, entry.from, entry.to);
        ASSERT_FALSE(selected.empty());
        // The list still has the rectangles of earlier cases and steps, so only the last one is
        // compared.
        EXPECT_EQ(selected.back(), entry.selected);
        EXPECT_EQ(finished, 1);
    }
    EXPECT_EQ(clicked, 0);
}

TEST_F(RubberBand, TellsClicksFromDrags) {
    click(*canvas, {50, 50});
    EXPECT_TRUE(runUntil([&] { return clicked == 1; }));
    EXPECT_TRUE(selected.empty());
    EXPECT_EQ(finished, 0);
}

TEST_F(RubberBand, IsSeenWhileItIsDragged) {
    const auto colourAt = [](const wxImage& image, int x, int y) {
        return wxColour(image.GetRed(x, y), image.GetGreen(x, y), image.GetBlue(x, y));
    };
    const wxColour before = colourAt(picture(*canvas), 20, 60);
    // The button stays down, as the band is only visible during the drag.
    holdMouse(*canvas, {20, 30}, {219, 129});
    settle();
    const wxImage image = picture(*canvas);
    keepPicture(*canvas, "rubber_band");
    // The point (20, 60) is on the left edge of the band, between its corners at y = 30 and 129,
    // and (10, 60) is outside.
    EXPECT_NE(colourAt(image, 20, 60), before);
    EXPECT_EQ(colourAt(image, 10, 60), before);
    releaseMouse();
    settle();
    // The release must also remove the band from the screen.
    EXPECT_EQ(colourAt(picture(*canvas), 20, 60), before);
}

} // namespace
