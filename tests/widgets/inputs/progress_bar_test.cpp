/*
 * Reads the bar's colour from pictures of it, before, during and after the error state.
 */
#include "widgets/inputs/progress_bar.h"

#include "support/window_test.h"
#include "widgets/windows/panel.h"

namespace {

class ProgressBars : public WindowTest {};

TEST_F(ProgressBars, AreRedAfterAnError) {
    auto* const panel = new qwx::Panel(frame);
    auto* const bar = new qwx::ProgressBar(panel, 100);
    bar->SetSize(10, 10, 200, 20);
    bar->SetValue(100);
    const auto isRed = [&] {
        const wxImage image = picture(*bar);
        const int x = image.GetWidth() / 2;
        // Looks down the middle column, which the full bar covers, for a pixel with much red and
        // little green.
        for (int y = 0; y < image.GetHeight(); ++y)
            if (image.GetRed(x, y) > 150 && image.GetGreen(x, y) < 80) return true;
        return false;
    };
    EXPECT_FALSE(isRed());
    bar->setState(qwx::ProgressBar::State::Error);
    EXPECT_TRUE(runUntil(isRed)); // waits, as the colour fades in
    keepPicture(*panel, "progress_bar");
    bar->setState(qwx::ProgressBar::State::Normal);
    EXPECT_TRUE(runUntil([&] { return !isRed(); }));
}

} // namespace
