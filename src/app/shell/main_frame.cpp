/*
 * Runs the main window from its construction to its close. The constructor registers the commands
 * before it builds the tool bar and menu from them, then follows the current setup and restores
 * the remembered geometry; startUp() later loads the saved layout and opens files. Paths from
 * drops and desktop requests go through openFile() to the openers. Changes of the setup, its undo
 * position or its file come back as requests for a new title, which are gathered into one posted
 * update. onClose() saves the layout and geometry and lets go of the setup before the window is
 * destroyed.
 */
#include "app/shell/main_frame.h"

#include <wx/bmpbndl.h>
#include <wx/display.h>
#include <wx/iconbndl.h>

#include "app/settings/preferences_dialog.h"
#include "app/settings/theme_setting.h"
#include "app/settings/user_settings.h"
#include "app/shell/app_drop_target.h"
#include "app/shell/main_menu.h"
#include "app/shell/main_tool_bar.h"
#include "app/shell/panel_commands.h"
#include "app/shell/properties_panel.h"
#include "app/shell/start_up_setup.h"
#include "app/shell/undo_history_panel.h"
#include "app/shell/window_title.h"
#include "app/shortcuts/action_config_dialog.h"
#include "app/updates/update_commands.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "exchange/setup_saver.h"
#include "features/units/unit_preferences_dialog.h"
#include "framework/base/product.h"
#include "framework/base/resources.h"
#include "framework/base/translate.h"
#include "framework/services/file_handling.h"
#include "framework/services/files.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/single_panel.h"
#include "widgets/core/app.h"
#include "widgets/core/geometry_setting.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/notification.h"
#include "widgets/dialogs/run_guarded.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/theme.h"

using quor::String;
using quor::translate;

namespace {

constexpr char unitPreferencesName[] = "UnitPreferencesDialog";

/// The window's own search passes over dialogs.
wxWindow* findDialog(const wxWindow& owner, const char* name) {
    // The static search goes down from `owner` and includes its child dialogs, so a dialog is
    // found here only if it has this window above it and carries exactly this name.
    return wxWindow::FindWindowByName(wxASCII_STR(name), &owner);
}

/// False when no such dialog is open.
bool raiseDialog(const wxWindow& owner, const char* name) {
    wxWindow* const open = findDialog(owner, name);
    if (open) open->Raise();
    return open;
}

/// The middle of the window.
class DocumentPage final : public AppPanel {
  public:
    // Registers the class under the name of its window. The first function ignores the parent it
    // is given and hands out the page that exists already, instead of making another one.
    explicit DocumentPage(wxWindow* parent) : AppPanel(parent, "ConfigureTab") {
        panelClassRegistry().add<DocumentPage>(
            "ConfigureTab", {[](wxWindow*) -> wxWindow* { return MainWindow::instance()->currentPage(); },
                             [](quor::Archive& archive, wxWindow& page) {
                                 static_cast<DocumentPage&>(page).serializeProperties(archive);
                             }});
    }
};

wxIconBundle programIcons() {
    const auto drawing = quor::loadResource("icons/IDI_MAIN.svg").value();
    const auto* bytes = reinterpret_cast<const wxByte*>(drawing.data());
    wxIconBundle icons;
    // The drawing is rendered anew for each size, which stays sharper than scaling one bitmap.
    for (const int size : {16, 32, 48, 64}) {
        const wxSize pixels(size, size);
        icons.AddIcon(wxBitmapBundle::FromSVG(bytes, drawing.size(), pixels).GetIcon(pixels));
    }
    return icons;
}

/// Opened or saved while the user works, and not by another program.
void rememberFile(const String& path) {
    if (has(quor::activeFileHandlingFlags(), quor::FileHandlingFlags::UpdateRecentFiles))
        UserSettings::instance().recentFiles.add(path);
}

bool isSetupOpen() {
    return bool(CurrentSetup::instance().get());
}

/// Locked setups can't be saved: there is nothing to change in them.
bool isSetupEditable() {
    // The order matters: the kind is read through the pointer, which is null while no setup is
    // open.
    return isSetupOpen() && CurrentSetup::instance().get()->getSetupKind() != Setup::Kind::Locked;
}

} // namespace

