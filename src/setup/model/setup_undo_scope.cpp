#include "setup/model/setup_undo_scope.h"

#include <algorithm>
#include <exception>
#include <ranges>
#include <utility>

#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "framework/models/command.h"
#include "setup/model/setup.h"
#include "setup/model/setup_node.h"

SetupUndoScope::SetupUndoScope(Setup& setup, const quor::String& name)
    : SetupUndoScope(setup, std::make_unique<quor::MacroCommand>(name)) {}

SetupUndoScope::SetupUndoScope(const SetupNode& node, const quor::String& name)
    : SetupUndoScope(node.getSetup(), name) {}

SetupUndoScope::SetupUndoScope(Setup& setup, std::unique_ptr<quor::MacroCommand> macro)
    : setup(setup), keptSetup(setup.weak_from_this().lock()) {
    if (!setup.allowsSteps()) return;
    setup.beginUndoMacro(std::move(macro));
    state = State::Open;
}

SetupUndoScope::SetupUndoScope(Setup& setup, Mode mode)
    : setup(setup), keptSetup(setup.weak_from_this().lock()) {
    if (mode == Mode::Amend) amend();
}

SetupUndoScope::~SetupUndoScope() {
    try {
        end();
    } catch (const std::exception& failure) {
        quor::logging::Log::writeError(quor::String("SetupUndoScope: ") + failure.what());
    }
}

void SetupUndoScope::amend() {
    if (state != State::Closed || !setup.allowsSteps()) return;
    wasHistoryEmpty = setup.getUndoPosition() == 0;
    if (setup.openPriorUndoMacro()) {
        state = State::Open;
    } else {
        setup.beginUndoMacro(std::make_unique<quor::MacroCommand>());
        state = State::OpenInNewStep;
    }
}

void SetupUndoScope::end() {
    const State before = std::exchange(state, State::Closed);
    if (before == State::Closed) return;
    setup.endUndoMacro(finalName);
    if (before == State::OpenInNewStep && wasHistoryEmpty) setup.foldIntoBaseState();
}

void SetupUndoScope::cancel() {
    if (std::exchange(state, State::Closed) != State::Closed) setup.cancelUndoMacro();
}

namespace {

/// True if the change is a macro with a name of its own. Other macros are named after their first command.
bool hasOwnName(const std::unique_ptr<quor::Command>& change) {
    const auto* const macro = dynamic_cast<const quor::MacroCommand*>(change.get());
    return macro && !macro->commands().empty() &&
           !macro->getName().StartsWith(macro->commands().front()->getName());
}

} // namespace

SetupDragStep::SetupDragStep(Setup& setup, const quor::String& name)
    : setup(setup.shared_from_this()), hasName(!name.empty()) {
    quor::CommandHistory* const history = setup.getUndoHistory();
    if (history && !history->isExecuting())
        step = history->beginMacro(hasName ? name : quor::translate("Adjust Value"));
}

SetupDragStep::~SetupDragStep() {
    try {
        end();
    } catch (const std::exception& failure) {
        quor::logging::Log::writeError(quor::String("SetupDragStep: ") + failure.what());
    }
}

void SetupDragStep::end() {
    const quor::MacroCommand* const ended = std::exchange(step, nullptr);
    if (!ended) return;
    const auto& changes = ended->commands();
    const auto last = std::ranges::find_if(changes | std::views::reverse, hasOwnName);
    if (hasName || last == changes.rend())
        setup->getUndoHistory()->endMacro();
    else
        setup->getUndoHistory()->endMacro((*last)->getName());
}

void SetupDragStep::cancel() {
    if (std::exchange(step, nullptr)) setup->getUndoHistory()->cancelMacro();
}

NoUndoScope::NoUndoScope(Setup& setup) : setup(setup) {
    setup.beginNoUndo();
}

NoUndoScope::~NoUndoScope() {
    setup.endNoUndo();
}

namespace {

class SetupUndoStep final : public quor::UndoStep {
  public:
    explicit SetupUndoStep(Setup& setup) : scope(setup, quor::String()) {}
    void setName(const quor::String& name) override { scope.setName(name); }

  private:
    SetupUndoScope scope;
};

} // namespace

std::unique_ptr<quor::UndoStep> SetupUndoTarget::openUndoStep() {
    return std::make_unique<SetupUndoStep>(setup);
}
