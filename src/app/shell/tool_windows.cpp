#include "app/shell/tool_windows.h"

#include "app/settings/preferences_dialog.h"
#include "app/settings/user_settings.h"
#include "app/shell/properties_panel.h"
#include "app/shell/shell.h"
#include "app/shell/undo_history_panel.h"
#include "app/shortcuts/action_config_dialog.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "features/units/unit_preferences_dialog.h"
#include "framework/base/translate.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/single_panel.h"
#include "widgets/core/frame.h"
#include "widgets/graphics/find_icon.h"

namespace {

/// The window's own search passes over dialogs.
wxWindow* findDialog(const Shell& shell, const char* name) {
    return wxWindow::FindWindowByName(wxASCII_STR(name), &shell.window);
}

void showUndoHistory(MainDockPanel& area) {
    UndoHistoryPanel* const panel = singlePanel<UndoHistoryPanel>(&area);
    if (area.showWindow(panel)) return;
    area.add(new DockedWindow(panel, quor::translate("Undo History"), FindThemedPng("history")), DockRight);
}

void addUnitPreferences(Shell& shell) {
    static constexpr char name[] = "UnitPreferencesDialog";
    CurrentSetup& current = CurrentSetup::instance();
    const auto make = [&] { return new UnitPreferencesDialog(&shell.window, current.get()); };
    shell.actions.add(
        "unitPreferences", "units", [&shell, make] { showSingleDialog(shell, name, make); }, isSetupOpen);
    // They are those of the setup that has gone.
    current.changed.connect(&shell.window, [&shell] {
        if (wxWindow* const dialog = findDialog(shell, name)) dialog->Close();
    });
}

} // namespace

void showSingleDialog(Shell& shell, const char* name, const std::function<wxWindow*()>& make) {
    if (wxWindow* const open = findDialog(shell, name)) {
        open->Raise();
    } else {
        make()->Show();
    }
}

void addToolWindows(Shell& shell) {
    registerSinglePanel<UndoHistoryPanel>("UndoHistoryPanel");
    registerSinglePanel<PropertiesPanel>("PropertiesPanel");
    shell.actions.add("undoHistory", "history", [&shell] { showUndoHistory(shell.area); });
    shell.actions.add("preferences", nullptr, [&shell] {
        showSingleDialog(shell, "PreferencesDialog",
                         [&] { return new PreferencesDialog(&shell.window, UserSettings::instance()); });
    });
    shell.actions.add("keyboardShortcuts", "keyboard", [&shell] {
        showSingleDialog(shell, "ShortcutsDialog",
                         [&] { return new ActionConfigDialog(&shell.window, shell.actions); });
    });
    addUnitPreferences(shell);
}
