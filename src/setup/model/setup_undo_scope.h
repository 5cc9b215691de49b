#pragma once

#include <memory>

#include "framework/base/string.h"
#include "framework/models/undo_target.h"

namespace quor {
class MacroCommand;
}
class Setup;
class SetupNode;

/// Makes one undo step of all changes of a setup while it lives, and holds back the setup's events until its
/// end. A scope within another one becomes a part of that step. It keeps the setup: another one may be opened
/// meanwhile.
///
/// While a step is undone or redone, and in a NoUndoScope, a scope opens nothing.
class SetupUndoScope {
  public:
    enum class Mode {
        Amend,  ///< the changes join the user's last step
        Dormant ///< opens nothing until `amend` is called
    };

    SetupUndoScope(Setup& setup, const quor::String& name);
    SetupUndoScope(const SetupNode& node, const quor::String& name);
    /// A step of a class of its own.
    SetupUndoScope(Setup& setup, std::unique_ptr<quor::MacroCommand> macro);
    /// For changes that the program makes by itself. What it changes before the user did anything can't be
    /// undone.
    SetupUndoScope(Setup& setup, Mode mode);
    SetupUndoScope(const SetupUndoScope&) = delete;
    SetupUndoScope& operator=(const SetupUndoScope&) = delete;
    /// A listener that fails is logged. Call `end` where the caller should know of it.
    ~SetupUndoScope();

    /// Replaces the name at the end of the step.
    void setName(const quor::String& newName) { finalName = newName; }
    /// Lets a dormant scope join the user's last step. Does nothing in an open one.
    void amend();
    void end();
    /// Undoes what was changed since the scope was opened. It can't be redone.
    void cancel();

  private:
    enum class State { Closed, Open, OpenInNewStep };

    Setup& setup;
    const std::shared_ptr<Setup> keptSetup; // null while the setup is being made or destroyed
    State state = State::Closed;
    bool wasHistoryEmpty = false;
    quor::String finalName;
};

/// Makes one undo step of all changes while the user drags something, who sees them at once: events are told
/// meanwhile. It keeps the setup.
class SetupDragStep {
  public:
    /// Without a name, the step is called like its last change.
    explicit SetupDragStep(Setup& setup, const quor::String& name = {});
    SetupDragStep(const SetupDragStep&) = delete;
    SetupDragStep& operator=(const SetupDragStep&) = delete;
    /// A failure is logged. Call `end` where the caller should know of it.
    ~SetupDragStep();

    void end();
    /// Undoes what was changed. It can't be redone.
    void cancel();

  private:
    const std::shared_ptr<Setup> setup;
    const bool hasName;
    quor::MacroCommand* step = nullptr; // while it is open
};

/// Changes in this scope can't be undone, though the setup counts as modified after them.
class NoUndoScope {
  public:
    explicit NoUndoScope(Setup& setup);
    NoUndoScope(const NoUndoScope&) = delete;
    NoUndoScope& operator=(const NoUndoScope&) = delete;
    ~NoUndoScope();

  private:
    Setup& setup;
};

/// A setup as properties and other editors know it that can't know setups. It must not outlive the setup.
class SetupUndoTarget final : public quor::UndoTarget {
  public:
    explicit SetupUndoTarget(Setup& setup) : setup(setup) {}
    std::unique_ptr<quor::UndoStep> openUndoStep() override;

  private:
    Setup& setup;
};
