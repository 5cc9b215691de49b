/*
 * Drives the text and password prompts with simulated keys and clicks and compares what they
 * return. The prompts are modal and block their caller, so each test first hands a callback to
 * inNextDialog and then opens the prompt. The callback works on the open dialog and has to end it,
 * or the call would not return.
 */
#include "widgets/dialogs/text_prompt.h"

#include "support/modal_dialog_test.h"
#include "widgets/frames/dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"

namespace {

class TextPrompts : public ModalDialogTest {
  protected:
    static wxWindow* editOf(const wxDialog& dialog) { return dialog.FindWindow(wxString(L"text")); }
};

TEST_F(TextPrompts, ReplaceTheOfferedText) {
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] {
             type("Wet");
             press(WXK_RETURN);
         },
         "Wet"},
        {[&] { press(WXK_RETURN); }, "Dry"},
        {[&] {
             // The first Escape only restores "Dry" and leaves the dialog open. The second cancels
             // it, and a cancelled prompt returns an empty text instead of the offered one.
             type("Wet");
             press(WXK_ESCAPE); // takes back the typed text
             press(WXK_ESCAPE);
         },
         ""},
    };
    for (const auto& [input, text] : cases) {
        inNextDialog([&, input = input](wxDialog& dialog) {
            EXPECT_TRUE(editOf(dialog)->HasFocus());
            EXPECT_EQ(dialog.GetTitle().utf8_string(), "New Preset - QUOR Varneth");
            input();
        });
        EXPECT_EQ(qwx::textInputDialog("Name", "Dry", FindThemedPng("info"), frame, "New Preset"), text);
    }
}

TEST_F(TextPrompts, HidePasswordsUntilTheUserWantsToSeeThem) {
    inNextDialog([&](wxDialog& dialog) {
        EXPECT_TRUE(editOf(dialog)->HasFlag(wxTE_PASSWORD));
        type("secret");
        click(*dialog.FindWindow(wxString(L"check")), {8, 8});
        // Looks the field up by its name again, so the check holds even if the click replaced the
        // control.
        EXPECT_FALSE(editOf(dialog)->HasFlag(wxTE_PASSWORD));
        press(WXK_RETURN);
    });
    EXPECT_EQ(qwx::msgbox::AppGetPasswordFromUser(frame, "Password"), "secret");
}

TEST_F(TextPrompts, LookRightInBothThemes) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        inNextDialog([&](wxDialog& dialog) {
            type("abc");
            keepPicture(dialog, mode == qwx::ThemeMode::Dark ? "password_dark" : "password_light");
            dynamic_cast<qwx::Dialog&>(dialog).cancel();
        });
        qwx::msgbox::AppGetPasswordFromUser(frame, "The setup is locked.", FindThemedPng("lock.48x48"));
    }
    // The theme belongs to the whole application, so it would stay dark for the tests that follow.
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

} // namespace
