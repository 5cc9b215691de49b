#include "widgets/frames/splash_frame.h"

#include <wx/bitmap.h>

#include "support/window_test.h"

namespace {

using SplashFrames = WindowTest;

TEST_F(SplashFrames, ShowTheirPictureInTheMiddleAndGoWhenAsked) {
    const wxRect area(100, 100, 600, 400);
    for (const bool atOnce : {false, true}) {
        auto* splash = new qwx::SplashFrame(wxBitmap(200, 100), area);
        const quor::GuardedPtr<qwx::SplashFrame> guard(splash);
        int dismissals = 0;
        splash->dismissed.connect([&] { ++dismissals; });
        EXPECT_TRUE(runUntil([&] { return splash->GetRect() == wxRect(300, 250, 200, 100); }));
        if (atOnce) {
            splash->dismiss();
        } else {
            splash->Close();
        }
        EXPECT_TRUE(runUntil([&] { return !guard; }));
        EXPECT_EQ(dismissals, 1);
    }
}

} // namespace
