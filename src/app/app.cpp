/*
 * Starts the program, stops its services at the end, and keeps unsaved work when a signal or a
 * lost display ends it early. OnInit() guards start(), which sets up crash reports and the log,
 * then settings and services, then the main window. The last steps are posted to the main thread.
 * A start for automation clients branches off before the window is shown, and has neither a splash
 * screen nor a handler for a lost display.
 */
#include "app/app.h"

#include <csignal>

#include <wx/image.h>

#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "app/settings/theme_setting.h"
#include "app/settings/user_settings.h"
#include "app/shell/application_log.h"
#include "app/shell/launch_options.h"
#include "app/shell/setup_commands.h"
#include "app/shell/shell.h"
#include "app/shell/splash.h"
#include "app/shell/temporary_folder_dialog.h"
#include "app/shell/unsaved_setup.h"
#include "can/ports/can_ports_manager.h"
#include "can/ports/left_captures.h"
#include "devices/links/ethernet_discovery_service.h"
#include "exchange/export/auto_save_locked_setup.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/text_encoding.h"
#include "framework/services/help_ids.h"
#include "framework/services/known_folders.h"
#include "framework/services/registry_key.h"
#include "framework/services/temporary_files.h"
#include "framework/services/usage_identity.h"
#include "platform/crash_report.h"
#include "platform/display.h"
#include "platform/loose_thread.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "store/velmora5.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/frames/splash_frame.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/properties/property_errors.h"
#include "widgets/windows/modal_dialogs.h"

using quor::ProgramFolder;
using quor::String;
using quor::logging::Log;

namespace {

// wxImage takes ownership of the handlers and deletes them itself.
void registerImageHandlers() {
    wxImage::AddHandler(new wxPNGHandler);
    wxImage::AddHandler(new wxJPEGHandler);
    wxImage::AddHandler(new wxGIFHandler);
}

/// Ends the program on a signal, such as at the end of the session. Unsaved changes are kept for the next
/// start.
void endProgram(int) {
    // The code that opened the menu still uses the window, so the window ends later.
    if (qwx::gtk::closeOpenMenu()) return wxTheApp->CallAfter([] { endProgram(0); });
    // The cast gives null if there is no top window or it is of another type; then only the event
    // loop is woken.
    if (auto* const window = dynamic_cast<AppMainFrame*>(wxTheApp->GetTopWindow())) {
        // Changes are kept first, as open dialogs may take long to end.
        if (window->IsShown()) window->parts().setups.keepChangesForNow();
        qwx::endModalDialogs(*window, [window] { window->end(); });
    }
    wxWakeUpIdle();
}

// Takes the setup from CurrentSetup and not from the main window, as windows are of no use without
// a display. An exception ends in the log, which is flushed last so that it holds the outcome.
void keepSetupWithoutDisplay() {
    Log::writeError("The display is gone.");
    try {
        const std::shared_ptr<Setup>& setup = CurrentSetup::instance().get();
        if (setup && setup->isModified()) UnsavedSetup::keep(*setup);
        leaveUnsavedCaptures(CanPortsManager::instance());
    } catch (const std::exception& error) {
        Log::writeError("The unsaved changes can't be kept: ", error.what());
    }
    Log::flush();
}

// The folder must be settled first, as the library is then told the path that temporaryFolder()
// returns.
void useTemporaryFolder(wxWindow* window) {
    settleTemporaryFolder(window);
    VM5_setGlobalTempDir(quor::encodeUtf16(quor::temporaryFolder().view()).c_str());
}

} // namespace

// Turns an exception from start() into a message. Returning false makes the toolkit quit without
// running the event loop, and OnExit() isn't called then.
bool App::OnInit() {
    try {
        return start();
    } catch (const std::exception& error) {
        showErrorMessageBox(
            quor::translate("%0 can't start.\n\n%1").arg(quor::product::name).arg(error.what()));
        return false;
    }
}

