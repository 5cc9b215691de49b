/*
 * Turns tables of member function pointers into actions of the main window. No action is bound to
 * a panel: `runInActivePanel` looks up the active one whenever a command runs or its enabled state
 * is queried. Pasting is added by itself, because it also has to find out whether the setup
 * changed. The actions have to be added before the last steps of `addPanelCommands`, which find
 * some of them by key.
 */
#include "app/shell/panel_commands.h"

#include <type_traits>

#include "app/shell/setup_commands.h"
#include "app/shell/shell.h"
#include "docking/dock_panel.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/panels/app_panel.h"
#include "setup/panels/current_setup.h"
#include "widgets/actions/action_handler.h"

namespace {

// `Result` is a parameter because functions with different return types can't share an array;
// those that return bool therefore have tables of their own. `isPossible` may be null, and then
// the command gets no condition.
template <class Panel, class Result = void>
struct PanelCommand {
    const char* key;
    const char* icon;
    Result (Panel::*run)();
    bool (Panel::*isPossible)();
};

constexpr PanelCommand<EditCommands> editCommands[] = {
    {"editCut", "cut", &EditCommands::cut, &EditCommands::canCut},
    {"editCopy", "copy", &EditCommands::copy, &EditCommands::canCopy},
    {"selectAll", "select-all", &EditCommands::selectAll, &EditCommands::canSelectAll},
    {"selectNone", "select-none", &EditCommands::selectNone, &EditCommands::canSelectNone},
};

constexpr PanelCommand<EditCommands, bool> deleteCommand[] = {
    {"editDelete", "delete", &EditCommands::deleteSelection, &EditCommands::canDelete},
};

constexpr PanelCommand<AppPanel> panelCommands[] = {
    {"group", "group", &AppPanel::group, &AppPanel::canGroup},
    {"ungroup", "ungroup", &AppPanel::ungroup, &AppPanel::canUngroup},
    {"raise", "z-raise", &AppPanel::raise, &AppPanel::canRaise},
    {"lower", "z-lower", &AppPanel::lower, &AppPanel::canLower},
    {"raiseToTop", "z-to-front", &AppPanel::raiseToTop, &AppPanel::canRaiseToTop},
    {"lowerToBottom", "z-to-back", &AppPanel::lowerToBottom, &AppPanel::canLowerToBottom},
    {"selectPrevious", nullptr, &AppPanel::selectPrevious, &AppPanel::canSelectPreviousNext},
    {"selectNext", nullptr, &AppPanel::selectNext, &AppPanel::canSelectPreviousNext},
    {"screenClear", "screen-clear", &AppPanel::screenClear, &AppPanel::canScreenClear},
    {"screenMove", "insert-row", &AppPanel::screenMove, &AppPanel::canScreenMove},
    {"screenDuplicate", "screen-duplicate", &AppPanel::screenDuplicate, &AppPanel::canScreenDuplicate},
    {"screenImport", nullptr, &AppPanel::screenImport, &AppPanel::canScreenImport},
    {"screenExport", nullptr, &AppPanel::screenExport, &AppPanel::canScreenExport},
    {"screenEnable", nullptr, &AppPanel::screenEnable, &AppPanel::canScreenEnable},
    {"screenSelect", nullptr, &AppPanel::screenSelect, nullptr},
    {"context/configureView", "cog", &AppPanel::configureView, nullptr},
    {"context/screenShot", "camera", &AppPanel::takeScreenShot, nullptr},
};

constexpr PanelCommand<AppPanel, bool> sensorCommands[] = {
    {"context/copySensor", "copy", &AppPanel::copySensor, nullptr},
    {"context/pasteSensor", "paste", &AppPanel::pasteSensor, nullptr},
};

/// True if the active panel has a title: docked panels have one, and pages don't.
bool showsTitle() {
    AppPanel* const panel = activeAppPanel();
    return panel && findDockedWindow(panel);
}

/// Runs a command in the active panel. Returns the command's result, or false without a fitting panel.
template <class Panel, class Result>
bool runInActivePanel(Result (Panel::*command)()) {
    AppPanel* const active = activeAppPanel();
    Panel* panel = active;
    // Edit commands go to the panel's edit target, which can differ from the panel and can be
    // null. Then nothing runs and the result is false, just as without an active panel.
    if constexpr (std::is_same_v<Panel, EditCommands>) panel = active ? active->editTarget() : nullptr;
    if (!panel) return false;
    // A void command has no result to pass on, so having run counts as true.
    if constexpr (std::is_void_v<Result>) {
        (panel->*command)();
        return true;
    } else {
        return (panel->*command)();
    }
}

// Works for each of the tables, whatever their panel and result types, as `runInActivePanel`
// deduces both from the pointer. The lambdas copy the pointers and hold no reference to the
// table's entry.
void addAll(MainFrameActions& actions, const auto& table) {
    for (const auto& command : table) {
        MainCommand added{command.key, command.icon, [run = command.run] { return runInActivePanel(run); }};
        if (command.isPossible)
            added.isEnabled = [query = command.isPossible] {
                // The setup is checked first, so the panel isn't asked while editing is
                // impossible.
                return isSetupEditable() && runInActivePanel(query);
            };
        actions.add(std::move(added));
    }
}

void tellThatNothingIsPasted(Shell& shell) {
    shell.setups.tellForAMoment(quor::translate("Nothing can be pasted here"));
}

/// Pastes into the active panel. Tells the user if that changes nothing.
void paste(Shell& shell) {
    // Holding the pointer makes sure that both counts come from the same setup, even if pasting
    // should make another one current.
    const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
    const uint64_t before = setup ? setup->getChangeCount() : 0;
    runInActivePanel(&EditCommands::paste);
    // If the count is 7 before and after, the message appears; at 8 it doesn't. The result of the
    // command isn't used, so the message also appears when there is no panel to paste into.
    // Without a setup there is nothing to compare, and the user is told nothing.
    if (setup && setup->getChangeCount() == before) tellThatNothingIsPasted(shell);
}

} // namespace

void addPanelCommands(Shell& shell) {
    shell.actions.add(
        "editPaste", "paste", [&shell] { paste(shell); },
        [] { return isSetupEditable() && runInActivePanel(&EditCommands::canPaste); });
    addAll(shell.actions, editCommands);
    addAll(shell.actions, deleteCommand);
    addAll(shell.actions, panelCommands);
    addAll(shell.actions, sensorCommands);
    // Depends on the title alone; `isSetupEditable` isn't asked here, unlike for the commands with
    // a query in the tables.
    shell.actions.add("context/renameView", nullptr, [] { activeAppPanel()->renameView(); }, showsTitle);
    // Ties five of the actions above to their counterparts for text. The keys must match those
    // under which the actions were added.
    for (const auto& [key, command] : {std::pair("editCut", qwx::TextCommand::Cut),
                                       {"editCopy", qwx::TextCommand::Copy},
                                       {"editPaste", qwx::TextCommand::Paste},
                                       {"editDelete", qwx::TextCommand::Delete},
                                       {"selectAll", qwx::TextCommand::SelectAll}})
        shell.actions.find(key)->setTextCommand(command);
    // A refused paste doesn't get as far as `paste`, so the user is told from here. The action is
    // looked up once and then compared by address.
    qwx::ActionHandler::instance().refused.connect(
        &shell.setups, [&shell, paste = shell.actions.find("editPaste")](const qwx::Action& action) {
            if (&action == paste) tellThatNothingIsPasted(shell);
        });
}
