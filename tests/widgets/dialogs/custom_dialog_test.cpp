/*
 * Checks how a message is split into labels, how tall a long message makes the dialog, where
 * aligned buttons end up and what the text prompt returns. Dialogs that are only measured are
 * built and dropped without being shown. The others get their input through inNextDialog, which
 * has to be set up before the modal call because that call blocks until the dialog closes; the
 * checks in such a callback run while it still waits.
 */
#include "widgets/dialogs/custom_dialog.h"

#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/text_edit.h"

namespace {

using qwx::CustomDialog;
using qwx::DialogButton;

class CustomDialogs : public ModalDialogTest {
  protected:
    // Looks at direct children only, in the order of the child list, and passes over buttons and
    // other windows that aren't labels.
    static std::vector<std::string> textsOf(const wxWindow& dialog) {
        std::vector<std::string> texts;
        for (auto* child : dialog.GetChildren()) {
            if (auto* label = dynamic_cast<qwx::Label*>(child))
                texts.push_back(label->GetLabelText().utf8_string());
        }
        return texts;
    }
};

TEST_F(CustomDialogs, TakeTheirHeadingFromTheMessage) {
    // The text before the first blank line becomes a heading only if it is a single line: "Saved"
    // is split off, but "One file.\nAnother." is not, so that message stays one label. The
    // ampersand in "R&D.vds" must survive instead of marking a shortcut key, and an empty message
    // makes no label at all.
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"Saved", {"Saved"}},
        {"Saved\n\nOne file.\nAnother.", {"Saved", "One file.\nAnother."}},
        {"One file.\nAnother.\n\nSaved", {"One file.\nAnother.\n\nSaved"}},
        {"R&D.vds", {"R&D.vds"}},
        {"", {}},
    };
    for (const auto& [message, texts] : cases) EXPECT_EQ(textsOf(CustomDialog(frame, "", message)), texts);
}

TEST_F(CustomDialogs, FitALaptopHoweverLongTheMessageIs) {
    const quor::String line = quor::String(std::string(100, 'x')) + "\n";
    for (const int lines : {1, 14, 28, 60, 600}) {
        quor::String message = "These can't be converted:\n\n";
        for (int number = 0; number < lines; ++number) message += line;
        CustomDialog dialog(frame, "", message);
        dialog.addButtons({{wxID_OK}});
        // Asks the sizer for the size it would give the window, so nothing has to be shown. The
        // heading must remain the first label even when 600 lines of 100 characters follow it.
        EXPECT_LT(dialog.GetSizer()->ComputeFittingWindowSize(&dialog).y, 680) << lines;
        EXPECT_EQ(textsOf(dialog).front(), "These can't be converted:") << lines;
    }
}

TEST_F(CustomDialogs, PlaceButtonsAsTheyAreAligned) {
    for (const bool messageBox : {false, true}) {
        CustomDialog dialog(frame, "Export", "Where to?");
        if (messageBox) dialog.setMessageBoxStyle();
        dialog.addButtons({{wxID_HELP},
                           {wxID_OK, {}, DialogButton::Default, wxALIGN_CENTER},
                           {wxID_CANCEL, {}, DialogButton::Plain, wxALIGN_RIGHT}});
        // Keeps the width of 600 that is set next; the positions checked below are only meaningful
        // at that width.
        dialog.setFitOnShow(false);
        dialog.SetSize(600, 200);
        inNextDialog([&](wxDialog&) {
            // The toolkit shows the dialog in a smaller size until it knows the size of its frame.
            EXPECT_TRUE(runUntil([&] { return dialog.GetSize() == wxSize(600, 200); }));
            runPosted();
            const auto left = [&](int id) { return dialog.FindWindow(id)->GetPosition().x; };
            // In the plain style Help stands at the left edge and OK near the middle. In the
            // message box style both move right, towards Cancel, which starts beyond 450 either
            // way.
            EXPECT_EQ(left(wxID_HELP) < 100, !messageBox);
            EXPECT_EQ(left(wxID_OK) < 350, !messageBox);
            EXPECT_GT(left(wxID_CANCEL), 450);
            press(WXK_RETURN);
        });
        EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    }
}

TEST_F(CustomDialogs, EditAText) {
    const auto rename = [] {
        return CustomDialog::editText("Enter a new title for the window:", "Engine", {},
                                      {{wxID_OK, {}, DialogButton::Default, wxALIGN_CENTER}, {wxID_CANCEL}});
    };
    // Typing replaces "Engine" completely, so the initial text must be selected when the prompt
    // opens. An accepted empty text is returned as "", which callers can tell from the nullopt of
    // a cancelled prompt.
    const std::pair<std::function<void()>, std::optional<quor::String>> cases[] = {
        {[&] {
             type("Brakes");
             press(WXK_RETURN);
         },
         "Brakes"},
        {[&] {
             press(WXK_DELETE);
             press(WXK_RETURN);
         },
         ""},
        {[&] {
             type("Brakes");
             press(WXK_ESCAPE); // takes back the typed text
             press(WXK_ESCAPE);
         },
         std::nullopt},
    };
    for (const auto& [input, text] : cases) {
        inNextDialog([&, input = input](wxDialog&) { input(); });
        EXPECT_EQ(rename(), text);
    }
}

} // namespace
