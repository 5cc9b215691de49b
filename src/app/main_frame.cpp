/*
 * Builds the main window and takes it from start to close. The constructor joins tool bar, menus,
 * dock area and the Configure tab, and restores what was remembered; `startUp` or
 * `startUpForClients` then loads the user's files. Dialogs on the way run event loops in which the
 * window may be closed, so the steps after them ask `endWatch` whether to go on. Files that the
 * desktop requests wait for an idle moment, and title updates are gathered into one. `onClose`
 * saves layout and settings before it lets go of the setup.
 */
#include "app/main_frame.h"

#include <wx/app.h>
#include <wx/bmpbndl.h>
#include <wx/display.h>
#include <wx/iconbndl.h>
#include <wx/weakref.h>

#include "app/plug_ins.h"
#include "app/settings/user_settings.h"
#include "app/shell/app_drop_target.h"
#include "app/shell/configure_tab.h"
#include "app/shell/display_status.h"
#include "app/shell/main_menu.h"
#include "app/shell/main_tool_bar.h"
#include "app/shell/start_up_setup.h"
#include "app/shell/status_bar.h"
#include "app/shell/unsaved_setup.h"
#include "app/shell/window_title.h"
#include "app/shortcuts/action_schemes.h"
#include "can/ports/can_ports_manager.h"
#include "can/ports/left_captures.h"
#include "devices/default_user_task_delegate.h"
#include "devices/tasks/driver_controller.h"
#include "docking/class_registry.h"
#include "docking/main_dock_panel.h"
#include "exchange/setup_saver.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/resources.h"
#include "framework/base/translate.h"
#include "framework/services/file_handling.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "framework/services/temporary_files.h"
#include "platform/loop_watch.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/look_with_progress.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/notification.h"
#include "widgets/frames/geometry_setting.h"
#include "widgets/graphics/cache_context.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;
using quor::logging::Log;

namespace {

/// Registers this tab, so that stored layouts use it instead of making another.
void registerDocument(ConfigureTab* document) {
    // The factory ignores the parent it gets and returns the one existing tab. This is also why
    // the cast in the second function holds.
    panelClassRegistry().add<ConfigureTab>("ConfigureTab",
                                           {[document](wxWindow*) -> wxWindow* { return document; },
                                            [](quor::Archive& archive, wxWindow& tab) {
                                                static_cast<ConfigureTab&>(tab).serializeProperties(archive);
                                            }});
}

wxIconBundle programIcons() {
    const auto drawing = quor::loadResource("icons/IDI_MAIN.svg").value();
    const auto* bytes = reinterpret_cast<const wxByte*>(drawing.data());
    wxIconBundle icons;
    // Each size is drawn from the vector picture itself, which stays sharper than scaling one
    // bitmap.
    for (const int size : {16, 32, 48, 64}) {
        const wxSize pixels(size, size);
        icons.AddIcon(wxBitmapBundle::FromSVG(bytes, drawing.size(), pixels).GetIcon(pixels));
    }
    return icons;
}

/// Opens the cache for pictures of screens, if necessary in a temporary folder. Returns null if that fails.
std::unique_ptr<qwx::CacheContext> openScreenCache() {
    // The empty entry stands for a temporary folder. It is reached only if opening the cache in
    // the first folder has thrown.
    for (const String& folder : {quor::getAppDataFolder(quor::ProgramFolder::Cache, false), String()}) {
        try {
            // Clearing the cache deletes its folder, so nothing else may be in there.
            return std::make_unique<qwx::CacheContext>(folder.empty() ? quor::temporaryFileName("screens")
                                                                      : quor::appendPath(folder, "Screens"));
        } catch (const std::exception& error) {
            quor::logging::Log::writeError("No cache for the screen library: ", error.what());
        }
    }
    return nullptr;
}

void rememberFile(const String& path) {
    // Whoever sets the flags for a file operation can thereby keep its file out of the recent
    // list.
    if (has(quor::activeFileHandlingFlags(), quor::FileHandlingFlags::UpdateRecentFiles))
        UserSettings::instance().recentFiles.add(path);
}

} // namespace

