#pragma once

#include <mutex>
#include <shared_mutex>

#include "framework/base/exception.h"

namespace quor {

class RwMutexRecursiveLockException : public Exception {
    using Exception::Exception;
};

/// A mutex for many readers or one writer. New readers wait behind a waiting writer, so that it isn't locked
/// out. A thread that locks the mutex again gets an RwMutexRecursiveLockException.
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

    std::mutex entrance; ///< a waiting writer holds it, so that new readers wait too
    std::shared_mutex mutex;
};

/// A shared lock that can be replaced by an exclusive one.
class RwMutex::UpgradableSharedLock {
  public:
    explicit UpgradableSharedLock(RwMutex& mutex) : shared(mutex), exclusive(mutex, std::defer_lock) {}

    /// Releases the shared lock before it takes the exclusive one: other threads may change data in between.
    void upgrade();
    bool isUpgraded() const { return exclusive.owns_lock(); }

  private:
    SharedLock shared;
    ExclusiveLock exclusive;
};

} // namespace quor
