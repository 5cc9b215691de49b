/*
 * Checks the soft shadow around popups, first as drawn pixels and then as a window. The drawing
 * test renders into a bitmap and reads grey values back. The window test claims to be a
 * compositor, then follows the shadow while its owner is shown, moved, clicked beside and hidden.
 * Window changes take effect with a delay, so these checks poll with runUntil().
 */
#include "widgets/popups/shadow_frame.h"

#include <wx/dcmemory.h>
#include <wx/panel.h>

#include "support/window_test.h"

#include <gdk/gdkx.h> // its macros break other headers

namespace {

class Shadows : public WindowTest {};

TEST_F(Shadows, FadeEvenlyOnAllSidesOfARectangle) {
    constexpr int size = 8;
    wxBitmap bitmap(200, 150, 24);
    wxMemoryDC dc(bitmap);
    dc.SetBackground(*wxWHITE);
    dc.Clear();
    qwx::ShadowRenderer shadow(size);
    const wxRect area(50, 40, 80, 60);
    shadow.draw(dc, area);
    // A bitmap has to be released by its device context before it is used elsewhere.
    dc.SelectObject(wxNullBitmap);
    const auto image = bitmap.ConvertToImage();
    const auto at = [&](int x, int y) { return static_cast<int>(image.GetRed(x, y)); };

    EXPECT_EQ(at(area.x - size - 1, 70), 255);
    // From 8 pixels outside the edge to 8 inside, the grey may only get darker; on the edge itself
    // it is about half, 128.
    for (int x = area.x - size; x < area.x + size - 1; ++x) EXPECT_GE(at(x, 70), at(x + 1, 70)) << x;
    EXPECT_NEAR(at(area.x, 70), 128, 16);
    EXPECT_LT(at(90, 70), 10);
    // There are no seams where the middle is stretched.
    for (int x = area.x + size; x < area.GetRight() - size; ++x)
        EXPECT_EQ(at(x, area.y - 3), at(90, area.y - 3)) << x;
    for (int y = area.y + size; y < area.GetBottom() - size; ++y)
        EXPECT_EQ(at(area.x - 3, y), at(area.x - 3, 70)) << y;
}

/// Makes the program believe that there is a compositor.
class Compositor {
  public:
    // By convention a compositing manager owns the selection _NET_WM_CM_S0 for screen 0, and GDK
    // looks at its owner. A selection needs a window as owner, so a tiny one is created but never
    // shown.
    Compositor() {
        auto* display = GDK_DISPLAY_XDISPLAY(gdk_display_get_default());
        const auto owner = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 1, 1, 0, 0, 0);
        XSetSelectionOwner(display, XInternAtom(display, "_NET_WM_CM_S0", false), owner, CurrentTime);
    }
    bool isKnown() const { return gdk_screen_is_composited(gdk_screen_get_default()); }
};

TEST_F(Shadows, FollowTheirOwner) {
    const Compositor compositor;
    ASSERT_TRUE(runUntil([&] { return compositor.isKnown(); }));
    auto* below = new wxPanel(frame);
    settle();
    auto* popup = new qwx::ShadowFrame(frame, "Screens");
    auto* shadow = wxDynamicCast(popup->GetChildren().GetFirst()->GetData(), wxFrame);
    EXPECT_FALSE(shadow->IsShown());
    popup->SetSize(200, 200, 300, 200);
    popup->Show();
    // The shadow reaches 16 pixels beyond the popup on each side: 300 by 200 at (200, 200) needs
    // 332 by 232 at (184, 184).
    const auto isAround = [&] { return shadow->GetScreenRect() == popup->GetScreenRect().Inflate(16); };
    EXPECT_TRUE(runUntil([&] { return shadow->IsShown() && isAround(); }));
    popup->SetSize(250, 180, 200, 220);
    EXPECT_TRUE(runUntil([&] { return popup->GetPosition().x == 250 && isAround(); }));

    int clicks = 0;
    below->Bind(wxEVT_LEFT_DOWN, [&](wxMouseEvent&) { ++clicks; });
    EXPECT_TRUE(runUntil([&] { // the window manager reacts a little later
        // Five pixels left of the popup lies the shadow, which has to let the click through to the
        // panel below.
        click(*popup, {-5, 50});
        return clicks > 0;
    }));
    popup->Hide();
    EXPECT_TRUE(runUntil([&] { return !shadow->IsShown(); }));
    popup->Destroy();
}

} // namespace
