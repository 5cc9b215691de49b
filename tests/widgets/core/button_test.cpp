/*
 * Drives a button with simulated mouse and keyboard input and counts its clicked signal. The
 * fixture places the button by hand and connects the counter first, so handlers that a test adds
 * come on top of it. Further tests cover focus, colours and the button's destruction by its own
 * click.
 */
#include "widgets/core/button.h"

#include <wx/sizer.h>
#include <wx/textctrl.h>

#include "support/window_test.h"
#include "widgets/core/app.h"
#include "widgets/core/panel.h"

namespace {

class Buttons : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::Button* const button = new qwx::Button(panel, "&Apply");
    int clicks = 0;

    void SetUp() override {
        button->SetSize(wxRect({10, 10}, button->GetBestSize()));
        button->clicked.connect(button, [this] { ++clicks; });
        settle();
    }
};

TEST_F(Buttons, AreClickedByMouseAndKeys) {
    int events = 0;
    // Command events travel up to the frame. The comparison adds 1 for this button and 0 for other
    // senders.
    frame->Bind(wxEVT_BUTTON, [&](wxCommandEvent& event) { events += event.GetEventObject() == button; });
    click(*button);
    doubleClick(*button);
    // A double click counts as two clicks, which makes 3 with the single one before.
    EXPECT_EQ(clicks, 3);
    drag(*button, {5, 5}, {5, 200}); // the user changes their mind
    EXPECT_EQ(clicks, 3);

    EXPECT_TRUE(button->HasFocus());
    press(WXK_SPACE);
    press(WXK_RETURN);
    EXPECT_EQ(clicks, 5);
    EXPECT_EQ(events, 5);

    button->Disable();
    click(*button);
    button->press();
    EXPECT_EQ(clicks, 5);
}

TEST_F(Buttons, MayDieOfTheirClick) {
    // This handler destroys the button while its signal is still being delivered. The counter
    // lives in the fixture and can be read afterwards.
    button->clicked.connect(button, [this] { button->Destroy(); });
    click(*button);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(panel->GetChildren().empty());
}

TEST_F(Buttons, TakeTheFocusOnlyWhenTheyMay) {
    auto* field = new wxTextCtrl(panel, wxID_ANY, wxEmptyString, wxPoint(10, 100));
    field->SetFocus();
    button->setAcceptsFocus(false);
    click(*button);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(field->HasFocus());
}

TEST_F(Buttons, KeepTheirTextsReadableWhenTheThemeChanges) {
    const auto onLight = button->GetForegroundColour();
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    settle();
    // Luminance runs from 0 to 1, so the text has to go from dark to clearly light.
    EXPECT_GT(button->GetForegroundColour().GetLuminance(), onLight.GetLuminance() + 0.5);
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

} // namespace
