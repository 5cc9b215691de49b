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

/// The program's main window: the open setup's pages, the tool windows around them, and the commands of
/// the features in app/plug_ins.cpp. The window deletes itself when it is closed.
class AppMainFrame final : public qwx::Frame, public MainWindow, private SetupUpdateListener {
  public:
    AppMainFrame();
    ~AppMainFrame() override;

    /// Restores the last window layout, and opens the first named file that exists. If this isn't a setup,
    /// the last setup is opened too.
    void startUp(const quor::StringList& named, bool wasCleanShutdown);
    /// Restores the window layout for a client, which opens a setup itself.
    void startUpForClients();

    /// Closes the window without a question, and keeps unsaved changes for the next start. If they can't be
    /// kept, asks the user to save them.
    void end();

    /// Emitted when all is saved and the window is hidden.
    const quor::Signal<> hasClosed;

    /// The parts of the window, for automation clients.
    Shell& parts() { return shell; }

    AppPanel* currentPage() const override;
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    void updateActions() override { actions.update(); }

    /// Also hides the tool bar in full-screen mode.
    bool ShowFullScreen(bool show, long style = wxFULLSCREEN_ALL) override;
    /// An empty text in the first field becomes "Ready".
    void SetStatusText(const wxString& text, int field = 0) override;

    /// Updates the title soon, once for many requests.
    void requestTitleUpdate();

  private:
    /// Returns a function that tells whether the program is ending. Call that function after each step that
    /// may have shown a message, as the window may be deleted.
    std::function<bool()> endWatch();
    void loadUserFiles();
    void layOut();
    void placeFirstTime();
    void followSetup();
    void onEndUpdate(bool hadEvents) override;
    void openRequestedFile();
    void onClose(wxCloseEvent& event);

    const std::unique_ptr<qwx::CacheContext> cache; // declared before the pages, which use it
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
    quor::String requestedFile; ///< the file that the desktop has asked for, until it can be opened
    bool isTitleUpdatePosted = false;
};
