#pragma once

#include <functional>
#include <utility>

namespace quor {

/// Lets the windows answer during long work of the main thread, such as loading a large setup. Whoever begins
/// it knows how; the work itself, some folders above, only says where it can rest.
class WorkPauses {
  public:
    /// While it lives, the work of this thread rests by this function. What that throws ends nothing: whoever
    /// wants the work to end says so again between two steps of his own.
    explicit WorkPauses(std::function<void()> rest)
        : rest(std::move(rest)), former(std::exchange(current, this)) {}
    WorkPauses(const WorkPauses&) = delete;
    WorkPauses& operator=(const WorkPauses&) = delete;
    ~WorkPauses() { current = former; }

    /// For each of many things, where nobody else works on them. Does nothing where nobody waits.
    static void pause() noexcept {
        if (current) current->restNow();
    }

  private:
    void restNow() noexcept;

    static inline thread_local WorkPauses* current = nullptr;
    const std::function<void()> rest;
    WorkPauses* const former;
};

} // namespace quor
