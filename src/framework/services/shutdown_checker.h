#pragma once

#include <memory>
#include <optional>

#include "framework/base/uuid.h"
#include "platform/instance_lock.h"

namespace quor {

/// Knows whether an earlier run of the program has ended without closing, so that its work can be recovered.
/// Each running instance has a line in one file and holds a lock of that name; a line without a lock belongs
/// to a run that crashed or was killed. One thread uses this, the instances may run side by side.
class ShutdownChecker {
  public:
    /// The file is made with the first instance.
    explicit ShutdownChecker(const String& path) : path(path) {}
    ShutdownChecker(const ShutdownChecker&) = delete;
    ShutdownChecker& operator=(const ShutdownChecker&) = delete;
    /// An instance that ends by itself has closed.
    ~ShutdownChecker() { unregisterInstance(); }

    /// Both do nothing when the file stays locked for two seconds or can't be written.
    void registerInstance();
    void unregisterInstance();

    /// False when an earlier run has crashed. It is told once: the run is then forgotten, and this instance
    /// goes on answering the same. True when the file can't be read.
    bool wasCleanShutdown();

  private:
    const String path;
    Uuid instance;
    std::unique_ptr<platform::InstanceLock> lock;
    std::optional<bool> answer;
};

} // namespace quor
