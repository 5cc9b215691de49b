#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "framework/base/string.h"

namespace quor {

/// One step that the user can undo. A command that is made has been done already, or is done by whoever hands
/// it to the history.
class Command {
  public:
    Command() = default;
    Command(const Command&) = delete;
    Command& operator=(const Command&) = delete;
    virtual ~Command() = default;

    /// Does the step again. One that throws has changed nothing, and so has `undo`.
    virtual void redo() = 0;
    virtual void undo() = 0;
    /// Takes over what the command before this one did. True when it did: the earlier one is dropped then.
    virtual bool mergeWith(Command& earlier);
    /// Whether it adds, removes or moves things that other commands find by their positions.
    virtual bool changesPositions() const { return false; }
    /// What the undo history shows.
    virtual String getName() const = 0;
};

/// Several commands that are undone and redone as one.
class MacroCommand : public Command {
  public:
    explicit MacroCommand(String name = {}) : name(std::move(name)) {}
    ~MacroCommand() override;

    /// A step that throws ends both, after those before it were reversed.
    void redo() override;
    void undo() override;
    /// Only a plain macro is taken over. One of a class of its own does more than its commands.
    bool mergeWith(Command& earlier) override;
    bool changesPositions() const override;
    /// The macro's own name, or else those of its first two commands.
    String getName() const override;
    void setName(const String& newName) { name = newName; }

    virtual void add(std::unique_ptr<Command> command);
    virtual void remove(const Command* command);
    const std::vector<std::unique_ptr<Command>>& commands() const { return steps; }
    /// Undoes and drops the commands from this position on. One that throws leaves all as they were.
    void cancelFrom(std::size_t position);

    /// Dissolves the plain macros in this one, and merges neighbours that can be merged. A macro without a
    /// name gets that of its first command when there were macros in it.
    void compact();

  private:
    void flatten();
    bool mergeNeighbours();

    std::vector<std::unique_ptr<Command>> steps; // in the order in which they were done
    String name;
};

} // namespace quor
