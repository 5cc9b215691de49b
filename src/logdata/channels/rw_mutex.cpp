/*
 * Locks in two stages: a thread passes `entrance`, then takes the shared mutex, and leaves
 * `entrance` once it has it. A list in each thread records its locks, which lets `refuseRecursion`
 * throw where the thread would otherwise block itself.
 */
#include "logdata/channels/rw_mutex.h"

#include <algorithm>
#include <thread>
#include <vector>

namespace quor {

namespace {

struct HeldMutex {
    const RwMutex* mutex;
    bool isExclusive;
};
thread_local std::vector<HeldMutex> heldMutexes;

auto findHeld(const RwMutex* mutex) {
    return std::ranges::find(heldMutexes, mutex, &HeldMutex::mutex);
}

} // namespace

void RwMutex::refuseRecursion() const {
    if (findHeld(this) == heldMutexes.end()) return;
    const auto thread = uint32_t(std::hash<std::thread::id>()(std::this_thread::get_id()));
    throw RwMutexRecursiveLockException(
        String("Recursive lock of RwMutex in thread 0x%0").arg(thread, 8, 16, '0'));
}

void RwMutex::lock() {
    refuseRecursion();
    // Noted before locking: if the list can't grow, no mutex stays locked.
    heldMutexes.push_back({this, true});
    const std::lock_guard waiting(entrance);
    mutex.lock();
}

void RwMutex::lock_shared() {
    refuseRecursion();
    heldMutexes.push_back({this, false});
    const std::lock_guard waiting(entrance);
    mutex.lock_shared();
}

void RwMutex::unlock() {
    // Must run in the thread that locked, as other threads' lists lack the entry.
    heldMutexes.erase(findHeld(this));
    mutex.unlock();
}

void RwMutex::unlock_shared() {
    heldMutexes.erase(findHeld(this));
    mutex.unlock_shared();
}

bool RwMutex::isHeldExclusivelyHere() const {
    const auto held = findHeld(this);
    return held != heldMutexes.end() && held->isExclusive;
}

void RwMutex::UpgradableSharedLock::upgrade() {
    if (isUpgraded()) return;
    // Must come first, or `lock` would find this thread's shared entry and throw.
    shared.unlock();
    exclusive.lock();
}

} // namespace quor
