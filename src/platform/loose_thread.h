#pragma once

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include <utility>

namespace platform {

/// A thread for whose end nobody waits, since a disk that has gone may hold it up for ever. Its work owns all
/// that it uses, but for static objects. What that throws ends the program.
class LooseThread {
  public:
    template <class Work>
    static void start(Work work) {
        ++running;
        try {
            std::thread([work = std::move(work)]() mutable {
                thread_local const End end; // the first of the thread's own objects, and so the last to go
                work();
            }).detach();
        } catch (...) {
            --running;
            throw;
        }
    }
    static bool areAnyRunning() { return running > 0; }

    /// Called when all is written that has to be. Ends the process here while there are such threads, and
    /// leaves them the static objects that they may be using.
    static void endProcessBeside(int status) {
        if (!areAnyRunning()) return;
        std::fflush(stdout);
        std::_Exit(status);
    }
    /// Ends the process when it hasn't ended by itself until then, since it waits for threads or files that a
    /// disk holds up.
    static void endProcessAfter(std::chrono::seconds patience, int status) {
        std::thread([patience, status] {
            std::this_thread::sleep_for(patience);
            std::_Exit(status);
        }).detach();
    }

  private:
    struct End {
        ~End() { --running; }
    };

    static inline std::atomic<int> running = 0;
};

} // namespace platform