// Members are initialised in the order of their declaration, whatever the order here. `area` must
// therefore be declared before `document`, which is its child, and both before `workspace`, which
// takes references to them. The function given to `recentFiles` uses `commands` only when it is
// called.
AppMainFrame::AppMainFrame()
    : Frame(nullptr, quor::product::title, wxSize(500, 430), wxDEFAULT_FRAME_STYLE | wxWANTS_CHARS,
            quor::product::identifier),
      recentFiles(UserSettings::instance().recentFiles, [this](const String& path) { commands.open(path); }),
      area(new MainDockPanel(this)),
      document(new DocumentPage(area)),
      workspace(*area, *document) {
    SetIcons(programIcons());
    qwx::NotificationController::instance().setMainWindow(this);
    registerSinglePanel<UndoHistoryPanel>("UndoHistoryPanel");
    registerSinglePanel<PropertiesPanel>("PropertiesPanel");
    openers.add({isSetupFile, [this](const String& path) { commands.open(path); }});
    SetDropTarget(new AppDropTarget([this](const String& path) { openFile(path); }));

    // The commands must exist before the user's scheme is applied to them, and before layOut(),
    // because the tool bar and the menus are built once and leave out what they don't find.
    addCommands();
    applyUserActionScheme(actions);
    layOut();
    followSetup();
    placeFirstTime();
    remembered.append(std::make_shared<qwx::GeometrySetting>("geometry/main", this));
    // Comes after placeFirstTime(), so that a remembered geometry replaces the default one.
    remembered.loadFromApp();

    Bind(wxEVT_CLOSE_WINDOW, &AppMainFrame::onClose, this);
    // Refreshes the state of the actions whenever the event queue runs empty, so conditions such
    // as isSetupEditable() needn't announce their changes. Skip() lets other idle handlers run
    // too.
    Bind(wxEVT_IDLE, [this](wxIdleEvent& event) {
        event.Skip();
        updateActions();
    });
    // The desktop keeps this key for itself, so that no menu can have it as a shortcut.
    Bind(wxEVT_CHAR_HOOK, [this](wxKeyEvent& event) {
        const bool isOurs = event.GetKeyCode() == WXK_TAB && event.GetModifiers() == wxMOD_CONTROL;
        // Skipped events go on to the focused control. That includes Ctrl+Tab itself if the action
        // reports that it did nothing.
        if (!isOurs || !actions.find("screenSelect")->trigger()) event.Skip();
    });
    // The file is opened from the main thread's event loop and not inside the callback. The inner
    // function copies `path`, since the reference may be gone by the time it runs.
    requests = std::make_unique<DesktopRequests>(
        [this](const String& path) { qwx::App::postToMainThread(this, [this, path] { openFile(path); }); });
}

AppMainFrame::~AppMainFrame() {
    // The setup is shared and may outlive the window, so it must not keep a pointer to this
    // listener.
    if (followedSetup) followedSetup->removeUpdateListener(this);
}

void AppMainFrame::addCommands() {
    addFileCommands();
    addWindowCommands();
    addPanelCommands(actions);
    addUpdateCommands(actions, updater);
    quor::CommandHistory& history = CurrentSetup::instance().history();
    const auto add = [&](const char* key, void (quor::CommandHistory::*step)(),
                         bool (quor::CommandHistory::*isPossible)() const) {
        // The key serves as the name of the icon too. Capturing `history` by reference is fine
        // after this method returns, because it refers to the history of the CurrentSetup instance
        // and not to a local object.
        actions.add({key, key,
                     [&history, step] {
                         (history.*step)();
                         return true;
                     },
                     [&history, isPossible] { return (history.*isPossible)(); }});
    };
    add("undo", &quor::CommandHistory::undo, &quor::CommandHistory::canUndo);
    add("redo", &quor::CommandHistory::redo, &quor::CommandHistory::canRedo);
}

