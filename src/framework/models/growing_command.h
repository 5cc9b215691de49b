#pragma once

namespace quor {

class Command;

/// What a command is besides that brings back more than it did itself. The one that adds an item can leave
/// out all that is written into the item next.
class GrowingCommand {
  public:
    virtual ~GrowingCommand() = default;
    /// Takes over what the command behind this one did. True when it did: the later one is dropped then.
    virtual bool takeIn(const Command& later) = 0;
};

} // namespace quor
