#pragma once

#include <functional>
#include <utility>

namespace quor {

/// Lets the windows answer while the main thread waits for a disk, deep in other work. Whoever begins that
/// knows how; the work itself, some folders above, only says what any thread may do for it.
class DiskWork {
  public:
    using Work = std::function<void()>;

    /// While it lives, such work of this thread is run by this function, which returns when it has ended, and
    /// throws what it throws.
    explicit DiskWork(std::function<void(const Work& work)> runner)
        : runner(std::move(runner)), former(std::exchange(current, this)) {}
    DiskWork(const DiskWork&) = delete;
    DiskWork& operator=(const DiskWork&) = delete;
    ~DiskWork() { current = former; }

    /// Where nobody has said how, the caller does it.
    static void run(const Work& work);

  private:
    static inline thread_local DiskWork* current = nullptr;
    const std::function<void(const Work& work)> runner;
    DiskWork* const former;
};

} // namespace quor
