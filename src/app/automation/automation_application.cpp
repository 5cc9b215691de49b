/*
 * Builds the table of properties and methods through which automation clients control the program.
 * Most entries lead to the small functions above it, which act on the Shell and report failure by
 * throwing AutomationError. Commands that open, save or create a setup first turn the client's
 * options into a FileHandlingScope. It stays in force until the command returns, so checks and
 * file work below it see the same flags.
 */
#include "app/automation/automation_application.h"

#include "app/shell/can_databases.h"
#include "app/shell/configure_tab.h"
#include "app/shell/setup_commands.h"
#include "app/shell/shell.h"
#include "framework/base/log.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "setup/model/setup.h"
#include "widgets/frames/frame.h"
#include "widgets/windows/modal_dialogs.h"

using quor::FileHandlingScope;
using quor::String;
using quor::translate;
using quor::logging::Log;

namespace {

using Kind = AutomationError::Kind;

String version() {
    return quor::product::fullTitle;
}

int32_t isVisible(Shell& shell) {
    return shell.window.IsShown();
}

void setVisible(Shell& shell, int32_t isVisible) {
    // Clients pass truth as a number. Any value but 0 shows the window, including the -1 that COM
    // uses for true.
    shell.window.Show(isVisible != 0);
}

int32_t isFullScreen(Shell& shell) {
    return shell.window.IsFullScreen();
}

void setFullScreen(Shell& shell, int32_t isFullScreen) {
    // The action only toggles, so it must not run if the window is already in the wanted state.
    // Comparing with 0 first makes 1 and -1 equal: either one leaves a full screen as it is.
    if (shell.window.IsFullScreen() != (isFullScreen != 0)) shell.actions.find("toggleFullscreen")->trigger();
}

/// Throws if a command has failed, with the last suppressed message or else `failure`.
void require(bool isDone, const char* failure) {
    if (!isDone) throw AutomationError::unlessTold(Kind::Failed, translate(failure));
}

/// Throws while a dialog is open, as the dialog may use the open setup.
void requireNoDialog() {
    if (!qwx::openModalDialogs().empty())
        throw AutomationError(Kind::Failed, translate("A dialog is open. It must be closed first."));
}

void openSetup(Shell& shell, const String& path, const AutomationOptions& options) {
    requireNoDialog();
    const FileHandlingScope files(readFileHandlingFlags(options));
    const bool isOpen = shell.setups.open(path);
    // Logged before require() can throw, so that failures are recorded too.
    Log::writeInfo("ComApplication::OpenSetup ", isOpen ? "OK" : "FAIL");
    require(isOpen, "Failed to open setup.");
}

// Only setups of the Display kind count as editable. A missing setup passes, which leaves the
// outcome to the save command.
void requireEditable(const std::shared_ptr<Setup>& setup) {
    if (setup && setup->getSetupKind() != Setup::Kind::Display)
        throw AutomationError(Kind::Failed, translate("A locked setup can't be saved."));
}

void saveSetup(Shell& shell, const AutomationOptions& options) {
    // Must come before the check of the active flags below, which reads what this scope has set.
    const FileHandlingScope files(readFileHandlingFlags(options));
    const auto setup = shell.pages.getSetup();
    requireEditable(setup);
    // Saving a setup without a path needs a file name from the user. Unless the client has set
    // PromptSaveModified, this is an error instead of a question.
    if (setup && setup->getFilePath().empty() &&
        !has(quor::activeFileHandlingFlags(), quor::FileHandlingFlags::PromptSaveModified))
        throw AutomationError(Kind::Failed, translate("The setup has no file yet."));
    require(shell.setups.save(), "Failed to save setup.");
}

void saveSetupAs(Shell& shell, const String& path, const AutomationOptions& options) {
    // Checked before the question about overwriting, so nobody is asked about a file that won't be
    // written.
    requireEditable(shell.pages.getSetup());
    const FileHandlingScope files(readFileHandlingFlags(options));
    // Without a yes to overwriting, the command fails with no text of its own.
    if (!confirmOverwrite(path, quor::activeFileHandlingFlags())) throw AutomationError(Kind::Failed);
    require(shell.setups.saveAs(path), "Failed to save setup.");
}

void newSetup(Shell& shell, const AutomationOptions& options) {
    requireNoDialog();
    const FileHandlingScope files(readFileHandlingFlags(options));
    require(shell.setups.createNew(shell.setups.usualDisplayType()), "Could not create new setup.");
}

// The return type lets the table list Setup and Tabs as properties that hold objects; reading
// either one throws.
std::shared_ptr<AutomationObject> notImplemented() {
    throw AutomationError(Kind::NotImplemented);
}

// Compares names after a selection, as the callers use no result from selectPageByName(). If an
// unknown name leaves another page current, the client gets InvalidArgument.
void requirePage(const AppPanel& pages, const String& id) {
    if (pages.currentPageName() != id)
        throw AutomationError(Kind::InvalidArgument, translate("There is no page \"%0\" here.").arg(id));
}

String currentTab(Shell& shell) {
    return shell.pages.currentPageName();
}

void selectTab(Shell& shell, const String& id) {
    shell.pages.selectPageByName(id);
    requirePage(shell.pages, id);
}

String currentSubTab(Shell& shell) {
    const AppPanel* const page = shell.pages.currentPage();
    // A client gets an empty text if there is no current page.
    return page ? page->currentPageName() : String();
}

void selectSubTab(Shell& shell, const String& id) {
    AppPanel* const page = shell.pages.currentPage();
    // Without a current page the call has no effect and raises no error.
    if (!page) return;
    page->selectPageByName(id);
    requirePage(*page, id);
}

/// Opens the import dialog, and doesn't wait for its end.
void importDbc(Shell& shell, const String& path, const AutomationOptions&) {
    if (!shell.pages.getSetup()) throw AutomationError(Kind::Failed, translate("No setup"));
    importCanDbc(shell.pages, path);
    // The dialog is still open here, so a message is the only sign of failure. This relies on
    // lastMessage() being empty when the command starts; an older message would make a good import
    // look failed.
    if (!quor::MessageSuppression::lastMessage().empty()) throw AutomationError(Kind::Failed);
}

} // namespace

