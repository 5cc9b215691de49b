#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "framework/base/string.h"

namespace quor {

/// One step that the user can undo. The change has already been made when the command is added to the
/// history.
class Command {
  public:
    Command() = default;
    Command(const Command&) = delete;
    Command& operator=(const Command&) = delete;
    virtual ~Command() = default;

    /// Repeats the step. If `redo` or `undo` throws, it must have changed nothing.
    virtual void redo() = 0;
    virtual void undo() = 0;
    /// Tries to take over the changes of the command before this one. If it returns true, the earlier command
    /// is destroyed.
    virtual bool mergeWith(Command& earlier);
    /// True if the command adds, removes or moves things that other commands find by their positions.
    virtual bool changesPositions() const { return false; }
    /// Returns the text that the undo history shows.
    virtual String getName() const = 0;
};

/// Several commands that are undone and redone as one.
class MacroCommand : public Command {
  public:
    explicit MacroCommand(String name = {}) : name(std::move(name)) {}
    ~MacroCommand() override;

    /// These run all commands. If one throws, the commands that have already run are reversed.
    void redo() override;
    void undo() override;
    /// Takes over only a plain MacroCommand: a derived class may do more than run its commands.
    bool mergeWith(Command& earlier) override;
    bool changesPositions() const override;
    /// Returns the macro's own name. If it is empty, returns the names of the first two commands.
    String getName() const override;
    void setName(const String& newName) { name = newName; }

    virtual void add(std::unique_ptr<Command> command);
    virtual void remove(const Command* command);
    const std::vector<std::unique_ptr<Command>>& commands() const { return steps; }
    /// Undoes and removes the commands from this position on. If one of them throws, all stay done.
    void cancelFrom(std::size_t position);

    /// Replaces nested plain macros by their commands, and merges neighbouring commands where possible.
    void compact();

  private:
    void flatten();
    bool mergeNeighbours();

    std::vector<std::unique_ptr<Command>> steps; // in the order in which they were done
    String name;
};

} // namespace quor
