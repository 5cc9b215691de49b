#pragma once

#include <memory>
#include <optional>

#include "framework/base/uuid.h"
#include "platform/instance_lock.h"

namespace quor {

/// Finds out whether an earlier run of the program has crashed, so that its work can be recovered. Each
/// running instance has a line with its id in a common file, and holds a lock that is named after the id. A
/// line without a lock belongs to a run that crashed or was killed.
class ShutdownChecker {
  public:
    explicit ShutdownChecker(const String& path) : path(path) {}
    ShutdownChecker(const ShutdownChecker&) = delete;
    ShutdownChecker& operator=(const ShutdownChecker&) = delete;
    /// Removes the instance's line, since the program ends normally.
    ~ShutdownChecker() { unregisterInstance(); }

    /// Adds or removes this instance's line. Failures are ignored.
    void registerInstance();
    void unregisterInstance();

    /// Returns false if an earlier run has crashed. Each crash is reported to one instance only.
    bool wasCleanShutdown();

  private:
    const String path;
    Uuid instance;
    std::unique_ptr<platform::InstanceLock> lock;
    std::optional<bool> answer;
};

} // namespace quor
