/*
 * Checks a panel's background colour, the contrast of labels on it and its focus rules on real
 * windows, reading colours from both the getters and rendered pixels.
 */
#include "widgets/windows/panel.h"

#include <algorithm>
#include <span>

#include <wx/textctrl.h>

#include "support/window_test.h"
#include "widgets/buttons/label.h"
#include "widgets/windows/app.h"

namespace {

class Panels : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
};

TEST_F(Panels, FollowsItsColour) {
    qwx::SmartColour colour(wxColour(10, 20, 30));
    // The panel's colour refers to the local one, so a later setFixedValue() reaches the panel
    // without another call on it.
    panel->setBackgroundSmartColour(qwx::SmartColour(&colour));
    EXPECT_EQ(panel->GetBackgroundColour(), wxColour(10, 20, 30));
    colour.setFixedValue({200, 0, 0});
    EXPECT_EQ(panel->GetBackgroundColour(), wxColour(200, 0, 0));
    const auto shown = picture(*panel);
    EXPECT_EQ(shown.GetRed(400, 300), 200);

    // A plain colour cuts that link: black set afterwards has no effect, and wxNullColour brings
    // back the system colour, not the smart one.
    panel->SetBackgroundColour(wxColour(1, 2, 3));
    colour.setFixedValue({0, 0, 0});
    EXPECT_EQ(panel->GetBackgroundColour(), wxColour(1, 2, 3));
    panel->SetBackgroundColour(wxNullColour);
    EXPECT_EQ(panel->GetBackgroundColour(), qwx::systemColour(wxSYS_COLOUR_BTNFACE));
}

TEST_F(Panels, KeepsItsLabelsReadableInEachTheme) {
    const auto* label = new qwx::Label(panel, "IIIIIIII");
    settle();
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        settle();
        const wxImage shown = picture(*label);
        // wxImage stores three bytes per pixel, so this spans all channels: values from 30 to 230
        // differ by 200 and pass, 30 to 50 fail.
        const std::span pixels(shown.GetData(), size_t(3) * shown.GetWidth() * shown.GetHeight());
        const auto [darkest, brightest] = std::ranges::minmax(pixels);
        EXPECT_GT(brightest - darkest, 100);
    }
    // The theme is set for the whole application, so it is put back for later tests.
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

TEST_F(Panels, TakesTheFocusByItsRule) {
    auto* field = new wxTextCtrl(panel, wxID_ANY);
    settle();
    panel->SetFocus();
    settle();
    EXPECT_TRUE(field->HasFocus());

    panel->setFocusRule(qwx::FocusRule::Accepts);
    panel->SetFocus();
    settle();
    EXPECT_TRUE(panel->HasFocus());
    EXPECT_TRUE(panel->isFocused());

    field->SetFocus();
    settle();
    EXPECT_FALSE(panel->isFocused());
    // The field still has the focus, but the panel counts as focused once told that the focus is
    // inside.
    panel->setFocusInside(true);
    EXPECT_TRUE(panel->isFocused());

    panel->setFocusRule(qwx::FocusRule::Refuses);
    EXPECT_FALSE(panel->AcceptsFocus());
}

} // namespace
