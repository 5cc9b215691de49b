/*
 * Checks the geometry of a scroll bar's parts on its own, then the live bar with the mouse, and
 * finally the colours in a scrolled window. The skin test needs no window, as it computes
 * rectangles from plain values. The other tests run in the dark theme, and create() builds a bar
 * whose events are added to `sent` as one letter each, so that their order can be compared.
 */
#include "widgets/layout/scroll_bar.h"

#include "support/window_test.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/windows/app.h"
#include "widgets/windows/scroll_bar_skin.h"

namespace {

TEST(ScrollBarSkins, PlaceTheirParts) {
    qwx::ScrollBarSkin bar{.area = {0, 0, 17, 300}, .position = 90, .maximum = 99, .page = 10};
    EXPECT_EQ(bar.startArrowRect(), wxRect(0, 0, 17, 17));
    EXPECT_EQ(bar.trackRect(), wxRect(0, 17, 17, 266));
    // The thumb takes 10 of 100 units of the 266 pixels, 26.6 cut to 26. At the last position, 99
    // - 10 + 1 = 90, it is 266 - 26 = 240 pixels down the track.
    EXPECT_EQ(bar.thumbRect(), wxRect(0, 17 + 240, 17, 26));
    EXPECT_EQ(bar.pageBeforeRect(), wxRect(0, 17, 17, 240));
    EXPECT_TRUE(bar.pageAfterRect().IsEmpty());
    EXPECT_EQ(bar.pixelToPosition(bar.positionToPixel(bar.lastPosition())), 90);

    bar.page = 0;
    // The thumb never gets shorter than 8 pixels here, even for an empty page.
    EXPECT_EQ(bar.thumbRect().height, 8);
    bar.page = 99;
    EXPECT_FALSE(bar.hasNoThumb());
    bar.page = 100;
    // A page of 100 covers all positions from 0 to 99. Without a thumb, both conversions give 0.
    EXPECT_TRUE(bar.hasNoThumb());
    EXPECT_EQ(bar.positionToPixel(50), 0);
    EXPECT_EQ(bar.pixelToPosition(50), 0);

    const qwx::ScrollBarSkin small{.area = {0, 0, 17, 20}, .maximum = 99, .page = 10};
    // Two full arrows would need 34 of the 20 pixels, so they shrink to one pixel each and leave
    // 18 for the track.
    EXPECT_EQ(small.trackRect(), wxRect(0, 1, 17, 18));
    const qwx::ScrollBarSkin wide{.area = {0, 0, 300, 17},
                                  .orientation = wxHORIZONTAL,
                                  .position = 2'000'000'000,
                                  .maximum = 2'100'000'000};
    // The thumb can move by 266 - 8 = 258 pixels, and 258 * 2000 / 2100 is 245 when cut. The
    // product of such positions and pixels exceeds 32 bits.
    EXPECT_EQ(wide.thumbRect(), wxRect(17 + 245, 0, 8, 17));
}

class ScrollBars : public WindowTest {
  protected:
    std::string sent;
    qwx::ScrollBar* bar = nullptr;

    void SetUp() override { qwx::App::useTheme(qwx::ThemeMode::Dark); }
    // The theme belongs to the whole application, so it is set back for the tests that follow.
    void TearDown() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    void create(int range, int page) {
        auto* panel = new wxPanel(frame);
        bar = new qwx::ScrollBar(panel, wxVERTICAL);
        bar->SetSize(20, 20, 17, 300);
        bar->SetScrollbar(0, page, range, page);
        const std::pair<wxEventTypeTag<wxScrollEvent>, char> events[] = {
            {wxEVT_SCROLL_CHANGED, 'c'},     {wxEVT_SCROLL_LINEUP, 'u'},   {wxEVT_SCROLL_LINEDOWN, 'd'},
            {wxEVT_SCROLL_PAGEUP, 'U'},      {wxEVT_SCROLL_PAGEDOWN, 'D'}, {wxEVT_SCROLL_THUMBTRACK, 't'},
            {wxEVT_SCROLL_THUMBRELEASE, 'r'}};
        for (const auto& [type, letter] : events) {
            bar->Bind(type, [this, letter = letter](wxScrollEvent&) { sent += letter; });
        }
        settle();
    }
};

TEST_F(ScrollBars, StepByLinesAndPages) {
    create(100, 10);
    // The lower arrow covers 283 to 299, so this is one line down. The next click is on the track
    // behind the thumb and adds a page of 10.
    click(*bar, {8, 290});
    EXPECT_EQ(bar->GetThumbPosition(), 1);
    click(*bar, {2, 200});
    EXPECT_EQ(bar->GetThumbPosition(), 11);
    click(*bar, {8, 5});
    // Each step sends "changed" before the event that names its kind.
    EXPECT_EQ(sent, "cdcDcu");
    sent.clear();
    // Limited to 90, the last position, so the next call changes nothing and a single "c" is sent.
    bar->SetThumbPosition(1000);
    bar->SetThumbPosition(90);
    EXPECT_EQ(bar->GetThumbPosition(), 90);
    EXPECT_EQ(sent, "c");
    keepPicture(*frame, "scroll_bar_dark");
}

TEST_F(ScrollBars, GoOnWhileTheButtonIsHeld) {
    create(100, 10);
    holdMouse(*bar, {8, 150}, {8, 150});
    EXPECT_TRUE(runUntil([&] { return bar->GetThumbPosition() >= 40; }));
    // Five pages from 0 to 50 send two letters each. Once ten have come, the wait ends even if the
    // position is wrong, and the check below reports it.
    const auto isOnThumb = [&] { return sent.size() >= 10; };
    EXPECT_TRUE(runUntil([&] { return bar->GetThumbPosition() == 50 || isOnThumb(); }));
    // At 40 the thumb covers pixels 123 to 148, just short of the pointer at 150; at 50 it starts
    // at 17 + 133 = 150.
    EXPECT_EQ(bar->GetThumbPosition(), 50) << "It stops where the pointer is";
    releaseMouse();
    EXPECT_FALSE(bar->HasCapture());
}

TEST_F(ScrollBars, AreDraggedByTheirThumb) {
    create(4, 1);
    drag(*bar, {8, 40}, {8, 500});
    // The thumb is 66 pixels long and starts at 17, so 40 is on it. A drag beyond the end stops at
    // 4 - 1 = 3.
    EXPECT_EQ(bar->GetThumbPosition(), 3);
    // A drag ends with a last track event, the release and then "changed".
    EXPECT_TRUE(sent.starts_with('t') && sent.ends_with("trc")) << sent;
    drag(*bar, {8, 260}, {8, -100});
    EXPECT_EQ(bar->GetThumbPosition(), 0);
}

TEST_F(ScrollBars, OfScrolledWindowsHaveTheThemesColours) {
    auto* panel = new wxPanel(frame);
    auto* window = new qwx::ScrolledWindow(panel, wxBORDER_THEME);
    window->SetSize(100, 100);
    window->SetScrollRate(1, 1);
    window->SetVirtualSize(90, 1000);
    settle();
    // Keeps the pointer off the bar, as hovering could change its colours.
    moveMouse(*panel, {300, 300});
    const auto shown = picture(*panel);
    const auto colourAt = [&](int x, int y) {
        const wxColour colour(shown.GetRed(x, y), shown.GetGreen(x, y), shown.GetBlue(x, y));
        return colour.GetAsString(wxC2S_HTML_SYNTAX).utf8_string();
    };
    EXPECT_EQ(colourAt(50, 0), "#3E3E42") << "The border";
    EXPECT_EQ(colourAt(94, 80), "#3E3E42") << "The track";
    EXPECT_EQ(colourAt(93, 8), "#686868") << "The thumb";
}

} // namespace
