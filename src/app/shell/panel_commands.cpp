#include "app/shell/panel_commands.h"

#include <span>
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

struct PanelCommand {
    const char* key;
    const char* icon;
    void (AppPanel::*run)();
    bool (AppPanel::*isPossible)();
};

constexpr PanelCommand commands[] = {
    {"editCut", "cut", &AppPanel::cut, &AppPanel::canCut},
    {"editCopy", "copy", &AppPanel::copy, &AppPanel::canCopy},
    {"selectAll", "select-all", &AppPanel::selectAll, &AppPanel::canSelectAll},
    {"selectNone", "select-none", &AppPanel::selectNone, &AppPanel::canSelectNone},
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
};

/// Commands for the view itself, which every panel has.
constexpr PanelCommand viewCommands[] = {
    {"screenSelect", nullptr, &AppPanel::screenSelect, nullptr},
    {"context/configureView", "cog", &AppPanel::configureView, nullptr},
    {"context/screenShot", "camera", &AppPanel::takeScreenShot, nullptr},
};

/// Commands that return whether there was something to do.
struct AnsweringCommand {
    const char* key;
    const char* icon;
    bool (AppPanel::*run)();
    bool (AppPanel::*isPossible)();
};

constexpr AnsweringCommand answeringCommands[] = {
    {"editDelete", "delete", &AppPanel::deleteSelection, &AppPanel::canDelete},
    {"context/copySensor", "copy", &AppPanel::copySensor, nullptr},
    {"context/pasteSensor", "paste", &AppPanel::pasteSensor, nullptr},
};

/// True if the active panel is docked. Pages of the document have no title.
bool showsTitle() {
    AppPanel* const panel = activeAppPanel();
    return panel && findDockedWindow(panel);
}

template <class Operation>
bool runInActivePanel(Operation operation) {
    AppPanel* const panel = activeAppPanel();
    if (!panel) return false;
    if constexpr (std::is_same_v<Operation, void (AppPanel::*)()>) {
        (panel->*operation)();
        return true;
    } else {
        return (panel->*operation)();
    }
}

template <class Command>
void addAll(MainFrameActions& actions, std::span<const Command> table) {
    for (const Command& command : table) {
        MainCommand added{command.key, command.icon, [run = command.run] { return runInActivePanel(run); }};
        if (command.isPossible)
            added.isEnabled = [query = command.isPossible] {
                return isSetupEditable() && runInActivePanel(query);
            };
        actions.add(std::move(added));
    }
}

void tellThatNothingIsPasted(Shell& shell) {
    shell.setups.tellForAMoment(quor::translate("Nothing can be pasted here"));
}

/// Pastes into the active panel. Tells the user if that changes nothing, as the clipboard's content may
/// belong elsewhere.
void paste(Shell& shell) {
    const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
    const uint64_t before = setup ? setup->getChangeCount() : 0;
    runInActivePanel(&AppPanel::paste);
    if (setup && setup->getChangeCount() == before) tellThatNothingIsPasted(shell);
}

} // namespace

void addPanelCommands(Shell& shell) {
    shell.actions.add(
        "editPaste", "paste", [&shell] { paste(shell); },
        [] { return isSetupEditable() && runInActivePanel(&AppPanel::canPaste); });
    addAll(shell.actions, std::span<const PanelCommand>(commands));
    addAll(shell.actions, std::span<const PanelCommand>(viewCommands));
    shell.actions.add("context/renameView", nullptr, [] { activeAppPanel()->renameView(); }, showsTitle);
    addAll(shell.actions, std::span<const AnsweringCommand>(answeringCommands));
    for (const auto& [key, command] : {std::pair("editCut", qwx::TextCommand::Cut),
                                       {"editCopy", qwx::TextCommand::Copy},
                                       {"editPaste", qwx::TextCommand::Paste},
                                       {"editDelete", qwx::TextCommand::Delete},
                                       {"selectAll", qwx::TextCommand::SelectAll}})
        shell.actions.find(key)->setTextCommand(command);
    qwx::ActionHandler::instance().refused.connect(
        &shell.setups, [&shell, paste = shell.actions.find("editPaste")](const qwx::Action& action) {
            if (&action == paste) tellThatNothingIsPasted(shell);
        });
}