void AppMainFrame::addFileCommands() {
    const auto add = [this](const char* key, const char* icon, bool (SetupCommands::*run)(),
                            std::function<bool()> isEnabled) {
        // The action reports true whatever the command returns, so the result of `run` is dropped
        // here.
        actions.add({key, icon,
                     [this, run] {
                         (commands.*run)();
                         return true;
                     },
                     std::move(isEnabled)});
    };
    add("fileNew", "new", &SetupCommands::createNew, {});
    add("fileOpen", "folder-open", &SetupCommands::open, {});
    add("fileSave", "save", &SetupCommands::save, isSetupEditable);
    add("fileSaveAs", "saveas", &SetupCommands::saveAs, isSetupEditable);
    // A new version is derived from the present file, so a setup without a path can't have one
    // yet.
    add("fileSaveNewVersion", nullptr, &SetupCommands::saveNewVersion,
        [] { return isSetupEditable() && !CurrentSetup::instance().get()->getFilePath().empty(); });
    add("closeSetup", nullptr, &SetupCommands::close, isSetupOpen);
}

void AppMainFrame::addWindowCommands() {
    const auto add = [this](const char* key, const char* icon, auto run) {
        actions.add({key, icon, [run] {
                         run();
                         return true;
                     }});
    };
    // Goes through onClose(), where the user can still refuse, rather than destroying the window
    // directly.
    add("exit", "cross", [this] { Close(); });
    add("undoHistory", "history", [this] { showUndoHistory(); });
    add("preferences", nullptr, [this] { openPreferences(); });
    add("keyboardShortcuts", "keyboard", [this] { openShortcuts(); });
    add("darkTheme", "theme", [this] { changeTheme(); });
    add("resetWorkspaceLayout", nullptr, [this] {
        const String question = translate("Are you sure you wish to reset the workspace?");
        if (AppMessageBox(question, wxYES_NO | wxICON_QUESTION, this) == wxID_YES) workspace.reset();
    });
    // The empty braces hold the place of the condition that other commands pass. The function
    // after them reports the present setting, which the command itself flips.
    actions.add({"openLastSetupAtStartup",
                 nullptr,
                 [] {
                     setOpensLastSetupAtStartup(!opensLastSetupAtStartup());
                     return true;
                 },
                 {},
                 opensLastSetupAtStartup});
    actions.add({"unitPreferences", "units",
                 [this] {
                     openUnitPreferences();
                     return true;
                 },
                 isSetupOpen});
}

void AppMainFrame::layOut() {
    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(createMainToolBar(this, actions), 0, wxEXPAND);
    // The proportion of 1 gives the dock area the height that the tool bar leaves.
    sizer->Add(area, 1, wxEXPAND);
    SetSizer(sizer);
    SetMenuBar(createMainMenu(actions, recentFiles));
    CreateStatusBar();
    SetStatusText(translate("Ready"));
    SetMinSize(wxSize(200, 200));
    workspace.reset();
}

/// Before the user has chosen a place: most of the display, in pleasing proportions.
void AppMainFrame::placeFirstTime() {
    constexpr int leastWidth = 1024;
    constexpr double widthToHeight = 1.414;
    const wxRect display = wxDisplay(0U).GetClientArea();
    wxRect place(display);
    // Takes a tenth of the height off every side. A client area of 1920x1040 loses 104 per side,
    // which leaves a height of 832 and, times 1.414, a width of 1176.
    place.Deflate(int(0.1 * display.height));
    place.width = int(widthToHeight * place.height);
    place = place.CentreIn(display);
    // A small or upright display is filled instead. With 1366x728 the height becomes 584 and the
    // width 825, which is below 1024; with 1080x1880 they become 1504 and 2126, which is wider
    // than the display.
    SetSize(place.width < leastWidth || place.width > display.width ? display : place);
}

void AppMainFrame::followSetup() {
    CurrentSetup& current = CurrentSetup::instance();
    current.changed.connect(this, [this](const std::shared_ptr<Setup>& setup) {
        // The old setup is released before the new one is taken, so that the window listens to one
        // setup at a time. A null setup means that none is open, and then there is nothing to
        // listen to.
        if (followedSetup) followedSetup->removeUpdateListener(this);
        followedSetup = setup;
        if (followedSetup) followedSetup->addUpdateListener(this);
        // They are those of the setup that has gone.
        if (wxWindow* const units = findDialog(*this, unitPreferencesName)) units->Close();
        requestTitleUpdate();
    });
    current.history().positionChanged.connect(this, &AppMainFrame::requestTitleUpdate);
    SetupSaver::instance().saved.connect(this, [this](const Setup& setup) {
        rememberFile(setup.getFilePath());
        requestTitleUpdate();
    });
}

