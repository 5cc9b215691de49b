#pragma once

#include <functional>
#include <utility>

namespace quor {

/// Keeps the windows responsive while work on the main thread waits for a disk. The code that begins the work
/// creates a DiskWork object. The work itself passes its disk accesses to `run`.
class DiskWork {
  public:
    using Work = std::function<void()>;

    /// As long as this object exists, `runner` does the work that this thread passes to `run`. The runner
    /// must wait until the work has ended, and pass on its exceptions.
    explicit DiskWork(std::function<void(const Work& work)> runner)
        : runner(std::move(runner)), former(std::exchange(current, this)) {}
    DiskWork(const DiskWork&) = delete;
    DiskWork& operator=(const DiskWork&) = delete;
    ~DiskWork() { current = former; }

    /// Passes the work to the runner of this thread. Without a runner, calls the work directly.
    static void run(const Work& work);

  private:
    static inline thread_local DiskWork* current = nullptr;
    const std::function<void(const Work& work)> runner;
    DiskWork* const former;
};

} // namespace quor
