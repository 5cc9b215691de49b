#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <typeinfo>

namespace platform {

/// One turn of the event loop: from the moment when there is something to do, until the loop waits again.
/// Meanwhile the program doesn't respond.
struct LoopTurn {
    std::chrono::milliseconds duration;
    /// How long the loop had a processor. The rest is waiting, such as for the disk.
    std::chrono::milliseconds processorTime;
    /// The work that took longest, if `noteLoopWork` was called for it.
    std::string work;
};

/// Calls `onLongTurn` after each turn of the program's event loop that lasts longer than the limit. Call this
/// on the loop's thread. A second call replaces the first one.
void watchLoop(std::chrono::milliseconds limit, std::function<void(const LoopTurn&)> onLongTurn);

/// Notes what the loop does next: the kind of event or work, its receiver, and the window that contains the
/// receiver. Call this on the loop's thread.
void noteLoopWork(const std::type_info& work, const std::type_info* receiver = nullptr,
                  const std::type_info* window = nullptr);

/// Returns how many turns the watched loop has begun. If the number changes during a function call, the call
/// has run the loop.
uint64_t loopTurnCount();

/// Ends the measurement of this turn. Call this when there are no windows left that should respond.
void leaveLoopTurn();

// For tests, which run single turns of the loop.

/// Begins a turn. It ends with `endLoopTurn`, or when the loop waits.
void beginLoopTurn();
void endLoopTurn();

} // namespace platform
