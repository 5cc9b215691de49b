/*
 * Builds task dialogs from one description and checks which id they return, which buttons leave
 * them open and what their check boxes report. Each input is registered before `ShowModal`, which
 * blocks until a button, Escape or closing ends the dialog. Tests may change their fixture's
 * description, but must do so before they create the dialog.
 */
#include "widgets/dialogs/task_dialog.h"

#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"

namespace {

using qwx::DialogButton;

class TaskDialogs : public ModalDialogTest {
  protected:
    // Designated initializers have to follow the order in which the members are declared. The ids
    // 7 and 8 are arbitrary ones that the tests use to find the buttons again. "Later" has the id
    // `wxID_OK` but stays open, so the flag is tested against an id that normally ends a dialog.
    qwx::TaskDialogDescription question{
        .title = "Save Changes?",
        .icon = FindThemedPng("question.48x48"),
        .mainInstruction = "Save the setup & go on?",
        .content = "\"GT3 & GT4.vds\" has been changed.",
        .commandLinks = {{wxID_SAVE, "Save", DialogButton::Default, 0, FindThemedPng("info"),
                          "The changes are written to the file."},
                         {7, "Don't save", DialogButton::Plain, 0, {}, "The changes are lost."}},
        .buttons = {{8, "Show changes", DialogButton::StaysOpen},
                    {wxID_OK, "Later", DialogButton::StaysOpen},
                    {wxID_CANCEL}},
        .checkBoxLabel = "Always",
        .secondCheckBoxLabel = "For all setups",
        .secondCheckBoxValue = true,
    };
};

TEST_F(TaskDialogs, AnswerWithTheButtonThatEndedThem) {
    qwx::TaskDialog dialog(frame, question);
    const struct {
        const char* name;
        std::function<void()> input;
        int answer;
    } cases[] = {
        {"a link", [&] { click(*dialog.FindWindow(7)); }, 7},
        {"Enter", [&] { press(WXK_RETURN); }, wxID_SAVE},
        {"a button", [&] { click(*dialog.FindWindow(wxID_CANCEL)); }, wxID_CANCEL},
        {"Escape", [&] { press(WXK_ESCAPE); }, wxID_CANCEL},
        {"closing", [&] { dialog.Close(); }, wxID_CANCEL},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.name);
        // The dialog is shown again for each case, and a click may have moved the focus. Starting
        // from the default link makes Enter give `wxID_SAVE` whatever came before.
        dialog.FindWindow(wxID_SAVE)->SetFocus();
        inNextDialog([&](wxDialog&) { entry.input(); });
        EXPECT_EQ(dialog.ShowModal(), entry.answer);
    }
}

TEST_F(TaskDialogs, StayOpenForButtonsThatTheirOwnersHandle) {
    qwx::TaskDialog dialog(frame, question);
    int clicks = 0;
    // Buttons that stay open still send their event, and the owner handles it by id. Only 8 is
    // bound, so the click on `wxID_OK` doesn't count and the total stays 1.
    dialog.Bind(wxEVT_BUTTON, [&](wxCommandEvent&) { ++clicks; }, 8);
    inNextDialog([&](wxDialog&) {
        click(*dialog.FindWindow(8));
        click(*dialog.FindWindow(wxID_OK));
        // Both clicks must have left the dialog open; Escape then ends it, so the result is that
        // of cancelling.
        EXPECT_TRUE(dialog.IsModal());
        press(WXK_ESCAPE);
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
    EXPECT_EQ(clicks, 1);
}

TEST_F(TaskDialogs, LabelButtonsByTheirIds) {
    // Neither button has a label of its own. `wxID_CANCEL` is a stock id with a known text, while
    // 9 has none and gets "_".
    question.buttons = {{wxID_CANCEL}, {9}};
    const qwx::TaskDialog dialog(frame, question);
    EXPECT_EQ(dialog.FindWindow(wxID_CANCEL)->GetLabel().utf8_string(), "Cancel");
    EXPECT_EQ(dialog.FindWindow(9)->GetLabel().utf8_string(), "_");
}

TEST_F(TaskDialogs, RememberTheirCheckBoxes) {
    qwx::TaskDialog dialog(frame, question);
    inNextDialog([&](wxDialog&) {
        // Clicks near the upper left corner of the control, where its box is.
        click(*wxWindow::FindWindowByLabel(L"Always", &dialog), {8, 8});
        press(WXK_ESCAPE);
    });
    dialog.ShowModal();
    EXPECT_TRUE(dialog.isChecked());
    // The second box wasn't touched, so it still has the value from the description.
    EXPECT_TRUE(dialog.isSecondChecked());

    question.checkBoxLabel.clear(); // without a first check box, there is no second one either
    // The description still asks for a ticked second box; the missing first label has to override
    // that.
    EXPECT_FALSE(qwx::TaskDialog(frame, question).isSecondChecked());
}

TEST_F(TaskDialogs, LookRightInBothThemes) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        // Created after the theme is set, so that the dialog is built with its colours.
        qwx::TaskDialog dialog(frame, question);
        inNextDialog([&](wxDialog&) {
            keepPicture(dialog, mode == qwx::ThemeMode::Dark ? "task_dialog_dark" : "task_dialog_light");
            press(WXK_ESCAPE);
        });
        dialog.ShowModal();
    }
    // The theme outlives the test, so it is set back for the others.
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

} // namespace
