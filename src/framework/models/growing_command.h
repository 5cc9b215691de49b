#pragma once

namespace quor {

class Command;

/// A command that can also take over later ones. For example, when the insertion of an item is undone, its
/// command saves the whole item. So later changes within the item need no commands of their own.
class GrowingCommand {
  public:
    virtual ~GrowingCommand() = default;
    /// Tries to take over the changes of the next command. If it returns true, the later command is
    /// destroyed.
    virtual bool takeIn(const Command& later) = 0;
};

} // namespace quor
