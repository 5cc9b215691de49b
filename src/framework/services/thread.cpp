/*
 * Uses one flag, `running`, both to show callers the state and to ask the worker to stop; it is
 * false after each join.
 */
#include "framework/services/thread.h"

namespace quor {

Thread::~Thread() {
    running = false;
    join();
}

void Thread::start() {
    if (running) requestStop();
    // Assigning to a std::thread that is still joinable ends the program, so even a worker that
    // has returned by itself is joined first.
    join();
    running = true;
    try {
        thread = std::thread([this] {
            run();
            running = false;
        });
    } catch (...) {
        running = false;
        throw;
    }
}

void Thread::stop() {
    requestStop();
    join();
}

void Thread::requestStop() {
    running = false;
    wake();
}

void Thread::join() {
    if (thread.joinable()) thread.join();
    running = false;
}

} // namespace quor
