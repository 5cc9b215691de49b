/*
 * Settles which setup is open once the program has started. StartUpSetup::open first deals with
 * captures and unsaved changes left by earlier runs, then asks the user, opens the demo or opens
 * the last setup, depending on how the previous run ended and on the settings. The attempts report
 * success as a bool, and a failed one leads on to the next choice, down to a new setup of the
 * usual display type. The steps pass no setup to each other: the result is found in CurrentSetup.
 */
#include "app/shell/start_up_setup.h"

#include <wx/dcclient.h>
#include <wx/toplevel.h>

#include "app/settings/recent_files.h"
#include "app/shell/setup_commands.h"
#include "app/shell/unsaved_setup.h"
#include "can/ports/lost_capture_questions.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/panels/current_setup.h"
#include "widgets/dialogs/look_with_progress.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;
using quor::logging::Log;

namespace {

constexpr const char* opensLastKey = "open_last_file_at_startup";

/// Returns the path of the setup that was installed for the first run; empty if there is none.
String demoPath() {
    // The first line of this note is the demo's file name, which is looked up in the "setups"
    // documents folder: "demo.abc" gives the path of demo.abc in there. A missing note or an empty
    // first line means that there is no demo.
    const String note =
        quor::appendPath(quor::getAppDataFolder(quor::ProgramFolder::UserData), "demosetup.txt");
    if (!quor::pathExists(note)) return {};
    const quor::StringList lines = quor::readLinesUtf8(note);
    if (lines.empty() || lines.front().empty()) return {};
    return quor::appendPath(quor::getDocumentsPath("setups", false), lines.front());
}

/// Describes the unsaved changes, and whether the setup's file has been saved since.
String describe(const UnsavedSetup& unsaved, uint64_t newerFile) {
    const String name = unsaved.path().empty() ? String(translate("A new setup"))
                                               : "\"" + quor::fileName(unsaved.path()) + "\"";
    const String text = translate("%0 had unsaved modifications when %1 was ended (%2).")
                            .arg(name)
                            .arg(String(quor::product::title))
                            .arg(quor::fileTimeText(unsaved.time()));
    // Zero means that the file hasn't been saved since the changes were kept, so the second
    // sentence is left out.
    if (!newerFile) return text;
    return text + "\n" +
           translate("The file was saved later (%0), without these modifications.")
               .arg(quor::fileTimeText(newerFile));
}

} // namespace

bool opensLastSetupAtStartup() {
    // Without a stored value the last setup is opened.
    return quor::appSettings().getValue(opensLastKey, true).toBool();
}
void setOpensLastSetupAtStartup(bool opens) {
    quor::appSettings().setValue(opensLastKey, opens);
}

void StartUpSetup::open(bool wasCleanShutdown, bool hasGivenUpFile) {
    offerLeftCaptures(&window);
    // If the user has started the program with a setup, it is open already.
    if (restoreUnsaved() || CurrentSetup::instance().get()) return;
    if (!wasCleanShutdown) {
        // After a crash the last setup isn't loaded unasked, but becomes one of the links in the
        // dialog.
        choose(translate("It looks like %0 did not shut down correctly last time it was used")
                   .arg(String(quor::product::title)));
    } else if (hasGivenUpFile || recentFiles.count() > 0 || !openDemo()) {
        // The order of the tests above matters: openDemo runs only after a clean end, with no
        // given-up file and an empty list of recent files. If it succeeds, this whole branch is
        // skipped. A given-up file leads to the question even if the setting allows opening the
        // last setup.
        if (hasGivenUpFile || !opensLastSetupAtStartup()) {
            choose(translate("Select from the following options"));
        } else if (!openLast()) {
            commands.createNew(commands.usualDisplayType());
        }
    }
}

