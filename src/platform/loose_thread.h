#pragma once

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include <utility>

namespace platform {

/// A thread that nobody waits for, since it may hang for ever if its disk is gone. Its work must own
/// everything that it uses, except for static objects. An exception ends the program.
class LooseThread {
  public:
    template <class Work>
    static void start(Work work) {
        ++running;
        try {
            std::thread([work = std::move(work)]() mutable {
                thread_local const End end; // the thread's first object, so it is destroyed last
                work();
            }).detach();
        } catch (...) {
            --running;
            throw;
        }
    }
    static bool areAnyRunning() { return running > 0; }

    /// Ends the process immediately if any loose threads are running, without destroying the static objects
    /// that they may be using. Call this when everything that must be saved has been written.
    static void endProcessBeside(int status) {
        if (!areAnyRunning()) return;
        std::fflush(stdout);
        std::_Exit(status);
    }
    /// Ends the process after a time, in case a disk that doesn't respond keeps it from ending by itself.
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
