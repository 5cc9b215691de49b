#pragma once

#include <functional>
#include <utility>

namespace quor {

/// Keeps the windows responsive during long work on the main thread, such as loading a large setup. The code
/// that begins this work creates a WorkPauses object. The work itself calls `pause` wherever it can be
/// interrupted.
class WorkPauses {
  public:
    /// As long as this object exists, `pause` calls `rest` on this thread. `rest` can't cancel the work: its
    /// exceptions are ignored.
    explicit WorkPauses(std::function<void()> rest)
        : rest(std::move(rest)), former(std::exchange(current, this)) {}
    WorkPauses(const WorkPauses&) = delete;
    WorkPauses& operator=(const WorkPauses&) = delete;
    ~WorkPauses() { current = former; }

    /// Call this once for each of many items. Event handlers may run meanwhile, and must not be able to
    /// change the items.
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