std::vector<AutomationMember> applicationMembers() {
    using Member = AutomationMember;
    // Clients find members by these names, so renaming one breaks their scripts. The listed
    // parameters follow the function's own after the Shell: "path" and "options" stand for the
    // text and the options of openSetup(). Properties with one function can only be read; a second
    // one, as for "Visible", sets the value.
    return {
        Member::property("Version", version, "Version String.").keepingLastMessage(),
        Member::property("ModulePath", quor::executablePath, "Module (EXE) path.").keepingLastMessage(),
        Member::property(
            "Visible", isVisible, setVisible,
            "Displays/hides the Application UI.  The UI will be hidden initially when creating an "
            "instance of QuorVarneth."),
        Member::property("FullScreen", isFullScreen, setFullScreen, "Makes the window fullscreen (or not)"),
        Member::property("LastErrorString", quor::MessageSuppression::lastMessage,
                         "String describing the last error that occurred.")
            .keepingLastMessage(),
        Member::method("OpenSetup", {"path", "options"}, openSetup, "Opens the setup specified by 'path'."),
        Member::method("SaveSetup", {"options"}, saveSetup,
                       "Saves the current setup.  If the setup does not have a file name, the user will be "
                       "prompted for one if the supplied options has SaveModifiedPrompt==TRUE."),
        Member::method("SaveSetupAs", {"path", "options"}, saveSetupAs,
                       "Saves the current setup as the given path."),
        Member::method("NewSetup", {"options"}, newSetup, "Creates a new blank setup."),
        Member::property("Setup", notImplemented,
                         "Gets the setup object. This is currently not implemented."),
        Member::property("Tabs", notImplemented, "Gets the tabs manager. This is currently not implemented."),
        Member::property(
            "CurrentTabID", currentTab, selectTab,
            "Gets/sets the ID of the current top-level tab.  Setting this property will change the "
            "selected tab."),
        Member::property("CurrentSubTabID", currentSubTab, selectSubTab,
                         "Gets/sets the ID of the current sub-tab on a top-level tab (if any).  Setting this "
                         "property will change the selected tab."),
        Member::method("ImportCanDbc", {"path", "options"}, importDbc, "Import CAN DBC file."),
    };
}
