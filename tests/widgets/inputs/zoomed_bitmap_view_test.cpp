/*
 * Checks a picture view together with the controls that set its zoom. The fixture stacks both in
 * the frame, links them with setControls() and shows a small picture whose colours change at known
 * columns. Tests set the zoom through the field, slider, buttons or program, then read back the
 * percentage or compare pixels of the painted view on both sides of a colour edge.
 */
#include "widgets/inputs/zoomed_bitmap_view.h"

#include "support/window_test.h"
#include "widgets/buttons/toggle_button.h"
#include "widgets/inputs/slider.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"

namespace {

class ZoomedBitmapViews : public WindowTest {
  protected:
    ZoomedBitmapViews() {
        frame->SetSizer(qwx::SizerChain::vertical().add(view, 1, wxEXPAND).add(controls).build());
        view->setControls(*controls);
        wxImage image(100, 50);
        // Columns 0 to 49 are red and the others black, with the last ten made transparent below.
        image.SetRGB({0, 0, 50, 50}, 255, 0, 0);
        image.InitAlpha();
        for (int y = 0; y < 50; ++y) std::fill_n(image.GetAlpha() + 100 * y + 90, 10, 0);
        view->setBitmap(image);
        settle();
    }
    std::string enter(std::string_view typed) {
        typeOver(text, typed);
        press(WXK_RETURN);
        return text.text().toUtf8();
    }

    qwx::ZoomedBitmapView* const view = new qwx::ZoomedBitmapView(frame);
    qwx::ZoomControls* const controls = new qwx::ZoomControls(frame);
    // Must be declared after `controls`, in which it is searched.
    qwx::TextEdit& text = *findIn<qwx::TextEdit>(*controls);
};

TEST_F(ZoomedBitmapViews, ZoomInStepsAndWithinLimits) {
    // Each entry is a start, the zoom after zoomIn() and the one after zoomOut(). Zooming in adds
    // 10 below 100 and 50 from there; zooming out takes 50 from 150 upwards and 10 below. The
    // results stay within 10 and 1600.
    const std::array<int, 3> cases[] = {{95, 105, 85},   {100, 150, 90}, {150, 200, 100},   {140, 190, 130},
                                        {115, 165, 105}, {10, 20, 10},   {1600, 1600, 1550}};
    for (const auto [start, larger, smaller] : cases) {
        controls->setZoomPercent(start);
        controls->zoomIn();
        EXPECT_EQ(controls->zoomPercent(), larger);
        controls->setZoomPercent(start);
        controls->zoomOut();
        EXPECT_EQ(controls->zoomPercent(), smaller);
    }
    EXPECT_EQ(enter("2000"), "1600%");
    EXPECT_EQ(enter("250%"), "250%");
    // A text that isn't a number brings back the last zoom.
    EXPECT_EQ(enter("much"), "250%");
    EXPECT_EQ(view->zoom(), 2.5);
    findIn<qwx::Slider>(*controls)->setValue(200);
    // The slider's value isn't the percentage: 200 gives 1000%.
    EXPECT_EQ(text.text(), "1000%");

    // The controls must go on working without their view, and then show 100%.
    view->Destroy();
    controls->zoomIn();
    EXPECT_EQ(text.text(), "100%");
}

TEST_F(ZoomedBitmapViews, FitTheWindowWithSharpPixels) {
    view->setCheckerboardShown(true);
    auto& fit = *findIn<qwx::ToggleButton>(*controls);
    click(fit);
    settle();
    // The 100 columns fill 800 pixels, so the red ends at 50 * 8 = 400, with no blended pixel
    // between.
    EXPECT_EQ(text.text(), "800%");
    const wxImage seen = picture(*view);
    const int y = seen.GetHeight() / 2;
    EXPECT_EQ(seen.GetRed(399, y), 255);
    EXPECT_EQ(seen.GetRed(400, y), 0);
    // Both pixels are in the transparent part, which starts at 720, on neighbouring squares of the
    // checkerboard. The sum holds whichever of them is the lighter.
    EXPECT_EQ(seen.GetRed(764, y) + seen.GetRed(772, y), 255 + 191);

    controls->setZoomPercent(1600);
    EXPECT_FALSE(fit.GetValue());
    settle();
    view->Scroll(40, 0); // scrolls by 640 pixels
    settle();
    // The red ends at 50 * 16 = 800, less the 640 scrolled.
    EXPECT_EQ(picture(*view).GetRed(159, 100), 255);
    EXPECT_EQ(picture(*view).GetRed(160, 100), 0);
}

TEST_F(ZoomedBitmapViews, ShowEachPartOfALargePictureInItsPlace) {
    wxImage large(2000, 1000);
    large.SetRGB({0, 0, 1000, 1000}, 255, 0, 0);
    for (const bool isImage : {false, true}) {
        if (isImage)
            view->setImage(large);
        else
            view->setBitmap(large);
        for (const int zoom : {1, 2}) {
            controls->setZoomPercent(100 * zoom);
            settle();
            view->Scroll(50 * zoom, 0); // scrolls by 800 pixels of the picture
            settle();
            // The red ends at column 1000. At zoom 2 that is pixel 2000, less 1600 scrolled, which
            // gives 400.
            EXPECT_EQ(picture(*view).GetRed(200 * zoom - 1, 100), 255) << zoom;
            EXPECT_EQ(picture(*view).GetRed(200 * zoom, 100), 0) << zoom;
        }
    }
    controls->setZoomPercent(25);
    settle();
    // At 25% the picture is 500 pixels wide and centred, with its edge at left + 250. The checks
    // keep two pixels away from the edge, which scaling may blend.
    const int left = (view->GetClientSize().x - 500) / 2;
    EXPECT_TRUE(runUntil([&] { return picture(*view).GetRed(left + 248, 250) == 255; }));
    EXPECT_EQ(picture(*view).GetRed(left + 252, 250), 0);
}

} // namespace
