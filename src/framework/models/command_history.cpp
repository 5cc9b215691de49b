/*
 * Keeps the undoable steps in one list, in which `doneCount` separates the done ones from those
 * that can be redone. A new command goes into the innermost open macro, or becomes a step if none
 * is open; a closed macro takes the same path outwards. While a command runs, `executing` makes
 * the history refuse new commands and macros. Each step carries a stamp that identifies the state
 * after it. Seen as a list model, row 0 is the initial state and row n the state after n steps.
 */
#include "framework/models/command_history.h"

#include <algorithm>
#include <exception>
#include <ranges>
#include <stdexcept>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/models/growing_command.h"

namespace quor {

CommandHistory::NotifyScope::NotifyScope(CommandHistory& history)
    : history(history), exceptionsAtStart(std::uncaught_exceptions()) {
    history.beginNotifyScope();
}

CommandHistory::NotifyScope::~NotifyScope() noexcept(false) {
    try {
        history.endNotifyScope();
    } catch (...) {
        // Throws only if the scope ends normally. During stack unwinding, a second exception
        // leaving the destructor would end the program.
        if (std::uncaught_exceptions() == exceptionsAtStart) throw;
    }
}

CommandHistory::CommandHistory() : initialStateText(translate("Original State")) {}

// Destroys inner macros before outer ones, and then the steps from the latest to the earliest,
// since later commands may refer to objects that earlier ones own.
CommandHistory::~CommandHistory() {
    while (!macros.empty()) macros.pop_back();
    clear();
}

void CommandHistory::emitPositionChanged() const {
    positionChanged.emit(ModelSelection(currentIndex()));
}

void CommandHistory::setInitialStateText(const String& text) {
    initialStateText = text;
    notifyChanged();
}

ModelIndex CommandHistory::currentIndex() const {
    return ModelIndex(static_cast<int>(doneCount), -1);
}

void CommandHistory::moveToSelection(const ModelSelection& selection) {
    if (!selection.isEmpty()) moveTo(static_cast<unsigned>(selection.first().row()));
}

void CommandHistory::beginNotifyScope() {
    // Only the outermost of nested scopes reaches the listeners, here and at its end.
    if (notifyDepth++ == 0) listeners.call(&UndoHandlerListener::notifyScopeBegun);
}

void CommandHistory::endNotifyScope() {
    if (notifyDepth == 0)
        throw InternalException("Mismatched quor::CommandHistory beginNotifyScope/endNotifyScope");
    if (--notifyDepth == 0) listeners.call(&UndoHandlerListener::notifyScopeEnded);
}

void CommandHistory::addListener(UndoHandlerListener* listener) {
    if (!listeners.contains(listener)) listeners.add(listener);
}

void CommandHistory::removeListener(UndoHandlerListener* listener) {
    listeners.remove(listener);
}

bool CommandHistory::clear() {
    // The present state becomes the initial one and keeps its stamp, which must be read before
    // `doneCount` changes. With a count of 0, all steps are redoable, so `dropRedo` empties the
    // list.
    initialStamp = currentStamp();
    doneCount = 0;
    dropRedo();
    notifyHistoryChanged();
    return true;
}

void CommandHistory::undo() {
    stepBack();
}

void CommandHistory::redo() {
    stepForward();
}

bool CommandHistory::stepBack() {
    if (isMacroOpen() || !canUndo()) return false;
    // With three steps done, this undoes `entries[2]` and leaves two done.
    run(&Command::undo, *entries[doneCount - 1].command, doneCount - 1);
    return true;
}

bool CommandHistory::stepForward() {
    if (isMacroOpen() || !canRedo()) return false;
    run(&Command::redo, *entries[doneCount].command, doneCount + 1);
    return true;
}

// The new position already holds while the command runs, and the old one returns if it throws.
// Views hear of the change only after success.
void CommandHistory::run(void (Command::*action)(), Command& command, unsigned newPosition) {
    const NotifyScope scope(*this);
    const unsigned oldPosition = std::exchange(doneCount, newPosition);
    try {
        const ValueScope running(executing, true);
        (command.*action)();
    } catch (...) {
        doneCount = oldPosition;
        throw;
    }
    notifyHistoryChanged();
}

// Throws or returns true while a command runs, depending on `throwWhileExecuting`. Callers that
// get true must leave the history as it is.
bool CommandHistory::refuses(const char* message) const {
    if (executing && throwWhileExecuting) throw std::domain_error(message);
    return executing;
}

void CommandHistory::addCommand(std::unique_ptr<Command> command) {
    if (refuses("Cannot add undo command whilst executing commands")) return;
    if (isMacroOpen()) {
        MacroCommand& macro = *macros.back();
        // The old commands of a reopened step must not grow, since `cancelMacro` keeps them.
        const size_t firstOwn = macros.size() == 1 && isLastStepOpen() ? reopenedCount : 0;
        // If a step was reopened with two commands, the next command is added as a third, and only
        // from then on may the last one grow.
        auto* const growing = macro.commands().size() > firstOwn
                                  ? dynamic_cast<GrowingCommand*>(macro.commands().back().get())
                                  : nullptr;
        if (!growing || !growing->takeIn(*command)) macro.add(std::move(command));
        // The reopened step now leads to another state, so it needs a new stamp.
        if (isLastStepOpen()) entries[doneCount - 1].stamp = ++lastStamp;
    } else {
        // A new step replaces those that could still be redone.
        dropRedo();
        entries.push_back({std::move(command), ++lastStamp});
        ++doneCount;
        notifyHistoryChanged();
    }
}

MacroCommand* CommandHistory::beginMacro(std::unique_ptr<MacroCommand> macro) {
    if (refuses("Cannot begin undo macro whilst executing commands")) return nullptr;
    macros.push_back(std::move(macro));
    return macros.back().get();
}

MacroCommand* CommandHistory::beginMacro(const String& name) {
    return beginMacro(std::make_unique<MacroCommand>(name));
}

void CommandHistory::endMacro(const String& name) {
    if (executing) return;
    if (isMacroOpen()) macros.back()->setName(name);
    endMacro();
}

void CommandHistory::endMacro() {
    if (refuses("Cannot end undo macro whilst executing commands")) return;
    if (isMacroOpen()) closeMacro();
    notifyChanged();
}

// Hands the finished macro to the reopened step, to the macro around it, or to the list. It must
// leave the stack first, or `addCommand` would put it into itself. An empty macro leaves no step,
// unless it belongs to a reopened one.
void CommandHistory::closeMacro() {
    auto macro = std::move(macros.back());
    macros.pop_back();
    if (!isMacroOpen() && isLastStepOpen()) return closeLastStep(std::move(macro));
    if (macro->commands().empty()) return;
    macro->compact();
    if (isMacroOpen()) {
        macros.back()->add(std::move(macro));
    } else {
        addCommand(std::move(macro));
    }
}

void CommandHistory::closeLastStep(std::unique_ptr<MacroCommand> macro) {
    const auto added = macro->commands() | std::views::drop(reopenedCount);
    // Redoable steps survive the reopening unless an added command changes the positions by which
    // they find things. This must be decided before `compact`, since `added` is a view of the list
    // that it rewrites.
    const bool spoilsRedo = canRedo() && std::ranges::any_of(added, &Command::changesPositions);
    if (!added.empty()) macro->compact();
    entries[doneCount - 1].command = std::move(macro);
    if (!spoilsRedo) return;
    dropRedo();
    notifyHistoryChanged();
}

void CommandHistory::cancelMacro() {
    if (refuses("Cannot cancel undo macro whilst executing commands") || !isMacroOpen()) return;
    const NotifyScope scope(*this);
    const bool isLastStep = macros.size() == 1 && isLastStepOpen();
    try {
        const ValueScope running(executing, true);
        // A reopened step keeps the commands that it had before.
        macros.back()->cancelFrom(isLastStep ? reopenedCount : 0);
    } catch (...) {
        // `executing` has been restored by now, so `endMacro` isn't refused.
        endMacro(); // If the commands can't be undone, they remain as a step.
        throw;
    }
    // The step is as it was before it was reopened: if additions raised its stamp from 7 to 9, it
    // is 7 again.
    if (isLastStep) entries[doneCount - 1].stamp = reopenedStamp;
    endMacro();
}

// Moves the last step's macro to the stack of open ones. Its entry stays in the list with a null
// command, by which `isLastStepOpen` recognises it, until `closeLastStep` puts the macro back.
// Redoable steps are kept meanwhile.
bool CommandHistory::openPriorUndoMacro() {
    if (refuses("Cannot openPriorUndoMacro whilst executing commands")) return false;
    if (isMacroOpen() || !canUndo()) return false;
    Entry& last = entries[doneCount - 1];
    auto* const macro = dynamic_cast<MacroCommand*>(last.command.get());
    if (!macro) return false;
    last.command.release();
    macros.emplace_back(macro);
    reopenedCount = macro->commands().size();
    reopenedStamp = last.stamp;
    return true;
}

bool CommandHistory::isLastStepOpen() const {
    return canUndo() && !entries[doneCount - 1].command;
}

void CommandHistory::requireNoOpenMacro() const {
    if (isMacroOpen()) throw Exception(translate("Undo Macro not closed: %1").arg(macros.back()->getName()));
}

void CommandHistory::moveTo(unsigned target) {
    // A view that is being notified may select its old row, which must not move the document.
    if (notifying || target == doneCount) return;
    // With an open macro, the steps below would refuse to move, so the caller gets an exception
    // instead.
    requireNoOpenMacro();
    const NotifyScope scope(*this);
    while (doneCount < target && stepForward()) continue;
    while (doneCount > target && stepBack()) continue;
}

void CommandHistory::discardRedo() {
    if (!canRedo()) return;
    const NotifyScope scope(*this);
    dropRedo();
    notifyHistoryChanged();
}

void CommandHistory::dropRedo() {
    while (canRedo()) entries.pop_back();
}

// If five steps are done and `start` is 2, steps 2 to 4 move into one macro at place 2, and
// `doneCount` becomes 3. The emptied entries 3 and 4 then count as redoable and are dropped.
void CommandHistory::combineUndo(unsigned start, const String& name) {
    if (start >= doneCount) throw InternalException("CommandHistory::combineUndo: invalid index");
    requireNoOpenMacro();
    {
        const NotifyScope scope(*this);
        dropRedo();
        auto macro = std::make_unique<MacroCommand>(name);
        for (unsigned each = start; each < doneCount; ++each) macro->add(std::move(entries[each].command));
        macro->compact();
        // The stamp is that of the last combined step, since the state stays the same. It must be
        // read before `doneCount` changes.
        entries[start] = {std::move(macro), currentStamp()};
        doneCount = start + 1;
        dropRedo();
    }
    notifyHistoryChanged();
}

// Undoing back to a state gives its former stamp again, while new steps get higher ones.
std::uint64_t CommandHistory::currentStamp() const {
    return canUndo() ? entries[doneCount - 1].stamp : initialStamp;
}

void CommandHistory::notifyHistoryChanged() {
    {
        // `moveTo` ignores requests during `notifyChanged`, but no longer when the new position is
        // emitted.
        const ValueScope telling(notifying, true);
        notifyChanged();
    }
    emitPositionChanged();
}

int CommandHistory::rowCount(const ModelIndex&) const {
    return static_cast<int>(entries.size()) + 1;
}

String CommandHistory::getText(const ModelIndex& index, ValueRole role) const {
    if (role != ValueRole::Text && role != ValueRole::SecondText) return {};
    if (index.row() <= 0) return initialStateText;
    const auto place = static_cast<std::size_t>(index.row()) - 1;
    if (place >= entries.size()) return {};
    const Command* const command = entries[place].command.get();
    // Only a reopened step has no command here. Its macro was the first to be opened, so it is at
    // the front even if others are nested in it.
    return command ? command->getName() : macros.front()->getName();
}

int CommandHistory::getFlags(const ModelIndex&) const {
    return ModelFlag::ReadOnlyCell;
}

} // namespace quor