// The dock area, the tab and the status bar are made with plain `new` because the toolkit's parent
// windows delete their children. The tab needs the area as its parent, and the workspace refers to
// both.
AppMainFrame::AppMainFrame()
    : Frame(nullptr, quor::product::title, wxSize(500, 430), wxDEFAULT_FRAME_STYLE | wxWANTS_CHARS,
            quor::product::identifier),
      cache(openScreenCache()),
      recentFiles(UserSettings::instance().recentFiles,
                  [this](const String& path) {
                      Log::writeInfo("AppMainFrame::onRecentFile");
                      commands.open(path);
                  }),
      area(new MainDockPanel(this)),
      document(new ConfigureTab(area)),
      statusBar(new StatusBar(this)),
      workspace(*area, *document),
      taskDelegate(std::make_unique<DefaultUserTaskDelegate>()),
      devices(std::make_unique<Display::DriverController>(this, *taskDelegate)) {
    Log::writeInfo("AppMainFrame::AppMainFrame()");
    registerDocument(document);
    SetIcons(programIcons());
    qwx::NotificationController::instance().setMainWindow(this);
    SetDropTarget(new AppDropTarget([this](const String& path) {
        Raise();
        openers.open(path);
    }));

    canDisplayLogChanged.connect(document, [this](bool canLog) { document->setWarning("logger", !canLog); });

    plugIntoShell(shell);
    // The user's scheme is applied before `layOut` makes the tool bar and the menus from the
    // actions.
    applyUserActionScheme(actions);
    layOut();
    followSetup();
    // Gives the window a default place first, which the stored geometry may then replace. The
    // geometry setting must be in `remembered` before `loadFromApp`, or it wouldn't be restored.
    placeFirstTime();
    remembered.append(std::make_shared<qwx::GeometrySetting>("geometry/main", this));
    Log::writeInfo("AppMainFrame::loadSettings");
    remembered.loadFromApp();

    Bind(wxEVT_CLOSE_WINDOW, &AppMainFrame::onClose, this);
    Bind(wxEVT_IDLE, [this](wxIdleEvent& event) {
        // Without `Skip`, the toolkit's own idle handling wouldn't run.
        event.Skip();
        updateActions();
        openRequestedFile();
    });
    Log::writeInfo("AppMainFrame ctor finished");
}

AppMainFrame::~AppMainFrame() {
    Log::writeInfo("AppMainFrame::~AppMainFrame");
    // The setup may live longer than this window, and would otherwise notify a listener that is
    // gone.
    if (followedSetup) followedSetup->removeUpdateListener(this);
}

void AppMainFrame::layOut() {
    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    toolBar = createMainToolBar(this, actions);
    sizer->Add(toolBar, 0, wxEXPAND);
    sizer->Add(area, 1, wxEXPAND);
    SetSizer(sizer);
    SetMenuBar(createMainMenu(*this, actions, recentFiles));
    SetStatusBar(statusBar);
    // The empty text makes the override show "Ready". The status bar has to be set before.
    SetStatusText({});
    SetMinSize(wxSize(200, 200));
    workspace.reset();
}

void AppMainFrame::placeFirstTime() {
    constexpr int leastWidth = 1024;
    constexpr double widthToHeight = 1.414;
    const wxRect display = wxDisplay(0U).GetClientArea();
    wxRect place(display);
    // Takes a tenth of the height off each side, then derives the width. A display of 1920 by 1040
    // gives a height of 832 and a width of 1176, centred. One of 1280 by 700 gives only 791 by
    // 560, less than the least width, so the window fills the display.
    place.Deflate(int(0.1 * display.height));
    place.width = int(widthToHeight * place.height);
    place = place.CentreIn(display);
    SetSize(place.width < leastWidth || place.width > display.width ? display : place);
    // Without this call, the window at first has no room for the menus, and loses its position.
    SetClientSize(GetClientSize());
}

