#pragma once

#include <functional>
#include <memory>

#include "app/shell/desktop_requests.h"
#include "app/shell/recent_files_menu.h"
#include "app/shell/setup_commands.h"
#include "app/shell/shell.h"
#include "app/shell/workspace.h"
#include "app/updates/app_updater.h"
#include "framework/base/signal.h"
#include "framework/base/string_list.h"
#include "framework/models/settings_properties.h"
#include "setup/model/setup_update_listener.h"
#include "setup/panels/held_key_steps.h"
#include "setup/panels/main_window.h"
#include "widgets/frames/frame.h"

class MainDockPanel;
class Setup;
class UserTaskDelegate;

namespace qwx {
class CacheContext;
}

/// The program's main window: the open setup's document, the tool windows around it, and the commands
/// that app/plug_ins.cpp lists. It lives until the user has closed it.
class AppMainFrame final : public qwx::Frame, public MainWindow, private SetupUpdateListener {
  public:
    AppMainFrame();
    ~AppMainFrame() override;

    /// Brings back what the user left: the arrangement of windows and a setup. The first of the named files
    /// that exists takes the place of the last setup.
    void startUp(const quor::StringList& named, bool wasCleanShutdown);
    /// The same without a setup, for another program that opens one.
    void startUpForClients();

    /// Closes without a question, and keeps unsaved changes for the next start. Only when that fails is the
    /// user asked to save them.
    void end();

    /// All is saved, and nobody sees the window any more. What ends with it may wait for disks.
    const quor::Signal<> hasClosed;

    /// For those who drive the program from outside.
    Shell& parts() { return shell; }

    AppPanel* currentPage() const override;
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    void updateActions() override { actions.update(); }

    /// The tool bar goes with the status bar.
    bool ShowFullScreen(bool show, long style = wxFULLSCREEN_ALL) override;
    /// Without a text, the first field says "Ready".
    void SetStatusText(const wxString& text, int field = 0) override;

    /// The title follows soon afterwards, once for many requests.
    void requestTitleUpdate();

  private:
    /// Tells, even when the window is gone, whether somebody has ended the program while a message was shown.
    std::function<bool()> endWatch();
    void loadUserFiles();
    void layOut();
    void placeFirstTime();
    void followSetup();
    void onEndUpdate(bool hadEvents) override;
    void openRequestedFile();
    void onClose(wxCloseEvent& event);

    const std::unique_ptr<qwx::CacheContext> cache; // before the pages, which look for it
    HeldKeySteps heldKeySteps;
    SetupCommands commands{*this};
    MainFrameActions actions{*this};
    AppUpdater updater{*this};
    RecentFilesMenu recentFiles;
    FileOpeners openers;
    MainDockPanel* const area;
    ConfigureTab* const document;
    StatusBar* const statusBar;
    wxWindow* toolBar = nullptr;
    Workspace workspace;
    const std::unique_ptr<UserTaskDelegate> taskDelegate;
    const std::unique_ptr<Display::DriverController> devices;
    Shell shell{*this,      actions, openers,   commands, *document,
                *statusBar, *area,   workspace, updater,  *devices};
    quor::SettingsProperties remembered;
    std::shared_ptr<Setup> followedSetup;
    std::unique_ptr<DesktopRequests> requests;
    quor::String requestedFile; ///< by the desktop, until it can be opened
    bool isTitleUpdatePosted = false;
};
