/*
 * Checks what the user is told after a transfer and what is written to the log beside the
 * transferred file. The helper shown() runs a report, collects the texts of its dialog and closes
 * it. Reports that are called without this helper must return without a dialog, because nobody
 * would answer it. The tests share one path, so each report meets the log that the one before it
 * left.
 */
#include "widgets/dialogs/transfer_report.h"

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/windows/app.h"

namespace {

class TransferReports : public ModalDialogTest {
  protected:
    ~TransferReports() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    /// Returns all texts of the message, with "+" at the end if it offers the log.
    std::string shown(const std::function<void()>& report, const char* picture = nullptr) {
        std::string texts;
        inNextDialog([&](wxDialog& dialog) {
            noteTexts(dialog, texts);
            // The button with this ID is the only sign in the dialog that there is a log to open.
            if (dialog.FindWindow(wxID_OPEN)) texts += "+";
            if (picture) keepPicture(dialog, picture);
            press(WXK_RETURN);
        });
        // Blocks until the callback has pressed Return, so the texts are complete afterwards.
        report();
        return texts;
    }

    const TemporaryFolder folder;
    const quor::String path = quor::fromSystemPath(folder.path / "race.xml");

  private:
    // Goes depth first and begins with the dialog's title, which is why the tests can compare the
    // start of the result. A window without a label adds an empty line.
    static void noteTexts(const wxWindow& window, std::string& texts) {
        texts += quor::String(window.GetLabel()).toUtf8() + '\n';
        for (const wxWindow* const child : window.GetChildren()) noteTexts(*child, texts);
    }
};

} // namespace

TEST_F(TransferReports, TellAsMuchAsThereIsToTell) {
    using enum quor::logging::Level;
    using enum TransferKind;
    reportTransferResult(frame, {}, SetupExport, false, path);
    // Without messages, no log is made.
    EXPECT_FALSE(quor::pathExists(path + ".log"));
    reportTransferResult(frame, {{Info, "Öl"}}, SetupExport, false, path);
    EXPECT_EQ(quor::readFileBytes(path + ".log"), "INFO: Öl\n");

    std::string texts =
        shown([&] { reportTransferResult(frame, {{Debug, "b"}, {Warning, "a"}}, SetupImport, false, path); });
    EXPECT_TRUE(texts.starts_with("Setup imported successfully\n") && texts.ends_with("+")) << texts;
    EXPECT_NE(texts.find("errors or warnings.\n\na\n"), std::string::npos) << "only the warning";
    // The log has all levels in their original order, while the dialog shows only the warning. It
    // replaces the previous log, as "Öl" is gone.
    EXPECT_EQ(quor::readFileBytes(path + ".log"), "DEBUG: b\nWARNING: a\n");
    TransferLog many(7, {Warning, "d"});
    many.push_back({Error, "e"});
    texts = shown([&] { reportTransferResult(frame, many, SetupImport, false, path); });
    // The error comes first although it was added last. Of the 8 messages, 5 are shown, and 8 - 5
    // = 3 are only counted.
    EXPECT_NE(texts.find("\n\ne\nd\nd\nd\nd\n... and 3 more\n"), std::string::npos) << texts;
    texts = shown([&] { reportTransferResult(frame, many, SetupImport, false); });
    EXPECT_NE(texts.find("\n\ne\nd\nd\nd\nd\nd\nd\nd\n"), std::string::npos) << "it shows all without a log";
    // The folder for this log doesn't exist, so the log can't be written and the dialog must not
    // offer it.
    texts =
        shown([&] { reportTransferResult(frame, {{Error, "c"}}, SetupImport, true, path + "/no/folder"); });
    EXPECT_TRUE(texts.starts_with("Failed to import setup\n") && !texts.ends_with("+")) << texts;
}

TEST_F(TransferReports, NeverFollowALinkThatLiesBesideTheFile) {
    const quor::String other = quor::fromSystemPath(folder.path / "private");
    quor::writeFileBytes(other, "kept");
    // The target is relative to the folder of the link, so the link leads to the file written
    // above.
    std::filesystem::create_symlink("private", folder.path / "race.xml.log");
    reportTransferResult(frame, {{quor::logging::Level::Info, "rm -r ~"}}, TransferKind::SetupImport, false,
                         path);
    EXPECT_EQ(quor::readFileBytes(other), "kept");
    // The log has taken the place of the link itself, and the link's target has kept its content.
    EXPECT_EQ(quor::readFileBytes(path + ".log"), "INFO: rm -r ~\n");
}