// Asks about one unsaved setup after another and stops at the first that is restored, since there
// is one current setup. Those not reached aren't discarded. With messages suppressed nobody could
// answer, so all of them are left alone.
bool StartUpSetup::restoreUnsaved() {
    if (quor::MessageSuppression::isActive()) return false;
    for (const UnsavedSetup& unsaved : UnsavedSetup::findAll()) {
        const uint64_t newerFile = unsaved.timeOfNewerFile();
        const qwx::TaskDialogDescription description{
            .title = wxGetTopLevelParent(&window)->GetLabel(),
            .mainInstruction = translate("Restore Unsaved Changes?"),
            .content = describe(unsaved, newerFile),
            .commandLinks = {{.id = wxID_REVERT,
                              .label = translate("Restore"),
                              .icon = FindThemedPng("undo"),
                              .note = translate("Open the setup with its changes, still unsaved.")},
                             {.id = wxID_NO,
                              .label = translate("Discard"),
                              .icon = FindThemedPng("close"),
                              .note = translate("Changes to the setup will be lost.")}},
            .buttons = {{.id = wxID_CANCEL,
                         .label = translate("Later"),
                         .flags = newerFile ? qwx::DialogButton::Default : qwx::DialogButton::Plain}},
        };
        const int answer = qwx::TaskDialog(&window, description).ShowModal();
        // This test must come before the answer is used: a dialog that ended because the program
        // is closing its dialogs holds no decision of the user, and changes must not be discarded
        // for it.
        if (qwx::areModalDialogsEnding()) break;
        // "Later" matches neither of the two tests, so the changes are kept and the loop goes on.
        if (answer == wxID_NO) runGuarded(&window, [&] { unsaved.discard(); });
        // The user may refuse to close the present setup, or restoring may fail, which runGuarded
        // reports as true. In both cases the next unsaved setup is offered.
        if (answer == wxID_REVERT && commands.mayCloseSetup() &&
            !runGuarded(&window, [&] { CurrentSetup::instance().set(unsaved.restore()); }))
            return true;
    }
    return false;
}

String StartUpSetup::lastPath() const {
    // An empty result stands for an empty list as well as for a file that isn't found, so choose
    // needs a single test before it offers the link.
    const String& path = recentFiles.lastFile();
    return !path.empty() && lookWithProgress(&window, path).finds ? path : String();
}

bool StartUpSetup::openLast() {
    Log::writeInfo("AppMainFrame::openLastSetup");
    // The path is looked up again even if choose has just offered it, because the file can
    // disappear while the dialog is open.
    return commands.open(lastPath());
}

bool StartUpSetup::openDemo() {
    String path;
    // An error while the note is read leaves the path empty. The test below also catches a demo
    // that is named in the note but no longer exists.
    runGuarded(&window, [&] { path = demoPath(); });
    return quor::pathExists(path) && commands.open(path);
}

void StartUpSetup::choose(const String& text) {
    if (quor::MessageSuppression::isActive()) {
        // No dialog may appear here, so the program takes the last setup, or else a new one,
        // without a question.
        if (!openLast()) commands.createNew(commands.usualDisplayType());
        return;
    }
    constexpr int pathWidth = 450;
    qwx::TaskDialogDescription description{
        .title = wxGetTopLevelParent(&window)->GetLabel(),
        .mainInstruction = translate("Select Display Setup"),
        .content = text,
    };
    if (const String last = lastPath(); !last.empty()) {
        wxClientDC dc(&window);
        // shortenPath measures the text with this device context, so the font has to be set first
        // for the path to fit into the width.
        dc.SetFont(window.GetFont());
        description.commandLinks.push_back({.id = wxID_REVERT,
                                            .label = translate("Load Last Setup"),
                                            .icon = FindThemedPng("undo"),
                                            .note = qwx::shortenPath(last, pathWidth, dc)});
    }
    // With a single display type there is nothing more to ask, so the label goes without the dots
    // that announce a further dialog.
    const bool hasOneType = selectableDisplayTypes().size() == 1;
    description.commandLinks.push_back({.id = wxID_OPEN,
                                        .label = translate("Open Setup..."),
                                        .icon = FindThemedPng("folder-open"),
                                        .note = translate("Select a setup from disk.")});
    description.commandLinks.push_back({.id = wxID_NEW,
                                        .label = translate(hasOneType ? "New Setup" : "New Setup..."),
                                        .icon = FindThemedPng("new"),
                                        .note = translate("Start a new setup.")});
    description.commandLinks.push_back({.id = wxID_EXIT,
                                        .label = translate("Exit %0").arg(String(quor::product::title)),
                                        .icon = FindThemedPng("close"),
                                        .note = translate("The application will be closed.")});
    // A choice that fails or is cancelled brings the same dialog back. The loop ends when a choice
    // succeeds or when the program closes its modal dialogs.
    for (bool isChosen = false; !isChosen && !qwx::areModalDialogsEnding();) {
        switch (qwx::TaskDialog(&window, description).ShowModal()) {
            case wxID_REVERT:
                isChosen = openLast();
                break;
            case wxID_OPEN:
                isChosen = commands.open();
                break;
            case wxID_EXIT:
                // Close returns false if a handler vetoes it, for example to keep unsaved work,
                // and then the user chooses again.
                isChosen = window.Close();
                break;
            default:
                // Takes "New Setup" and every answer not listed above, such as a dismissed dialog.
                // The first test keeps a dialog that is ended by the program from creating a
                // setup.
                isChosen = !qwx::areModalDialogsEnding() && commands.createNew();
                break;
        }
    }
}
