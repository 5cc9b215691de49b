/*
 * Tests the folder for temporary files and lets the user replace it until it passes or the user
 * accepts it as it is. checkTemporaryFolder gathers the failures in one text, and an empty text
 * means success. settleTemporaryFolder repeats test and dialog, with offerOtherFolder telling by
 * its result whether another test makes sense. The chosen folder isn't passed back: it goes into
 * the configuration, from which the next test reads it.
 */
#include "app/shell/temporary_folder_dialog.h"

#include <wx/dirdlg.h>

#include "framework/base/log.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/services/files.h"
#include "framework/services/temporary_files.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"

using quor::String;
using quor::translate;

namespace {

constexpr const char* silencedKey = "dont_show_tempdir_problems";

String programName() {
    return quor::product::title;
}

qwx::TaskDialogDescription describe(const String& folder, const String& problems) {
    return {
        .title = translate("Temporary Folder Problem"),
        .icon = FindPngNamed("big_warning"),
        .mainInstruction = translate("You need to fix a problem with the temporary folder setup."),
        .content = translate("%0 requires a working temporary folder with sufficient free space\nfor correct "
                             "operation.\n\nTemporary folder path:\n%1\n\nSpecific error(s):\n")
                       .arg(programName())
                       .arg(folder) +
                   problems,
        .commandLinks = {{.id = wxID_OK,
                          .label = translate("Select a new temporary folder"),
                          .icon = FindThemedPng("folder_open"),
                          .note = translate("Manually select a new folder and recheck it for problems.")},
                         {.id = wxID_DEFAULT,
                          .label = translate("Use system default temporary folder"),
                          .icon = FindThemedPng("windows"),
                          .note = translate("Select the default system temporary folder and re-check.")},
                         {.id = wxID_IGNORE,
                          .label = translate("Continue anyway"),
                          .icon = FindThemedPng("cross"),
                          .note =
                              translate("The temporary folder will not be changed.\nThis may result in %0 "
                                        "functioning incorrectly.\nOnly choose this option if you are "
                                        "absolutely sure it is OK.")
                                  .arg(programName())}},
        .checkBoxLabel = translate("Don't show this message again."),
    };
}

/// Shows the problems and offers another folder. Returns false if the program continues with the present one.
bool offerOtherFolder(wxWindow* window, const String& problems) {
    // The dialog names the base folder, which the user can change, while the tests look at the
    // folder that temporaryFolder returns.
    const String folder = quor::baseTemporaryFolder();
    quor::logging::Log::writeInfo("OnTempDirError: ", folder, " : ", problems);
    // The problems are logged even if the user has silenced the dialog. The splash screen is
    // closed only after this test, when a dialog is really about to appear.
    if (quor::appSettings().getValue(silencedKey, false).toBool()) return false;
    if (auto* const application = qwx::App::instance()) application->closeSplashScreen();
    qwx::TaskDialog dialog(window, describe(folder, problems));
    switch (dialog.ShowModal()) {
        case wxID_IGNORE:
            // The check box counts only together with "Continue anyway". With the other choices
            // the folder is tested again, and a remaining problem must still be shown.
            if (dialog.isChecked()) quor::appSettings().setValue(silencedKey, true);
            return false;
        case wxID_OK: {
            wxDirDialog chooser(window, translate("Select Temporary Folder"), folder);
            // Cancelling the chooser changes nothing but still returns true, so the test runs
            // again and the dialog comes back.
            if (chooser.ShowModal() == wxID_OK) quor::setConfiguredTemporaryFolder(chooser.GetPath());
            return true;
        }
        case wxID_DEFAULT:
            quor::setConfiguredTemporaryFolder(quor::systemTemporaryFolder());
            return true;
        default:
            // Dismissing the dialog isn't an answer, so it is shown again, unless the program is
            // closing its modal dialogs. Without that exception the loop in settleTemporaryFolder
            // could hold up the end of the program.
            return !qwx::areModalDialogsEnding();
    }
}

} // namespace

String checkTemporaryFolder() {
    // Decimal gigabytes: exactly 2,000,000,000 free bytes pass, one byte less is reported.
    constexpr uint64_t recommendedBytes = 2'000'000'000;
    String problems;
    const auto tell = [&](const String& problem) {
        if (!problems.empty()) problems += "\n\n";
        problems += problem;
    };
    const String wanted = quor::wantedTemporaryFolder();
    // A folder was asked for, but none is in effect as the configured one, so the wanted path is
    // reported.
    if (!wanted.empty() && quor::configuredTemporaryFolder().empty())
        tell(translate("Base temporary folder path is invalid or inaccessible:\n") + wanted);
    const String folder = quor::temporaryFolder();
    // The tests don't stop at the first failure, so a missing folder can produce several
    // paragraphs, separated by empty lines.
    if (!quor::isDirectory(folder)) tell(translate("Could not create temporary sub folder."));
    if (!quor::isFolderWritable(folder)) tell(translate("Temporary folder is not writable."));
    const auto space = quor::getDiskSpace(folder);
    if (!space) tell(translate("Could not query free space in folder."));
    // If the query fails, both this and the previous message appear, because enough space can't be
    // confirmed.
    if (!space || space->available < recommendedBytes)
        tell(translate("Temporary folder has less than the recommended 2GB of free space."));
    if (!quor::isOnFixedDrive(folder))
        tell(translate(
            "Temporary folder does not appear to be on a fixed disk.\nIt is recommended that you use a "
            "fast, fixed local disk."));
    return problems;
}

void settleTemporaryFolder(wxWindow* window) {
    // The test is repeated after each answer, as the new folder can have problems of its own.
    for (String problems = checkTemporaryFolder(); !problems.empty(); problems = checkTemporaryFolder())
        if (!offerOtherFolder(window, problems)) return;
}
