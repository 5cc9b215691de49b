#pragma once

namespace quor {

class Command;

/// A command that can also take over later commands. For example, the insertion of an item takes over later
/// changes within the item.
class GrowingCommand {
  public:
    virtual ~GrowingCommand() = default;
    /// Tries to take over the changes of the next command. If it returns true, the later command is
    /// destroyed.
    virtual bool takeIn(const Command& later) = 0;
};

} // namespace quor
