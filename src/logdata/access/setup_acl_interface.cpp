/*
 * Decides about rights by combining the access list that `load` has read with the grants cached
 * for the process. A null list stands for a log without restrictions, so each check tests for it
 * first.
 */
#include "logdata/access/setup_acl_interface.h"

#include <algorithm>

#include "setup/store/ids.h"
#include "setup/store/store_items.h"

namespace qtr {

bool SetupAclInterface::load() {
    // The list is looked up first because the constructor of `SetupAcl` would add one to a log
    // that has none.
    list = Velmora5::getItemAt(session.root(), TID_ACL, 0) ? std::make_unique<SetupAcl>(session) : nullptr;
    return !list || list->isUnderstood();
}

bool SetupAclInterface::everyoneHasRight(std::string_view right) const {
    return !list || list->everyoneHasRight(right);
}

bool SetupAclInterface::hasRight(std::string_view right) const {
    // The grants are copied and checked only if the right isn't free for everyone. Without a list,
    // the first test is already true.
    return everyoneHasRight(right) ||
           std::ranges::any_of(SetupAclGrantCache::instance().grants(),
                               [&](const SetupAclGrant& grant) { return hasRight(right, grant); });
}

bool SetupAclInterface::hasRight(std::string_view right, const SetupAclGrant& grant) const {
    return !list || list->hasRight(right, grant);
}

bool SetupAclInterface::isAdministrator() const {
    if (!list) return true;
    for (const SetupAclGrant& grant : SetupAclGrantCache::instance().grants())
        if (const SetupAclGroup* const group = list->groupOfGrant(grant)) return group->isAdministrator();
    return false;
}

bool SetupAclInterface::isAdministrator(const SetupAclGrant& grant) const {
    const SetupAclGroup* const group = list ? list->groupOfGrant(grant) : nullptr;
    return !list || (group && group->isAdministrator());
}

SetupAclGrant SetupAclInterface::createGrant(std::string_view password) const {
    const SetupAclGroup* const group = list ? list->groupForPassword(password) : nullptr;
    // The empty grant has no signature, so no group accepts it.
    return group ? group->createGrant() : SetupAclGrant();
}

} // namespace qtr
