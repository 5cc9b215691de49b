/*
 * Runs the progress dialog modally and checks its result, its abort signal, its bar and its log.
 * `ShowModal` blocks, so the input is registered with `inNextDialog` first and runs once the
 * dialog is up; it also has to end the dialog. Until `finish()` is called, ending the dialog
 * counts as an abort, and afterwards as success.
 */
#include "widgets/dialogs/progress_dialog.h"

#include <wx/gauge.h>

#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/windows/app.h"

namespace {

using qwx::ProgressDialog;

/// Returns the dialog's first `Window`.
template <class Window>
Window* find(const wxWindow& dialog) {
    // Looks at direct children only, and gives null if none of them has the type.
    for (auto* child : dialog.GetChildren()) {
        if (auto* found = dynamic_cast<Window*>(child)) return found;
    }
    return nullptr;
}

class ProgressDialogs : public ModalDialogTest {};

TEST_F(ProgressDialogs, AbortOnceHoweverTheUserEndsThem) {
    ProgressDialog dialog(frame, "Export");
    int aborts = 0;
    dialog.aborted.connect(&dialog, [&] { ++aborts; });
    const std::pair<const char*, std::function<void()>> inputs[] = {
        {"the button", [&] { click(*find<qwx::Button>(dialog)); }},
        {"Escape", [] {}},
        {"closing", [&] { dialog.Close(); }},
    };
    // One dialog serves all three rounds, so the total has to grow by exactly one each time: 1, 2,
    // 3.
    int expected = 0;
    for (const auto& [name, input] : inputs) {
        SCOPED_TRACE(name);
        inNextDialog([&](wxDialog&) {
            input();
            // For the empty "Escape" entry this is the input itself. After the others it comes
            // only if the dialog is still open, and then it must not count as a second abort.
            if (dialog.IsModal()) press(WXK_ESCAPE);
        });
        EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
        EXPECT_EQ(aborts, ++expected);
    }
}

TEST_F(ProgressDialogs, TakeNoKeysThatWereMeantForTheWindowBelow) {
    ProgressDialog dialog(frame, "Open");
    inNextDialog([&](wxDialog&) {
        press(WXK_RETURN);
        press(WXK_SPACE);
        // Return and space must not press the button while the work goes on; only after `finish()`
        // does Return close the dialog.
        EXPECT_TRUE(dialog.IsModal());
        dialog.finish();
        press(WXK_RETURN);
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
}

TEST_F(ProgressDialogs, LetTheUserReadOnOnceFinished) {
    ProgressDialog dialog(frame, "Export", ProgressDialog::WithoutHeading);
    bool aborted = false;
    dialog.aborted.connect(&dialog, [&] { aborted = true; });
    auto* bar = find<wxGauge>(dialog);
    inNextDialog([&](wxDialog&) {
        dialog.setProgress(0.5);
        EXPECT_EQ(bar->GetValue(), 50);
        dialog.setProgress(-1);
        // A fraction of 0 has to bring the bar back to its start after the negative value,
        // whatever it showed in between. Fractions are shown in percent, so 0.5 gave 50 above.
        dialog.setProgress(0);
        EXPECT_EQ(bar->GetValue(), 0);
        dialog.finish();
        EXPECT_EQ(bar->GetValue(), 100);
        // The same button that aborts during the work now accepts, so the result is `wxID_OK` and
        // `aborted` isn't emitted.
        click(*find<qwx::Button>(dialog));
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_FALSE(aborted);
}

TEST_F(ProgressDialogs, ScrollTheirLogWhileItsEndIsRead) {
    ProgressDialog dialog(frame, "Export", ProgressDialog::WithLog);
    auto* log = find<qwx::RichTextEdit>(dialog);
    inNextDialog([&](wxDialog&) {
        // Each message is also a line of the log. Thirty of them are more than it can show, so
        // staying at the end requires scrolling.
        for (int line = 1; line <= 30; ++line) dialog.setMessage(quor::String("Line %0").arg(line));
        EXPECT_TRUE(log->isEndVisible());
        dialog.appendLog("Failed", dialog.errorStyle);
        EXPECT_TRUE(log->isEndVisible());
        // Scrolls to the top like a user who reads; the next message has to be added without
        // moving the view back to the end.
        log->ShowPosition(0);
        dialog.setMessage("Last line");
        EXPECT_FALSE(log->isEndVisible());
        EXPECT_TRUE(log->text().EndsWith(L"Line 30\nFailed\nLast line\n"));
        press(WXK_ESCAPE);
    });
    dialog.ShowModal();
}

TEST_F(ProgressDialogs, LookRightInBothThemes) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        const std::string theme = mode == qwx::ThemeMode::Dark ? "_dark" : "_light";
        for (const int options : {ProgressDialog::WithLog, ProgressDialog::WithoutHeading}) {
            // The dialog is created after the theme has been chosen and anew for each set of
            // options, so no picture depends on the one before.
            ProgressDialog dialog(frame, "Export CAN Capture", options);
            dialog.setMessage("Exporting captured records...");
            dialog.appendLog("Two records & a half are lost.", dialog.warningStyle);
            dialog.appendLog("The file is full.", dialog.errorStyle);
            dialog.setStatus("Cancel may leave a partial destination file.");
            dialog.setProgress(0.3);
            inNextDialog([&](wxDialog&) {
                keepPicture(dialog,
                            (options == ProgressDialog::WithLog ? "progress_log" : "progress") + theme);
                press(WXK_ESCAPE);
            });
            dialog.ShowModal();
        }
    }
    // The theme belongs to the application and would otherwise stay dark for later tests.
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

} // namespace