void AppMainFrame::followSetup() {
    CurrentSetup& current = CurrentSetup::instance();
    current.changed.connect(this, [this](const std::shared_ptr<Setup>& setup) {
        // The listener moves from the old setup to the new one. Either may be null, as when the
        // window closes.
        if (followedSetup) followedSetup->removeUpdateListener(this);
        followedSetup = setup;
        if (followedSetup) followedSetup->addUpdateListener(this);
        requestTitleUpdate();
    });
    SetupSaver::instance().saved.connect(this, [this](const Setup& setup) {
        rememberFile(setup.getFilePath());
        requestTitleUpdate();
    });
    SetupSaver::instance().fileDeleted.connect(this, &AppMainFrame::requestTitleUpdate);
}

void AppMainFrame::onEndUpdate(bool hadEvents) {
    if (hadEvents) requestTitleUpdate();
}

void AppMainFrame::requestTitleUpdate() {
    // Several requests before the posted call runs lead to one new title. The flag is cleared
    // before the title is set, so a later request posts again.
    if (std::exchange(isTitleUpdatePosted, true)) return;
    qwx::App::postToMainThread(this, [this] {
        isTitleUpdatePosted = false;
        SetTitle(windowTitle(CurrentSetup::instance().get().get()));
    });
}

AppPanel* AppMainFrame::currentPage() const {
    return document->currentPage();
}

bool AppMainFrame::showNode(const quor::RCPtr<SetupNode>& node) {
    return node && node->isValid() && document->showNode(node);
}

void AppMainFrame::SetStatusText(const wxString& text, int field) {
    const bool isAtRest = field == 0 && text.empty();
    Frame::SetStatusText(isAtRest ? String(translate("Ready")) : String(text), field);
}

bool AppMainFrame::ShowFullScreen(bool show, long style) {
    if (!Frame::ShowFullScreen(show, style)) return false;
    // This tool bar lies in the window's sizer, so it is shown or hidden here, and the layout then
    // gives its space to the dock area or takes it back.
    toolBar->Show(!show || !(style & wxFULLSCREEN_NOTOOLBAR));
    Layout();
    return true;
}

std::function<bool()> AppMainFrame::endWatch() {
    // Holds a weak reference instead of `this`, so the check can be called after the window has
    // been deleted. The list of pending deletions covers the time between `Destroy` and the actual
    // deletion.
    return [window = wxWeakRef<AppMainFrame>(this)] {
        return !window || wxPendingDelete.Member(window) || qwx::areModalDialogsEnding();
    };
}

/// Opens the file that the desktop has asked for. Waits while a dialog, a menu or a drag may use the open
/// setup.
void AppMainFrame::openRequestedFile() {
    if (requestedFile.empty() || !qwx::openModalDialogs().empty() || qwx::gtk::openMenuArea() ||
        wxWindow::GetCapture())
        return;
    // Emptying `requestedFile` at once keeps the next idle event from opening the file again.
    // Posting moves the opening, which may show dialogs, out of the idle handler.
    qwx::App::postToMainThread(this, [this, path = std::exchange(requestedFile, {})] {
        Raise();
        openers.open(path);
    });
}

void AppMainFrame::loadUserFiles() {
    const auto isEnding = endWatch();
    Log::writeInfo("AppMainFrame::startup");
    if (const String& problem = UserSettings::instance().loadProblem(); !problem.empty())
        AppDetailedMessageBox(translate("Could not load settings file."), problem,
                              {{.id = wxID_OK, .flags = qwx::DialogButton::Default}});
    UserSettings::instance().recentFiles.load();
    // The message above may have stayed open while the window was closed, so members may be used
    // only after this check.
    if (!isEnding()) workspace.load();
}

void AppMainFrame::startUpForClients() {
    // Covers the whole loading, since nobody could answer a message in a program that a client has
    // started.
    const quor::MessageSuppression nobodySeesThem;
    loadUserFiles();
}

