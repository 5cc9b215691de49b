#include "app/shell/tool_windows.h"

#include <wx/app.h>

#include "app/settings/preferences_dialog.h"
#include "app/settings/user_settings.h"
#include "app/shell/properties_panel.h"
#include "app/shell/shell.h"
#include "app/shell/undo_history_panel.h"
#include "app/shortcuts/action_config_dialog.h"
#include "checks/setup_check_frame.h"
#include "devices/dialogs/device_task_dialog.h"
#include "devices/dialogs/download_setup_dialog.h"
#include "devices/dialogs/program_clock_dialog.h"
#include "devices/dialogs/track_db_dialog.h"
#include "devices/dialogs/upload_firmware_dialog.h"
#include "devices/dialogs/upload_setup_dialog.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "features/units/unit_preferences_dialog.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "graphics/fonts/unique_fonts_dialog.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/setup_keys.h"
#include "setup/panels/single_panel.h"
#include "widgets/frames/frame.h"
#include "widgets/graphics/find_icon.h"

namespace {

/// A dialog that isn't modal. Its command makes it, or raises the open one.
struct ToolDialog {
    const char* command;
    const char* icon;
    wxWindow* (*make)(Shell& shell);
    /// Null if the dialog needs no setup.
    bool (*isEnabled)() = nullptr;
    /// True if the dialog works only with the setup for which it was made.
    bool closesWithSetup = false;
    /// True if the shortcuts of Undo, Redo and Save also work in the dialog.
    bool editsSetup = false;
};

template <class Dialog, auto... arguments>
wxWindow* makeDeviceDialog(Shell& shell) {
    return new Dialog(&shell.window, shell.devices, arguments...);
}

bool isSetupForDisplays() {
    return isSetupOpen() && CurrentSetup::instance().get()->getSetupKind() != Setup::Kind::ScreenPackage;
}

constexpr ToolDialog toolDialogs[] = {
    // The setup
    {"unitPreferences", "units",
     [](Shell& shell) -> wxWindow* {
         return new UnitPreferencesDialog(&shell.window, CurrentSetup::instance().get());
     },
     isSetupOpen, true, true},
    {"uniqueFonts", "format-italic",
     [](Shell& shell) -> wxWindow* { return new UniqueFontsDialog(&shell.window); }, isSetupOpen, false,
     true},

    // Displays and adapters
    {"uploadToDisplay", "upload", makeDeviceDialog<UploadSetupDialog>, isSetupForDisplays},
    {"downloadFromDisplay", "download", makeDeviceDialog<DownloadSetupDialog>},
    {"programClock", "program-clock", makeDeviceDialog<ProgramClockDialog>},
    {"uploadFirmware", "firmware-upload",
     makeDeviceDialog<UploadFirmwareDialog, Display::FirmwareType::Display>},
    {"trackDB", "track", makeDeviceDialog<TrackDbDialog>},

    // The program
    {"preferences", nullptr,
     [](Shell& shell) -> wxWindow* {
         return new PreferencesDialog(&shell.window, UserSettings::instance());
     }},
    {"keyboardShortcuts", "keyboard",
     [](Shell& shell) -> wxWindow* { return new ActionConfigDialog(&shell.window, shell.actions); }},
};

/// A panel that docks, and is kept when it is closed.
struct ToolPanel {
    const char* command;
    const char* icon;
    const char* title;
    const char* className; ///< the name in stored layouts
    void (*registerClass)(const quor::String& className);
    AppPanel* (*get)(wxWindow* parent);
    DockPosition position;
    /// True if it hides at the edge of the pages. Otherwise it docks at an edge of the whole window.
    bool hidesBesideDocument;
};

template <class Panel>
constexpr ToolPanel toolPanel(const char* command, const char* icon, const char* title, const char* className,
                              DockPosition position, bool hidesBesideDocument = false) {
    const auto get = [](wxWindow* parent) -> AppPanel* { return singlePanel<Panel>(parent); };
    return {command, icon, title, className, registerSinglePanel<Panel>, get, position, hidesBesideDocument};
}

constexpr ToolPanel toolPanels[] = {
    toolPanel<UndoHistoryPanel>("undoHistory", "history", "Undo History", "UndoHistoryPanel", DockLeft),
    toolPanel<SetupCheckFrame>("setupCheck", "box-checked", "Setup Check", "SetupCheckFrame", DockBottom,
                               true),
};

void addToolDialog(Shell& shell, const ToolDialog& row) {
    const auto open = std::make_shared<wxWeakRef<wxWindow>>();
    const auto show = [&shell, &row, open] {
        quor::logging::Log::writeInfo("Tool window: ", row.command);
        // A finished dialog still shows the last task's report, so it is closed.
        if (const auto* const last = dynamic_cast<DeviceTaskDialog*>(open->get());
            last && last->isFinished()) {
            (*open)->Close();
            open->Release();
        }
        if (!*open || wxTheApp->IsScheduledForDestruction(*open)) {
            *open = row.make(shell);
            if (row.editsSetup) offerSetupKeys(**open);
        }
        (*open)->Show();
        (*open)->Raise();
    };
    shell.actions.add(row.command, row.icon, show, row.isEnabled);
    if (!row.closesWithSetup) return;
    CurrentSetup::instance().changed.connect(&shell.window, [open] {
        if (*open) (*open)->Close();
    });
}

/// Shows the panel where the user has left it.
void showToolPanel(MainDockPanel& area, const ToolPanel& row) {
    quor::logging::Log::writeInfo("Tool window: ", row.command);
    AppPanel* const panel = row.get(&area);
    DockedWindow* const last = area.dockedWindowFor(panel);
    const bool hidesAgain = last && last->state() == DockStateHidden &&
                            last->windows().findWindow(panel)->attributes & DockedWindowClosedAtEdge;
    if (area.showWindow(panel)) {
        if (!hidesAgain) return last->setFocus();
        last->setAutoHide(true);
        area.showWindow(panel);
        return;
    }
    wxSize size = panel->GetBestSize();
    if (row.hidesBesideDocument) size.y = area.FromDIP(220); // otherwise it would cover most of the page
    const quor::RefCountedGuardedPtr<DockedWindow> docked(new DockedWindow(
        new DockedWindowInfo(panel, quor::translate(row.title), FindThemedPng(row.icon), 0, size)));
    area.add(docked, row.position, row.hidesBesideDocument ? area.documentComponent() : nullptr);
    if (!row.hidesBesideDocument) return;
    docked->setAutoHide(true);
    area.showWindow(panel);
}

} // namespace

void addToolWindows(Shell& shell) {
    for (const ToolDialog& row : toolDialogs) addToolDialog(shell, row);
    for (const ToolPanel& row : toolPanels) {
        row.registerClass(row.className);
        shell.actions.add(row.command, row.icon, [&shell, &row] { showToolPanel(shell.area, row); });
    }
    registerSinglePanel<PropertiesPanel>("PropertiesPanel");
}
