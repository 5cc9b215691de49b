/*
 * Runs groups of commands as one step and shortens their lists. Redoing goes through the steps
 * from front to back and undoing from back to front, both by way of `runAll`, which restores the
 * former state if a step throws. `compact` alternates between dissolving nested macros and merging
 * neighbours. All of this relies on the steps being kept in the order in which they were done.
 */
#include "framework/models/command.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <typeinfo>

#include "framework/models/growing_command.h"

namespace quor {

namespace {

using Steps = std::vector<std::unique_ptr<Command>>;

// A step that throws has changed nothing, by the contract of Command. So only the steps before
// `next` are reversed, the latest first, before the exception goes on.
template <class Range>
void runAll(Range&& steps, void (Command::*run)(), void (Command::*reverse)()) {
    auto next = steps.begin();
    try {
        for (; next != steps.end(); ++next) ((**next).*run)();
    } catch (...) {
        while (next != steps.begin()) ((**--next).*reverse)();
        throw;
    }
}

// Compares the exact class, since a `dynamic_cast` would also accept derived macros.
bool isPlainMacro(const Command& command) {
    return typeid(command) == typeid(MacroCommand);
}

// `growing` is the last step kept, if it can grow. It may take in several followers in a row, but
// any other step between them ends this. The pointer stays valid because `erase_if` moves the
// owners and not the commands.
void takeInFollowers(Steps& steps) {
    GrowingCommand* growing = nullptr;
    std::erase_if(steps, [&](const std::unique_ptr<Command>& step) {
        if (growing && growing->takeIn(*step)) return true;
        growing = dynamic_cast<GrowingCommand*>(step.get());
        return false;
    });
}

void appendAll(Steps& target, Steps&& added) {
    std::ranges::move(added, std::back_inserter(target));
    added.clear();
}

} // namespace

bool Command::mergeWith(Command&) {
    return false;
}

MacroCommand::~MacroCommand() {
    // Destroys the latest commands first, since they may refer to objects that earlier ones own.
    while (!steps.empty()) steps.pop_back();
}

void MacroCommand::redo() {
    runAll(steps, &Command::redo, &Command::undo);
}

void MacroCommand::undo() {
    runAll(steps | std::views::reverse, &Command::undo, &Command::redo);
}

bool MacroCommand::mergeWith(Command& earlier) {
    if (!isPlainMacro(earlier)) return false;
    // The earlier steps must come first: [a, b] before this macro's [c] gives [a, b, c].
    Steps all = std::move(static_cast<MacroCommand&>(earlier).steps);
    appendAll(all, std::move(steps));
    steps = std::move(all);
    return true;
}

bool MacroCommand::changesPositions() const {
    return std::ranges::any_of(steps, &Command::changesPositions);
}

String MacroCommand::getName() const {
    if (!name.empty() || steps.empty()) return name;
    String text = steps[0]->getName();
    if (steps.size() > 1) text += ", " + steps[1]->getName();
    if (steps.size() > 2) text += ", ...";
    return text;
}

void MacroCommand::add(std::unique_ptr<Command> command) {
    steps.push_back(std::move(command));
}

void MacroCommand::remove(const Command* command) {
    std::erase_if(steps, [&](const auto& step) { return step.get() == command; });
}

void MacroCommand::cancelFrom(std::size_t position) {
    if (position == 0) {
        undo(); // a derived class may do more than run its commands
    } else {
        // With five steps and position 3, this undoes step 4 and then step 3, counted from 0. The
        // steps are removed only after all were undone.
        runAll(steps | std::views::drop(position) | std::views::reverse, &Command::undo, &Command::redo);
    }
    while (steps.size() > position) steps.pop_back();
}

void MacroCommand::compact() {
    do {
        flatten();
    } while (mergeNeighbours());
}

void MacroCommand::flatten() {
    const auto isMacro = [](const auto& step) { return dynamic_cast<const MacroCommand*>(step.get()); };
    if (std::ranges::none_of(steps, isMacro)) return;
    Steps flat;
    for (auto& step : steps) {
        // An unnamed macro takes the first name that isn't empty. It must be read before the
        // nested steps are moved out, since an unnamed nested macro forms its name from them.
        if (name.empty()) name = step->getName();
        if (isPlainMacro(*step)) {
            appendAll(flat, std::move(static_cast<MacroCommand&>(*step).steps));
        } else {
            flat.push_back(std::move(step));
        }
    }
    steps = std::move(flat);
}

bool MacroCommand::mergeNeighbours() {
    const std::size_t countBefore = steps.size();
    if (countBefore < 2) return false;
    Command* absorber = steps.back().get();
    // Goes from the latest step to the earliest. Of a, b and c, c tries to absorb b; if it does,
    // it tries a next, otherwise b tries a.
    for (auto& step : steps | std::views::reverse | std::views::drop(1)) {
        if (absorber->mergeWith(*step)) {
            step.reset();
        } else {
            absorber = step.get();
        }
    }
    // Absorbed steps are only emptied in the loop, to keep its iterators valid. They must be gone
    // before `takeInFollowers`, which dereferences each step.
    std::erase(steps, nullptr);
    takeInFollowers(steps);
    return steps.size() < countBefore;
}

} // namespace quor
