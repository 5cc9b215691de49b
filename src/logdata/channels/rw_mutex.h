#pragma once

#include <mutex>
#include <shared_mutex>

#include "framework/base/exception.h"

namespace quor {

class RwMutexRecursiveLockException : public Exception {
    using Exception::Exception;
};

/// Admits many readers or one writer; readers can't keep a writer out for ever. A thread that holds it
/// already gets an RwMutexRecursiveLockException, and keeps what it holds.
class RwMutex {
  public:
    using SharedLock = std::shared_lock<RwMutex>;
    using ExclusiveLock = std::unique_lock<RwMutex>;
    class UpgradableSharedLock;

    void lock();
    void unlock();
    void lock_shared();
    void unlock_shared();

    bool isHeldExclusivelyHere() const;

  private:
    void refuseRecursion() const;

    std::mutex entrance; ///< a writer holds it while it waits
    std::shared_mutex mutex;
};

/// A reader that may have to write after all.
class RwMutex::UpgradableSharedLock {
  public:
    explicit UpgradableSharedLock(RwMutex& mutex) : shared(mutex), exclusive(mutex, std::defer_lock) {}

    /// Lets go in between: others may have changed anything meanwhile.
    void upgrade();
    bool isUpgraded() const { return exclusive.owns_lock(); }

  private:
    SharedLock shared;
    ExclusiveLock exclusive;
};

} // namespace quor