bool App::start() {
    // Crash reports come first so that they cover the rest of the start. startLog() attaches its
    // file to them and so has to follow.
    platform::reportCrashes(quor::toSystemPath(quor::getAppDataFolder(ProgramFolder::State)),
                            quor::product::fullTitle);
    startLog();
    // The toolkit's own parser for arguments would refuse the names of files.
    const LaunchOptions options(argv.GetArguments());
    setTakingScreenshots(options.takesHelpPictures);
    shutdown = std::make_unique<quor::ShutdownChecker>(
        quor::appendPath(quor::getAppDataFolder(ProgramFolder::UserData), "shutdown_check.txt"));
    shutdown->registerInstance();
    // Read now and copied into the posted task, which runs after this function has returned.
    const bool wasClean = shutdown->wasCleanShutdown();

    // Done on a thread of its own, so the start doesn't wait for it.
    platform::LooseThread::start([] {
        quor::usageIdentity(); // counts this start
        quor::setLastRunVersion(quor::product::version);
    });
    registerImageHandlers();
    readSettings();
    quor::setPropertyErrorHandler(
        [](const std::exception& error) { showErrorMessageBox(String(error.what())); });
    plugIntoSetups();
    protectedBuses = std::make_unique<ProtectedBusWatcher>(CanPortsManager::instance());
    if (!options.takesHelpPictures) qwx::ToolTipService::instance().start();

    if (!options.isAutomated) splash = showSplash();
    auto* const window = new AppMainFrame;
    SetTopWindow(window);
    // Once the window has closed, the process has one minute to end by itself before it is ended
    // with success.
    window->hasClosed.connect(
        [] { platform::LooseThread::endProcessAfter(std::chrono::minutes(1), EXIT_SUCCESS); });
    // The toolkit calls these handlers from its event loop and not from within the signal, so
    // endProgram() may use windows and files.
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) SetSignalHandler(signal, endProgram);
    if (options.isAutomated) {
        Log::writeInfo("Started as COM server");
        postToMainThread(window, [this, window] {
            useTemporaryFolder(window);
            window->startUpForClients();
            automation = std::make_unique<AutomationServer>(window->parts(), AutomationServer::Start::Bus);
        });
        return true;
    }
    platform::setDisplayLostHandler(keepSetupWithoutDisplay);
    window->Show();
    // This runs after the window is painted.
    postToMainThread(window, [this, window, files = options.files, wasClean] {
        quor::deleteTemporaryFiles(scratchCapturePattern);
        useTemporaryFolder(window);
        // The window may be closed while startUp() runs. The weak reference is null then, and no
        // server is created with parts of a deleted window.
        const wxWeakRef<AppMainFrame> stays(window);
        window->startUp(files, wasClean);
        closeSplashScreen();
        if (stays)
            automation = std::make_unique<AutomationServer>(window->parts(), AutomationServer::Start::User);
    });
    return true;
}

void App::startLog() {
    const String log = startApplicationLog();
    platform::attachToCrashReports(quor::toSystemPath(log));
}

// The theme is read ahead of the other settings and chosen before the theme's colours are
// registered.
void App::readSettings() {
    useTheme(readDarkThemeSetting() ? qwx::ThemeMode::Dark : qwx::ThemeMode::Light);
    qwx::registerThemeColours();
    quor::setAppSettings(&UserSettings::instance());
    UserSettings::instance().loadAll();
    quor::helpIdRegistry().readOptionalFile(quor::appendPath(quor::applicationFolder(), "help.xml"));
}

void App::OnAssertFailure(const wxChar* file, int line, const wxChar* function, const wxChar* condition,
                          const wxChar* message) {
    // The toolkit passes a null message for assertions that have only a condition.
    Log::writeError("The toolkit finds a mistake: ", wxString(message ? message : condition), " in ",
                    wxString(function), ", ", wxString(file), ":", line);
}

void App::closeSplashScreen() {
    // There is no splash screen in an automated start, so the pointer may be null.
    if (splash) splash->Close();
}

void App::showStatusText(const String& text) {
    // The text is dropped if the top window isn't a frame.
    if (auto* const window = dynamic_cast<wxFrame*>(GetTopWindow())) window->SetStatusText(text);
}

void App::showError(const String& message, wxWindow* parent) {
    showErrorMessageBox(message, parent);
}

// Stops the services in a fixed order. The automation server goes first, so that no client calls
// in while the others stop. The bus watcher goes before the ports manager it was created with.
int App::OnExit() {
    automation.reset();
    protectedBuses.reset();
    CanPortsManager::instance().shutdown();
    EthernetDiscoveryService::instance().stop();
    AutoSaveLockedSetupService::instance().cancelAll();
    try {
        UserSettings::instance().saveAll();
    } catch (const std::exception& error) {
        // A failure to save is only logged, so that the remaining steps still run.
        Log::writeError("The settings can't be saved: ", error.what());
    }
    shutdown.reset();
    Log::writeInfo("App::OnExit");
    const int status = qwx::App::OnExit();
    platform::LooseThread::endProcessBeside(status);
    return status;
}
