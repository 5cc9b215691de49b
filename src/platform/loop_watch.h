#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <typeinfo>

namespace platform {

/// A turn of the event loop, in which the program works and answers nobody: from the moment at which there
/// was something to do until it looks for more.
struct LoopTurn {
    std::chrono::milliseconds duration;
    /// How long it had a processor. The rest is waiting: for the disk and the display, or for a busy machine.
    std::chrono::milliseconds processorTime;
    /// What took the most of it, as far as that was noted.
    std::string work;
};

/// Calls back after each turn of the program's event loop, which is the calling thread's, that lasts longer
/// than the limit. A second call takes the place of the first one. While the loop waits this costs nothing.
void watchLoop(std::chrono::milliseconds limit, std::function<void(const LoopTurn&)> onLongTurn);

/// What the loop does from now on, for the thread that runs it: a kind of event or work, who gets it, and the
/// window around that.
void noteLoopWork(const std::type_info& work, const std::type_info* receiver = nullptr,
                  const std::type_info* window = nullptr);

/// How many turns the watched loop has begun. What happens in one of them comes of the same cause.
uint64_t loopTurnCount();

/// What the turn does from now on is nobody's business: there is no window any more that should answer.
void leaveLoopTurn();

// For tests, which run single turns of the loop and other things between them.

/// What follows counts as a turn, up to the loop's next one or `endLoopTurn`.
void beginLoopTurn();
void endLoopTurn();

} // namespace platform
