/*
 * Registers the commands that act on the main window as a whole, and holds the code they run. The
 * actions capture the shell by reference, so it must outlive them. State that has to last between
 * two runs, such as the layout lock and the full screen note, lives in shared pointers that the
 * lambdas own. Commands that need a setup are registered with isSetupOpen as their condition.
 */
#include "app/shell/view_commands.h"

#include <utility>

#include <wx/utils.h>

#include "app/settings/theme_setting.h"
#include "app/shell/about_box.h"
#include "app/shell/configure_tab.h"
#include "app/shell/installed_files.h"
#include "app/shell/setup_audit.h"
#include "app/shell/shell.h"
#include "app/shell/workspace.h"
#include "framework/base/log.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/serial/xml/xml_codec.h"
#include "framework/services/installation.h"
#include "framework/services/message_suppression.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/notification.h"
#include "widgets/dialogs/write_file_with_progress.h"
#include "widgets/frames/frame.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/windows/app.h"

using quor::String;
using quor::translate;
using quor::logging::Log;

namespace {

// A new theme needs a restart, so the setting is written first for the restarted program to read,
// and is put back if the restart doesn't take place.
void changeTheme(Shell& shell) {
    const String question = translate("Changing the theme will require restarting %0\n\nContinue?")
                                .arg(String(quor::product::title));
    if (AppMessageBox(question, wxYES_NO | wxICON_QUESTION, &shell.window) != wxID_YES) return;
    // Remembers the stored setting rather than the theme on screen, since the two may differ. The
    // new value is the opposite of what is on screen.
    const bool wasDark = readDarkThemeSetting();
    writeDarkThemeSetting(!qwx::isDarkTheme());
    if (!qwx::App::restart()) writeDarkThemeSetting(wasDark);
}

void resetWorkspace(Shell& shell) {
    Log::writeInfo("AppMainFrame::resetWorkspace");
    const String question = translate("Are you sure you wish to reset the workspace?");
    if (AppMessageBox(question, wxYES_NO | wxICON_QUESTION, &shell.window) == wxID_YES)
        shell.workspace.reset();
}

/// Returns the note on how to leave the full screen.
String fullScreenNote(const qwx::Action& toggle) {
    // Names the shortcut if the action has one, otherwise its menu label without the mnemonic
    // marks.
    const String way = toggle.accelerator().IsOk() ? String(toggle.accelerator().ToString())
                                                   : String(wxStripMenuCodes(toggle.label()));
    // The note is marked-up text, so a shortcut containing a character such as < has to be escaped
    // or it would be read as a tag.
    return translate("<b>Fullscreen Mode</b><p>Press '%0' to exit full screen mode.</p>")
        .arg(quor::XmlCodec::escaped(way));
}

void addFullScreen(Shell& shell) {
    // Leaves out wxFULLSCREEN_NOMENUBAR, so the menus stay within reach in full screen.
    constexpr long allButMenus =
        wxFULLSCREEN_NOTOOLBAR | wxFULLSCREEN_NOSTATUSBAR | wxFULLSCREEN_NOBORDER | wxFULLSCREEN_NOCAPTION;
    // Shared by all runs of the command. The inner pointer is weak, so it doesn't keep a note
    // alive that has already gone.
    const auto note = std::make_shared<std::weak_ptr<qwx::Notification>>();
    shell.actions.add("toggleFullscreen", "fullscreen", [&shell, note] {
        const bool on = !shell.window.IsFullScreen();
        Log::writeInfo("AppMainFrame::setFullScreen: ", int(on));
        shell.window.ShowFullScreen(on, allButMenus);
        // Runs in both directions: leaving full screen removes the note, and entering it again
        // quickly doesn't leave two.
        qwx::closeNotification(*note);
        if (on && !quor::MessageSuppression::isActive())
            *note = qwx::NotificationController::showInfo(
                fullScreenNote(*shell.actions.find("toggleFullscreen")));
    });
}

/// Adds the command that locks the layout. Editors of screens read whether it is checked.
void addLayoutLock(MainFrameActions& actions) {
    constexpr const char* setting = "layout_locked";
    // Both lambdas and the switch outlive this function, so they share the flag on the heap. It is
    // read from the settings only once, here.
    const auto isLocked = std::make_shared<bool>(quor::appSettings().getValue(setting, false).toBool());
    const auto showLock = [&actions, isLocked] {
        actions.find("lockLayout")->setLabel(translate(*isLocked ? "Unlock Layout" : "Lock Layout"));
    };
    // The flag has to change before showLock() runs, as the label is chosen from it: a locked
    // layout offers "Unlock Layout".
    const auto lock = [isLocked, showLock](bool on) {
        *isLocked = on;
        quor::appSettings().setValue(setting, on);
        Log::writeInfo("AppMainFrame::toggleLockLayout");
        showLock();
    };
    actions.addSwitch("lockLayout", [isLocked] { return *isLocked; }, lock, "layout-edit");
    // Comes after addSwitch(), because showLock() looks the action up by its key. It gives the
    // right label when the layout was already locked at the last exit.
    showLock();
}

bool showsHexCanIds() {
    return qwx::canIdDisplayFormat() == quor::CanIdFormat::Hexadecimal;
}

void showHelp() {
    Log::writeInfo("AppMainFrame::onHelp");
    const std::optional<String> index = quor::findInstalledFile("help/index.html");
    if (!index) throw quor::Exception(translate("Help file not found."));
    showOnDesktop(*index);
}

void showAboutBox(wxWindow& window) {
    Log::writeInfo("AppMainFrame::onAbout");
    AboutBox(&window).ShowModal();
}

void showAudit(wxWindow& window) {
    const wxBusyCursor busy;
    // Dereferenced without a check, so this must run only while a setup is open; addViewCommands()
    // passes isSetupOpen for that.
    const Setup& setup = *CurrentSetup::instance().get();
    const String path = auditPagePath(setup);
    // The page is opened only if the writing reports success.
    if (writeFileWithProgress(&window, path, auditPage(setup))) showOnDesktop(path);
}

} // namespace

void addViewCommands(Shell& shell) {
    // Close() sends a close event, which a handler can still veto.
    shell.actions.add("exit", "cross", [&shell] { shell.window.Close(); });
    shell.actions.add("darkTheme", "theme", [&shell] { changeTheme(shell); });
    shell.actions.add("resetWorkspaceLayout", nullptr, [&shell] { resetWorkspace(shell); });
    shell.actions.add("pagePrevious", nullptr, [&shell] { shell.pages.turnPage(false); }, isSetupOpen);
    shell.actions.add("pageNext", nullptr, [&shell] { shell.pages.turnPage(true); }, isSetupOpen);
    addFullScreen(shell);
    addLayoutLock(shell.actions);
    shell.actions.addSwitch("hexCanIDs", showsHexCanIds, qwx::setHexCanIds);
    shell.actions.add("audit", nullptr, [&shell] { showAudit(shell.window); }, isSetupOpen);
    shell.actions.add("help", "help", showHelp);
    shell.actions.add("about", "info", [&shell] { showAboutBox(shell.window); });
}
