#pragma once

#include <memory>
#include <optional>

#include "framework/base/uuid.h"
#include "platform/instance_lock.h"

namespace quor {

/// Finds out whether an earlier run of the program has crashed, so that its work can be recovered. Each
/// running instance has a line with its id in a common file, and holds a lock that is named after the id. A
/// line without a lock belongs to a run that crashed or was killed. Use each object on one thread only.
/// Several instances may run at the same time.
class ShutdownChecker {
  public:
    /// The file is created when it is first used.
    explicit ShutdownChecker(const String& path) : path(path) {}
    ShutdownChecker(const ShutdownChecker&) = delete;
    ShutdownChecker& operator=(const ShutdownChecker&) = delete;
    /// Removes the instance's line, since the program ends normally.
    ~ShutdownChecker() { unregisterInstance(); }

    /// Adds or removes this instance's line. Does nothing if the file stays locked for two seconds, or can't
    /// be written.
    void registerInstance();
    void unregisterInstance();

    /// Returns false if an earlier run has crashed. That run is then removed from the file, so that only this
    /// object keeps returning false. Returns true if the file can't be read.
    bool wasCleanShutdown();

  private:
    const String path;
    Uuid instance;
    std::unique_ptr<platform::InstanceLock> lock;
    std::optional<bool> answer;
};

} // namespace quor
