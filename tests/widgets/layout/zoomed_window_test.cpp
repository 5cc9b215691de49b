/*
 * Checks the zoom, offsets and scrolling of a window that shows content of a given size. The
 * fixture gives it 400 by 400 pixels without a border, so the expected views can be worked out by
 * hand. Views are compared exactly, so sizes passed to expectView() should give numbers without
 * rounding.
 */
#include "widgets/layout/zoomed_window.h"

#include "support/window_test.h"

namespace {

class ZoomedWindows : public WindowTest {
  protected:
    wxPanel* const panel = new wxPanel(frame);
    qwx::ZoomedWindow* const window = new qwx::ZoomedWindow(panel, wxBORDER_NONE);

    void SetUp() override {
        window->SetSize(0, 0, 400, 400);
        settle();
    }
    void expectView(double zoom, double x, double y) {
        EXPECT_EQ(window->view().zoom, zoom);
        EXPECT_EQ(window->view().xOffset, x);
        EXPECT_EQ(window->view().yOffset, y);
    }
};

TEST_F(ZoomedWindows, FitOrCentreTheirContent) {
    window->setFitToWindow(true);
    expectView(1, 0, 0);
    window->setContentSize({100, 50});
    // The smaller ratio decides: min(400 / 100, 400 / 50) = 4. The content is then 200 high and is
    // centred by (400 - 200) / 2 = 100.
    expectView(4, 0, 100);
    window->SetSize(300, 300);
    settle();
    expectView(3, 0, 75);
    window->setContentSize({333, 77});
    settle();
    EXPECT_EQ(window->GetClientSize(), wxSize(300, 300)) << "What fits needs no scroll bars";

    window->SetSize(400, 400);
    window->setContentSize({100, 50});
    int fitChanges = 0;
    window->fitChanged.connect(window, [&] { ++fitChanges; });
    // Choosing a zoom ends the fitting, which is told once. The offsets become (400 - 200) / 2 =
    // 100 and (400 - 100) / 2 = 150.
    window->setZoom(2);
    settle();
    EXPECT_FALSE(window->fitsToWindow());
    EXPECT_EQ(fitChanges, 1);
    expectView(2, 100, 150);
    // Positions are scaled and shifted, 10 * 2 + 100 = 120 and 10 * 2 + 150 = 170, while sizes are
    // only scaled.
    EXPECT_EQ(window->toWindow({10, 10, 5, 5}), wxRect(120, 170, 10, 10));
    EXPECT_EQ(window->GetVirtualSize(), wxSize(400, 400));
}

TEST_F(ZoomedWindows, ScrollWhatIsLarger) {
    window->setContentSize({300, 300});
    window->setZoom(2);
    settle();
    expectView(2, 0, 0);
    EXPECT_EQ(window->GetVirtualSize(), wxSize(600, 600));
    EXPECT_LT(window->GetClientSize().x, 400);
    wxPoint seen;
    window->viewChanged.connect(window, [&] { seen = window->viewOriginPixels(); });
    wxScrollWinEvent event(wxEVT_SCROLLWIN_PAGEDOWN, 0, wxVERTICAL);
    window->ProcessWindowEvent(event);
    runPosted();
    // The point starts at zero, so this also fails if viewChanged never comes.
    EXPECT_GT(seen.y, 0);
}

TEST_F(ZoomedWindows, FillThemselvesWithTheirTarget) {
    auto* target = new wxPanel(window);
    window->setTargetWindow(target);
    window->setFitToWindow(true);
    window->setContentSize({100, 100});
    window->SetSize(200, 300);
    settle();
    EXPECT_EQ(target->GetSize(), wxSize(200, 300));
    expectView(2, 0, 50);
}

} // namespace