void AppMainFrame::startUp(const quor::StringList& named, bool wasCleanShutdown) {
    // A program that a client has started doesn't serve the desktop's requests.
    requests = std::make_unique<DesktopRequests>([this](const String& path) {
        qwx::App::postToMainThread(this, [this, path] {
            Raise();
            // A request without a path only raises the window.
            if (!path.empty()) requestedFile = path;
            // Idle events follow other events, so without this call `openRequestedFile` might not
            // run until the user does something.
            wxWakeUpIdle();
        });
    });
    const auto isEnding = endWatch();
    loadUserFiles();
    if (isEnding()) return;
    bool isGivenUp = false;
    // Takes the first name for which the look finds something. A look without an answer is noted
    // in `isGivenUp`, even if a later name is found. The check comes first in each round because
    // the window may be closed during a look.
    const auto file = std::ranges::find_if(named, [&](const String& path) {
        if (isEnding()) return false;
        const quor::QuickLook look = lookWithProgress(this, path);
        isGivenUp |= !look.isAnswered;
        return look.finds;
    });
    if (isEnding()) return;
    // A file that needs a setup must wait until `StartUpSetup` has run; other files are opened
    // before it.
    const bool waitsForSetup = file != named.end() && openers.needsSetup(*file);
    if (file != named.end() && !waitsForSetup) openers.open(*file);
    if (isEnding()) return;
    StartUpSetup(*this, commands, UserSettings::instance().recentFiles).open(wasCleanShutdown, isGivenUp);
    if (isEnding()) return;
    if (waitsForSetup) openers.openAtStart(*file);
    if (isEnding()) return;
    const String feed = updateFeedUrl();
    if (!feed.empty()) runGuarded(this, [&] { updater.checkForUpdatesAuto(feed); });
}

void AppMainFrame::end() {
    if (IsBeingDeleted()) return;
    // If the changes aren't kept, an ordinary close follows, which can still be vetoed in
    // `onClose`.
    if (IsShown() && !commands.keepChanges()) {
        Close();
        return;
    }
    if (IsShown()) leaveUnsavedCaptures(CanPortsManager::instance());
    const quor::MessageSuppression nobodyAnswers;
    // A forced close can't be vetoed, so `onClose` skips its questions. That is why changes and
    // captures are dealt with above.
    Close(true);
}

void AppMainFrame::onClose(wxCloseEvent& event) {
    Log::writeInfo("AppMainFrame::onClose");
    const auto agrees = [](const std::function<bool()>& check) { return check(); };
    // The checks run in order and stop at the first refusal, so the question about the setup comes
    // last, when nothing else stands against closing.
    if (event.CanVeto() && !(std::ranges::all_of(shell.closeChecks, agrees) && mayAbortDisplayTasks(shell) &&
                             commands.mayCloseSetup())) {
        event.Veto();
        return;
    }
    devices->cancelTasks();
    // The geometry of a full screen isn't kept, so the last normal one stays stored.
    if (!IsFullScreen()) remembered.saveToApp();
    quor::appSettings().setValue("display_index", wxDisplay::GetFromWindow(this));
    // Taken while the windows are still shown, as hiding them could change what the layout
    // describes. Only the text is needed for saving later.
    const std::string layout = workspace.layout();
    for (wxWindow* const child : GetChildren()) // saving may wait for the disk, which users needn't see
        if (child->IsTopLevel()) child->Hide();
    Hide();
    platform::leaveLoopTurn();
    workspace.save(layout);
    Log::writeInfo("AppMainFrame::saveSettings");
    // A failure is reported but doesn't stop the closing, as the window is already hidden.
    try {
        UserSettings::instance().saveAll();
    } catch (const quor::Exception& error) {
        AppDetailedMessageBox(translate("Could not save settings file."), error.message(),
                              {{.id = wxID_OK, .flags = qwx::DialogButton::Default}});
    }
    // Emitted while the current setup is still there, so receivers can use it.
    hasClosed.emit();
    requests.reset();
    // Runs the handler from `followSetup`, which stops listening to the old setup.
    CurrentSetup::instance().set(nullptr);
    // Deletes the window later rather than here, so code further up the call stack can still ask
    // `endWatch`.
    Destroy();
}
