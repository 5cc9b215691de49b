/*
 * Checks throbbers by taking pictures of them: blank when stopped, changing while a moving style
 * runs, and still or blank again when frozen. A second test watches the timer that throbbers
 * share, which should only have listeners while a running throbber can be seen. The last test
 * compares computed contrast colours with fixed values.
 */
#include "widgets/dialogs/throbber.h"

#include "support/window_test.h"

namespace {

class Throbbers : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::Throbber* const throbber = new qwx::Throbber(panel);

    void SetUp() override { throbber->SetBackgroundColour(*wxWHITE); }
    // Compares every byte with the first one, so only a picture in a single shade of grey counts
    // as blank. SetUp makes the background white for this reason; a plain blue one would not pass.
    bool isBlank(const wxImage& image) {
        const auto* data = image.GetData();
        return std::all_of(data, data + 3 * image.GetWidth() * image.GetHeight(),
                           [&](auto value) { return value == data[0]; });
    }
    // Reads as many bytes from the last picture as the new one has, so both must have the same
    // size.
    bool hasChangedFrom(const wxImage& last) {
        const auto now = picture(*throbber);
        return !std::equal(now.GetData(), now.GetData() + 3 * now.GetWidth() * now.GetHeight(),
                           last.GetData());
    }
};

TEST_F(Throbbers, MoveUntilTheyAreStopped) {
    using Style = qwx::Throbber::Style;
    const struct {
        Style style;
        bool moves, hasStillPicture;
    } cases[] = {{Style::Dots, true, false},
                 {Style::FadingRing, true, true},
                 {Style::Ring, false, true},
                 {Style::Arc, true, true}};
    throbber->setPixelSize(32);
    for (const auto& each : cases) {
        SCOPED_TRACE(static_cast<int>(each.style));
        throbber->setStyle(each.style);
        EXPECT_TRUE(isBlank(picture(*throbber)));
        throbber->setRunning(true);
        const auto first = picture(*throbber);
        EXPECT_FALSE(isBlank(first));
        // Styles that don't move skip the wait, which would otherwise last until runUntil gives
        // up.
        EXPECT_EQ(each.moves, each.moves && runUntil([&] { return hasChangedFrom(first); }));
        throbber->freeze();
        EXPECT_EQ(isBlank(picture(*throbber)), !each.hasStillPicture);
        EXPECT_FALSE(throbber->isRunning());
        // Starting and stopping once more removes the frozen picture, as the next style has to
        // begin blank.
        throbber->setRunning(true);
        throbber->setRunning(false);
    }
}

TEST_F(Throbbers, KeepTheClockGoingOnlyWhileTheyAreSeenToMove) {
    // The guarded pointer doesn't keep the timer alive, so it is null as soon as the temporary
    // result is gone, unless someone else holds the timer.
    const quor::GuardedPtr<qwx::AnimTimer> clock = qwx::AnimTimer::smoothInstance();
    EXPECT_FALSE(clock); // nothing else uses the timer
    const auto isTicking = [] {
        const auto timer = qwx::AnimTimer::smoothInstance();
        return timer->tick.hasSlots();
    };
    throbber->setRunning(true);
    settle();
    EXPECT_TRUE(isTicking());
    // Hides only the parent: the throbber itself is still set to running, and must resume by
    // itself when the panel returns.
    panel->Hide();
    EXPECT_TRUE(runUntil([&] { return !isTicking(); }));
    panel->Show();
    EXPECT_TRUE(runUntil([&] { return isTicking(); }));
    throbber->setRunning(false);
    EXPECT_TRUE(runUntil([&] { return !isTicking(); }));
}

TEST(GentleContrasts, GoFromTheBackgroundToBlackOrWhite) {
    const struct {
        quor::ColourRgba background, contrast;
    } cases[] = {
        {{255, 255, 255}, {127, 127, 127}},
        {{0, 0, 0}, {127, 127, 127}},
        {{0, 0, 255}, {127, 127, 255}},
        {{200, 200, 200}, {100, 100, 100}},
    };
    // Each channel goes halfway to black or to white, rounded down. Light grey goes to black, 200
    // / 2 = 100, while blue counts as dark and goes to white: (0 + 255) / 2 = 127, and its 255
    // stays.
    for (const auto& each : cases) EXPECT_EQ(qwx::gentleContrast(each.background), each.contrast);
}

} // namespace
