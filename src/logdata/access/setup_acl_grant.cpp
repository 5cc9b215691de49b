/*
 * Keeps the grants in one list for the process, with a mutex held while it is changed or copied.
 */
#include "logdata/access/setup_acl_grant.h"

#include <algorithm>

namespace qtr {

SetupAclGrantCache& SetupAclGrantCache::instance() {
    static SetupAclGrantCache cache;
    return cache;
}

void SetupAclGrantCache::add(const SetupAclGrant& grant) {
    const std::lock_guard lock(mutex);
    if (!grant.signature.empty() && std::ranges::find(obtained, grant) == obtained.end())
        obtained.push_back(grant);
}

std::vector<SetupAclGrant> SetupAclGrantCache::grants() const {
    const std::lock_guard lock(mutex);
    // Callers get a copy, so they can check grants without the lock.
    return obtained;
}

} // namespace qtr
