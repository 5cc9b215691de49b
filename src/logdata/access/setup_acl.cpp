/*
 * Reads the groups of a store's access list into memory, and checks passwords, grants and rights
 * against these copies. A password that fits a group's stored verifier leads to a grant, whose
 * signature the group can later recompute without the password. Changes to a group go to the store
 * first and then to the copy. Each check on the whole list fails if its minimum version isn't
 * understood, and otherwise uses the first group that fits.
 */
#include "logdata/access/setup_acl.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/uuid.h"
#include "framework/services/base64.h"
#include "framework/services/digests.h"
#include "platform/user.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

namespace qtr {

using quor::String;

namespace {

constexpr const char* administratorName = "Administrator";
constexpr const char* everyoneName = "Everyone";

// Case is ignored, so "ADMINISTRATOR" is also the built-in group.
bool isSameName(const String& name, const char* builtInName) {
    return name.lower() == String(builtInName).lower();
}

/// Returns the first bytes of the text's SHA-256 digest, in Base64.
std::string digestText(std::string_view bytes, size_t length) {
    // `length` may be 32 at most, the size of the digest. The callers use multiples of 3, which
    // need no padding: 12 bytes give 16 characters and 24 give 32.
    const quor::Sha256::Value digest = quor::Sha256::of(bytes);
    return quor::base64Encode({reinterpret_cast<const char*>(digest.data()), length});
}

std::string makeNonce() {
    const quor::Uuid random = quor::Uuid::create();
    return digestText({reinterpret_cast<const char*>(random.bytes().data()), random.bytes().size()}, 12);
}

} // namespace

// The members are initialized in the order of their declaration, so `groupName` is ready when the
// two built-in flags are derived from it.
SetupAclGroup::SetupAclGroup(Velmora5::ItemHandle item)
    : item(item),
      groupName(Velmora5::getString(item, VID_NAME)),
      administrator(isSameName(groupName, administratorName)),
      everyone(isSameName(groupName, everyoneName)),
      enabled(Velmora5::getValueOr<bool>(item, VID_ENABLED, true)),
      verifier(Velmora5::getUtf8String(item, VID_PASSWORD)) {
    // If a permission is listed twice, the first entry counts. One without a value for "enabled"
    // is refused.
    for (const Velmora5::ItemHandle permission : Velmora5::ItemIterator(item, TID_PERMISSION))
        permissions.try_emplace(Velmora5::getUtf8String(permission, VID_NAME),
                                Velmora5::getValueOr<bool>(permission, VID_ENABLED, false));
}

void SetupAclGroup::requireEditable() const {
    if (isBuiltIn() || !item || VM5_isItemDetached(item)) throw quor::Exception("Invalid operation");
}

void SetupAclGroup::setName(const String& name) {
    requireEditable();
    // A built-in name would give the group every right, or give its rights to everybody.
    if (isSameName(name, administratorName) || isSameName(name, everyoneName))
        throw quor::Exception("Invalid operation");
    // The store is written first: if that throws, the copy in memory still matches it.
    Velmora5::setUtf8(item, VID_NAME, name.toUtf8());
    groupName = name;
}

void SetupAclGroup::setEnabled(bool isEnabled) {
    requireEditable();
    Velmora5::setValueT<bool>(item, VID_ENABLED, isEnabled);
    enabled = isEnabled;
}

bool SetupAclGroup::hasRight(std::string_view right) const {
    const auto permission = permissions.find(right);
    return administrator || (permission != permissions.end() && permission->second);
}

bool SetupAclGroup::checkPassword(std::string_view password) const {
    // "0$" SALT "$" HASH
    const size_t saltEnd = verifier.find('$', 2);
    // An empty password never fits, nor does any password if the group has no verifier in this
    // format or its salt is empty.
    if (password.empty() || !verifier.starts_with("0$") || saltEnd == verifier.npos || saltEnd == 2)
        return false;
    // For "0$ab$XYZ", the search from index 2 skips the first "$" and finds the one at 4. The salt
    // is then the 2 characters "ab", and the hash starts at 5. The digest is made from "ab:" and
    // the password.
    const std::string salt = verifier.substr(2, saltEnd - 2);
    return verifier.substr(saltEnd + 1) == digestText(salt + ":" + std::string(password), 24);
}

SetupAclGrant SetupAclGroup::createGrant() const {
    const std::string nonce = makeNonce(), group = groupName.toUtf8();
    return {nonce, group, signature(nonce, group)};
}

// The nonce and the name stand in front in plain text, followed by a digest that also covers the
// user's ID and the verifier. A grant thus stops fitting when the group's password is changed or
// another user presents it.
std::string SetupAclGroup::signature(const std::string& nonce, const std::string& group) const {
    const std::string user = std::to_string(platform::userId());
    return nonce + group + digestText(nonce + ":" + group + ":" + user + ":" + verifier, 24);
}

bool SetupAclGroup::verifyGrant(const SetupAclGrant& grant) const {
    // The name comes from the grant, not from the group, so grants survive a renaming. An empty
    // signature never fits, because a computed one contains at least the digest.
    return signature(grant.nonce, grant.group) == grant.signature;
}

SetupAclGroupTraits::SetupAclGroupTraits() {
    using quor::ValueRole;
    Column& column = columns.emplace_back();
    column.textGetter = &SetupAclGroup::name;
    column.flagsGetter = [](const SetupAclGroup& group) {
        return group.isBuiltIn() ? quor::ModelFlag::ReadOnlyCell : quor::ModelFlag::OrdinaryCell;
    };
    column.roleGetters[ValueRole::CheckState] = [](const SetupAclGroup& group) {
        return quor::Variant(group.isEnabled());
    };
    column.roleSetters[ValueRole::CheckState] = [](SetupAclGroup& group, const quor::Variant& value) {
        // Returning false refuses the edit quietly; `setEnabled` would throw for a built-in group.
        if (group.isBuiltIn()) return false;
        group.setEnabled(value.toBool());
        return true;
    };
    column.roleSetters[ValueRole::Text] = [](SetupAclGroup& group, const quor::Variant& value) {
        if (group.isBuiltIn()) return false;
        group.setName(value.toString());
        return true;
    };
}

SetupAcl::SetupAcl(const Velmora5::Session& session) : item(Velmora5::getItemAt(session.root(), TID_ACL, 0)) {
    if (!item) {
        // A new list gets version 0 for both values, so the test below accepts it.
        item = Velmora5::appendItem(session.root(), TID_ACL);
        for (const uint16_t version : {VID_API_VERSION, VID_MIN_API_VERSION})
            Velmora5::setValueT<uint16_t>(item, version, 0);
    }
    understood = Velmora5::getValueOr<uint16_t>(item, VID_MIN_API_VERSION, 0) == 0;
    for (const Velmora5::ItemHandle group : Velmora5::ItemIterator(item, TID_GROUP))
        list.append(SetupAclGroup(group));
    // This comes after reading, so that just the missing built-in groups are added. They start
    // without a password or permissions.
    if (!findGroup(&SetupAclGroup::isAdministrator)) addGroup(administratorName);
    if (!findGroup(&SetupAclGroup::isEveryone)) addGroup(everyoneName);
}

void SetupAcl::addGroup(const String& name) {
    const Velmora5::ItemHandle group = Velmora5::appendItem(item, TID_GROUP);
    Velmora5::setUtf8(group, VID_NAME, name.toUtf8());
    Velmora5::setValueT<bool>(group, VID_ENABLED, true);
    // The constructor copies the values of the item, so they must be written before.
    list.append(SetupAclGroup(group));
}

template <class Condition>
const SetupAclGroup* SetupAcl::findGroup(const Condition& condition) const {
    // `find_if` invokes the condition, so member functions such as `isEveryone` work as well as
    // lambdas. The result points into the list: don't keep it when groups are added or erased.
    const auto found = std::ranges::find_if(list.rows(), condition);
    return found == list.rows().end() ? nullptr : &*found;
}

bool SetupAcl::everyoneHasRight(std::string_view right) const {
    const SetupAclGroup* const everyone = findGroup(&SetupAclGroup::isEveryone);
    return isUnderstood() && everyone && everyone->hasRight(right);
}

const SetupAclGroup* SetupAcl::groupOfGrant(const SetupAclGrant& grant) const {
    if (!isUnderstood()) return nullptr;
    return findGroup([&](const SetupAclGroup& group) { return group.verifyGrant(grant); });
}

const SetupAclGroup* SetupAcl::groupForPassword(std::string_view password) const {
    if (!isUnderstood()) return nullptr;
    return findGroup([&](const SetupAclGroup& group) { return group.checkPassword(password); });
}

bool SetupAcl::hasRight(std::string_view right, const SetupAclGrant& grant) const {
    const SetupAclGroup* const group = groupOfGrant(grant);
    return group && group->hasRight(right);
}

} // namespace qtr
