#pragma once

#include <memory>

#include "framework/base/string.h"
#include "framework/models/undo_target.h"

namespace quor {
class MacroCommand;
}
class Setup;
class SetupNode;

/// Combines all changes of a setup during the lifetime of the scope into one undo step, and holds back the
/// setup's events until the end. A scope within another scope makes no step of its own. The scope keeps the
/// setup alive.
///
/// A scope has no effect where `Setup::allowsSteps` is false, such as during undo or in a listener.
class SetupUndoScope {
  public:
    enum class Mode {
        Amend,  ///< adds the changes to the user's last step
        Dormant ///< has no effect until `amend` is called
    };

    SetupUndoScope(Setup& setup, const quor::String& name);
    SetupUndoScope(const SetupNode& node, const quor::String& name);
    /// Makes a step with a macro command of the caller.
    SetupUndoScope(Setup& setup, std::unique_ptr<quor::MacroCommand> macro);
    /// For changes that the program makes on its own. Before the user's first change, they can't be undone.
    SetupUndoScope(Setup& setup, Mode mode);
    SetupUndoScope(const SetupUndoScope&) = delete;
    SetupUndoScope& operator=(const SetupUndoScope&) = delete;
    /// Ends the step. Exceptions of listeners are only logged: call `end` to get them.
    ~SetupUndoScope();

    /// Sets the name that the step gets at the end.
    void setName(const quor::String& newName) { finalName = newName; }
    /// Opens a dormant scope, and adds its changes to the user's last step.
    void amend();
    void end();
    /// Undoes the changes since the scope was opened. They can't be redone.
    void cancel();

  private:
    enum class State { Closed, Open, OpenInNewStep };

    Setup& setup;
    const std::shared_ptr<Setup> keptSetup; // null while the setup is being created or destroyed
    State state = State::Closed;
    bool wasHistoryEmpty = false;
    quor::String finalName;
};

/// Combines all changes during its lifetime, such as a drag, into one undo step. Events are delivered at
/// once, so that the user sees the changes. Keeps the setup alive.
class SetupDragStep {
  public:
    /// Without a name, the step gets the name of its last named change.
    explicit SetupDragStep(Setup& setup, const quor::String& name = {});
    SetupDragStep(const SetupDragStep&) = delete;
    SetupDragStep& operator=(const SetupDragStep&) = delete;
    /// Ends the step. Exceptions are only logged: call `end` to get them.
    ~SetupDragStep();

    void end();
    /// Undoes the changes. They can't be redone.
    void cancel();

  private:
    const std::shared_ptr<Setup> setup;
    const bool hasName;
    quor::MacroCommand* step = nullptr; // null if no step is open
};

/// Changes during the lifetime of this object can't be undone. The setup still counts as modified after them.
class NoUndoScope {
  public:
    explicit NoUndoScope(Setup& setup);
    NoUndoScope(const NoUndoScope&) = delete;
    NoUndoScope& operator=(const NoUndoScope&) = delete;
    ~NoUndoScope();

  private:
    Setup& setup;
};

/// Makes undo steps in a setup for properties and other editors. Must not outlive the setup.
class SetupUndoTarget final : public quor::UndoTarget {
  public:
    explicit SetupUndoTarget(Setup& setup) : setup(setup) {}
    std::unique_ptr<quor::UndoStep> openUndoStep() override;

  private:
    Setup& setup;
};
