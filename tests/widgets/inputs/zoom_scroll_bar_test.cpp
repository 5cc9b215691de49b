/*
 * Checks how a scroll bar with a handle at each end of its thumb turns drags, presses on its track
 * and fractions into a range of start, visible length and total. SetUp() restores a known range
 * for each test, and state() writes the current one as "start+visible/total" for comparison. The
 * signals are tested apart from the range.
 */
#include "widgets/inputs/zoom_scroll_bar.h"

#include "support/window_test.h"

namespace {

/// A bar on which a pixel stands for 5 units. Its thumb is at the pixels 100 to 137, with handles of 6 pixels
/// at its ends.
class ZoomScrollBars : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::ZoomScrollBar2* const bar = new qwx::ZoomScrollBar2(panel, wxHORIZONTAL);

    void SetUp() override {
        // The 1000 units take 200 of the 217 pixels. The visible 100 units take 20 pixels and the
        // thumb 17 more, which makes 37.
        bar->SetSize(10, 10, 217, 18);
        bar->setRange(500, 100, 1000);
        settle();
    }
    std::string state() const {
        return std::to_string(bar->start()) + "+" + std::to_string(bar->visible()) + "/" +
               std::to_string(bar->total());
    }
};

TEST_F(ZoomScrollBars, AreMovedAndZoomedWithTheMouse) {
    const struct {
        int from, to; // pixels
        int minimum;  // the least visible length
        const char* state;
    } cases[] = {
        // Successive presses are at different places, as some would be double clicks otherwise.
        {102, 82, -1, "400+200/1000"},   {118, 128, -1, "550+100/1000"}, {135, 145, -1, "500+150/1000"},
        {102, 400, -1, "599+1/1000"},    {118, 400, -1, "900+100/1000"}, {135, 400, -1, "500+500/1000"},
        {102, 118, 50, "580+50/1000"},   {118, -200, -1, "0+100/1000"},  {135, -50, -1, "500+1/1000"},
        {102, 118, 450, "550+450/1000"}, // moved back, as 580+450 would exceed 1000
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(std::to_string(entry.from) + " to " + std::to_string(entry.to));
        // Lifts the previous entry's limits before the range is restored, so that they can't
        // affect it.
        bar->setVisibleLimits(-1, -1);
        bar->setRange(500, 100, 1000);
        bar->setVisibleLimits(entry.minimum, -1);
        drag(*bar, {entry.from, 9}, {entry.to, 9});
        EXPECT_EQ(state(), entry.state);
    }
    moveMouse(*bar, {118, 9});
    keepPicture(*frame, "zoom_scroll_bar");
}

TEST_F(ZoomScrollBars, TellWhoDragsWhat) {
    std::string told;
    bar->changed.connect(bar, [&] { told += 'c'; });
    bar->startHandleDragged.connect(bar, [&] { told += 's'; });
    bar->thumbDragged.connect(bar, [&] { told += 't'; });
    bar->setRange(1, 2, 3);
    // Setting the same range again returns false, and setRange() sends no signal.
    EXPECT_FALSE(bar->setRange(1, 2, 3));
    EXPECT_EQ(told, "");
    bar->setRangeNotify(500, 100, 1000);
    EXPECT_EQ(told, "c");
    drag(*bar, {118, 9}, {128, 9});
    // The first "c" is from setRangeNotify(); the drag then sends "changed" before "thumbDragged".
    // Pixel 118 is between the handles, so no "s" may appear.
    EXPECT_TRUE(told.starts_with("cct") && told.find('s') == std::string::npos) << told;
}

TEST_F(ZoomScrollBars, ScrollWhileTheTrackIsPressed) {
    // Pixel 200 is on the track behind the thumb, which ends at 137.
    holdMouse(*bar, {200, 9}, {200, 9});
    EXPECT_TRUE(runUntil([&] { return bar->start() > 550; }));
    releaseMouse();
}

TEST_F(ZoomScrollBars, AreSetByFractions) {
    bar->setZoom(0, 0.5);
    // At least one unit stays visible. Half of the other 999 is 499.5, cut to 499.
    EXPECT_EQ(state(), "499+1/1000");
    bar->setZoom(2, 0.5);
    EXPECT_EQ(state(), "0+1000/1000");
    EXPECT_EQ(bar->zoomFraction(), 1);
    // With everything visible there is nothing to scroll, so the fraction is 0 rather than a
    // division by zero.
    EXPECT_EQ(bar->scrollFraction(), 0);
    bar->setZoom(0.5, 1, 256);
    EXPECT_EQ(state(), "128+128/256");
    EXPECT_EQ(bar->scrollFraction(), 1);
}

TEST_F(ZoomScrollBars, StayCalmWithoutRoomToDrag) {
    // At 17 pixels none are left to stand for units, so a drag must leave the range alone.
    bar->SetSize(10, 10, 17, 18);
    settle();
    drag(*bar, {8, 9}, {60, 9});
    EXPECT_EQ(state(), "500+100/1000");
}

} // namespace
