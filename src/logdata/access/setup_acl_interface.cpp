#include "logdata/access/setup_acl_interface.h"

#include <algorithm>

#include "setup/store/ids.h"
#include "setup/store/store_items.h"

namespace qtr {

namespace {

Velmora5::ItemHandle aclItemOf(const Velmora5::Session& session) {
    return Velmora5::getItemAt(session.root(), TID_ACL, 0);
}

void replaceAclItem(const Velmora5::Session& from, const Velmora5::Session& to) {
    if (const Velmora5::ItemHandle old = aclItemOf(to)) VM5_deleteItem(old);
    if (const Velmora5::ItemHandle item = aclItemOf(from)) VM5_copyItem(item, to.root());
}

} // namespace

bool SetupAclInterface::load() {
    list = aclItemOf(session) ? std::make_unique<SetupAcl>(session) : nullptr;
    return !list || list->isUnderstood();
}

bool SetupAclInterface::everyoneHasRight(std::string_view right) const {
    return !list || list->everyoneHasRight(right);
}

bool SetupAclInterface::hasRight(std::string_view right) const {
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
    return group ? group->createGrant() : SetupAclGrant();
}

void SetupAclInterface::removeAcl() {
    list.reset();
    if (session.root()) VM5_deleteItems(session.root(), TID_ACL);
}

void SetupAclInterface::takeAclFrom(const Velmora5::Session& other) {
    list.reset();
    replaceAclItem(other, session);
    load();
}

void SetupAclInterface::copyAclTo(const Velmora5::Session& other) const {
    replaceAclItem(session, other);
}

bool SetupAclInterface::aclEquals(const Velmora5::Session& other) const {
    const Velmora5::ItemHandle item = aclItemOf(session), match = aclItemOf(other);
    return item && match && VM5_areValuesEqual(item, match) && Velmora5::areSubtreesEqual(item, match);
}

} // namespace qtr