void AppMainFrame::onEndUpdate(bool hadEvents) {
    if (hadEvents) requestTitleUpdate();
}

void AppMainFrame::requestTitleUpdate() {
    // Many changes in a row need one new title: while an update is waiting, further requests
    // return here.
    if (std::exchange(isTitleUpdatePosted, true)) return;
    qwx::App::postToMainThread(this, [this] {
        // Cleared before the title is made, so that a change from now on posts another update. The
        // title is taken from the setup that is open at this moment, not from the one at the time
        // of the request.
        isTitleUpdatePosted = false;
        SetTitle(windowTitle(CurrentSetup::instance().get().get()));
    });
}

bool AppMainFrame::showNode(const quor::RCPtr<SetupNode>& node) {
    return node && node->isValid() && document->showNode(node);
}

void AppMainFrame::showUndoHistory() {
    UndoHistoryPanel* const panel = singlePanel<UndoHistoryPanel>(area);
    // Otherwise the panel isn't docked yet and gets a new docked window on the right.
    if (area->showWindow(panel)) return;
    area->add(new DockedWindow(panel, translate("Undo History"), FindThemedPng("history")), DockRight);
}

void AppMainFrame::openPreferences() {
    if (!raiseDialog(*this, "PreferencesDialog"))
        (new PreferencesDialog(this, UserSettings::instance()))->Show();
}

void AppMainFrame::openShortcuts() {
    if (!raiseDialog(*this, "ShortcutsDialog")) (new ActionConfigDialog(this, actions))->Show();
}

void AppMainFrame::openUnitPreferences() {
    if (!raiseDialog(*this, unitPreferencesName))
        (new UnitPreferencesDialog(this, CurrentSetup::instance().get()))->Show();
}

void AppMainFrame::changeTheme() {
    const String question = translate("Changing the theme will require restarting %0\n\nContinue?")
                                .arg(String(quor::product::title));
    if (AppMessageBox(question, wxYES_NO | wxICON_QUESTION, this) != wxID_YES) return;
    // Must be written before the restart, since the new run has to find it.
    writeDarkThemeSetting(!qwx::isDarkTheme());
    qwx::App::restart();
}

void AppMainFrame::openFile(const String& path) {
    // An empty path merely brings the window to the front.
    Raise();
    if (!path.empty()) openers.open(path);
}

void AppMainFrame::startUp(const String& file, bool wasCleanShutdown) {
    RecentFiles& files = UserSettings::instance().recentFiles;
    files.load();
    workspace.load();
    // A file from the command line is opened before StartUpSetup runs, which is called in either
    // case.
    if (!file.empty()) openers.open(file);
    StartUpSetup(*this, commands, files).open(wasCleanShutdown);
    const String feed = updateFeedUrl();
    if (!feed.empty()) runGuarded(this, [&] { updater.checkForUpdatesAuto(feed); });
}

void AppMainFrame::onClose(wxCloseEvent& event) {
    // A close that can't be vetoed goes ahead without asking, because a refusal would have no
    // effect.
    if (event.CanVeto() && !commands.mayCloseSetup()) {
        event.Veto();
        return;
    }
    // The layout, the geometry and the display are read from the living window, so they are saved
    // before anything is taken down.
    workspace.save();
    remembered.saveToApp();
    quor::appSettings().setValue("display_index", wxDisplay::GetFromWindow(this));
    // Stops desktop requests first, so that none opens a file while the setup is being closed.
    requests.reset();
    CurrentSetup::instance().set(nullptr);
    // Handling the close event replaces the default handler, so the window has to be destroyed
    // here. wxWidgets deletes a frame later, once its pending events are done.
    Destroy();
}
