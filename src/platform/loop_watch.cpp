/*
 * Measures the turns of GLib's default main loop, and reports those over a limit with the work
 * that took longest. It replaces the loop's poll function: a turn ends before the wait and the
 * next begins after it, so waiting isn't counted. Noted work splits a turn into pieces, of which
 * the longest is kept. Nothing here is locked, so the calls must come from the loop's thread.
 */
#include "platform/loop_watch.h"

#include <cxxabi.h>

#include <cstdlib>
#include <ctime>
#include <memory>
#include <optional>
#include <utility>

#include <glib.h>

namespace platform {

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::nanoseconds;

/// Returns the processor time of the calling thread.
nanoseconds processorTime() {
    timespec time = {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + nanoseconds(time.tv_nsec);
}

std::string nameOf(const std::type_info& type) {
    // The name is allocated with malloc, hence `std::free`. If decoding fails, the raw name is
    // used.
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    return name ? name.get() : type.name();
}

struct Work {
    const std::type_info* kind = nullptr;
    const std::type_info* receiver = nullptr;
    const std::type_info* window = nullptr;

    std::string text() const {
        std::string text = kind ? nameOf(*kind) : "work that nobody has noted";
        if (receiver) text += " for " + nameOf(*receiver);
        if (window) text += " in " + nameOf(*window);
        return text;
    }
};

class Watch {
  public:
    std::chrono::milliseconds limit{};
    std::function<void(const LoopTurn&)> onLongTurn;
    // Read before `watchLoop` installs its own function; otherwise `waitBetweenTurns` would call
    // itself.
    const GPollFunc wait = g_main_context_get_poll_func(g_main_context_default());

    void note(const Work& work) {
        // The time until now belongs to the earlier work, so it is measured before `current`
        // changes.
        if (turn) measureWork(Clock::now());
        current = work;
    }

    void beginTurn() {
        const auto now = Clock::now();
        turn = Turn{now, processorTime(), now};
    }

    void endTurn() {
        if (!turn) return;
        const auto now = Clock::now();
        measureWork(now);
        // Closed before the handler is called, so that work noted by the handler isn't measured.
        const Turn ended = *std::exchange(turn, std::nullopt);
        const auto duration = now - ended.begin;
        if (duration <= limit || !onLongTurn) return;
        using std::chrono::duration_cast, std::chrono::milliseconds;
        onLongTurn({duration_cast<milliseconds>(duration),
                    duration_cast<milliseconds>(processorTime() - ended.processorTime),
                    ended.longest.text()});
    }

    void leaveTurn() { turn.reset(); }

  private:
    struct Turn {
        Clock::time_point begin;
        nanoseconds processorTime;
        Clock::time_point workBegin;
        nanoseconds longestTime{};
        Work longest{};
    };

    void measureWork(Clock::time_point now) {
        // Each piece begins where the last one ended. If a turn begins at 0 ms, work is noted at 5
        // and 45, and the turn ends at 60, the pieces take 5, 40 and 15 ms, and the work noted at
        // 5 is kept.
        if (const auto time = now - std::exchange(turn->workBegin, now); time > turn->longestTime) {
            turn->longestTime = time;
            turn->longest = current;
        }
    }

    Work current;
    std::optional<Turn> turn;
};

Watch* watch = nullptr; // never deleted, like the loop itself
uint64_t turnCount = 0;

int waitBetweenTurns(GPollFD* files, guint count, int timeout) {
    watch->endTurn();
    const int ready = watch->wait(files, count, timeout);
    ++turnCount;
    watch->beginTurn();
    return ready;
}

} // namespace

void watchLoop(std::chrono::milliseconds limit, std::function<void(const LoopTurn&)> onLongTurn) {
    // The function is installed once, and only after `watch` is set, which it uses without a
    // check. Later calls just replace the limit and the handler.
    if (!watch) {
        watch = new Watch;
        g_main_context_set_poll_func(g_main_context_default(), waitBetweenTurns);
    }
    watch->limit = limit;
    watch->onLongTurn = std::move(onLongTurn);
}

void noteLoopWork(const std::type_info& work, const std::type_info* receiver, const std::type_info* window) {
    if (watch) watch->note({&work, receiver, window});
}

uint64_t loopTurnCount() {
    return turnCount;
}

void beginLoopTurn() {
    if (watch) watch->beginTurn();
}

void endLoopTurn() {
    if (watch) watch->endTurn();
}

void leaveLoopTurn() {
    if (watch) watch->leaveTurn();
}

} // namespace platform
