#include "platform/file_rights.h"

#include <linux/posix_acl.h>
#include <linux/posix_acl_xattr.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <tuple>
#include <vector>

namespace platform {

namespace {

constexpr const char* listName = "system.posix_acl_access";

/// The permissions of one user, one group or all others. The system needs the entries sorted by their kinds.
struct Entry {
    std::uint16_t kind;
    std::uint16_t permissions;
    std::uint32_t id = std::uint32_t(ACL_UNDEFINED_ID);

    bool operator<(const Entry& other) const { return std::tie(kind, id) < std::tie(other.kind, other.id); }
    bool isLimitedByMask() const { return kind == ACL_USER || kind == ACL_GROUP_OBJ || kind == ACL_GROUP; }
};
static_assert(sizeof(Entry) == sizeof(posix_acl_xattr_entry));

using AccessList = std::vector<Entry>;

constexpr posix_acl_xattr_header header = {POSIX_ACL_XATTR_VERSION};

/// Returns the access list of a file. It is empty if the file has only the permissions in its mode.
AccessList readList(const std::filesystem::path& file) {
    const ssize_t size = lgetxattr(file.c_str(), listName, nullptr, 0);
    if (size <= ssize_t(sizeof header)) return {};
    std::vector<char> bytes(static_cast<std::size_t>(size));
    if (lgetxattr(file.c_str(), listName, bytes.data(), bytes.size()) != size) return {};
    AccessList list((bytes.size() - sizeof header) / sizeof(Entry));
    std::memcpy(list.data(), bytes.data() + sizeof header, list.size() * sizeof(Entry));
    return list;
}

bool writeList(int file, const AccessList& list) {
    std::vector<char> bytes(sizeof header + list.size() * sizeof(Entry));
    std::memcpy(bytes.data(), &header, sizeof header);
    std::memcpy(bytes.data() + sizeof header, list.data(), list.size() * sizeof(Entry));
    return fsetxattr(file, listName, bytes.data(), bytes.size(), 0) == 0;
}

AccessList listOfMode(mode_t mode) {
    const auto permissions = [mode](int shift) { return std::uint16_t(mode >> shift & 7); };
    return {{ACL_USER_OBJ, permissions(6)}, {ACL_GROUP_OBJ, permissions(3)}, {ACL_OTHER, permissions(0)}};
}

/// Returns a list that gives the same rights without a mask.
AccessList withoutMask(AccessList list) {
    const auto mask = std::ranges::find(list, ACL_MASK, &Entry::kind);
    if (mask == list.end()) return list;
    const std::uint16_t permissions = mask->permissions;
    list.erase(mask);
    for (Entry& entry : list)
        if (entry.isLimitedByMask()) entry.permissions &= permissions;
    return list;
}

/// Returns the permissions that everybody has, not counting the owner.
std::uint16_t sharedPermissions(const AccessList& list) {
    std::uint16_t shared = ACL_READ | ACL_WRITE | ACL_EXECUTE;
    for (const Entry& entry : list)
        if (entry.kind != ACL_USER_OBJ) shared &= entry.permissions;
    return shared;
}

void setEntry(AccessList& list, const Entry& wanted) {
    std::erase_if(list, [&](const Entry& entry) { return !(entry < wanted) && !(wanted < entry); });
    list.push_back(wanted);
}

std::uint16_t permissionsOf(const AccessList& list, std::uint16_t kind) {
    const auto entry = std::ranges::find(list, kind, &Entry::kind);
    return entry == list.end() ? std::uint16_t(0) : entry->permissions;
}

/// Returns the list for a file whose owner or group has changed. The former owner and group keep their
/// permissions. The given list must have no mask.
AccessList withFormerOwners(AccessList list, const struct stat& former, const struct stat& now) {
    if (former.st_uid != now.st_uid)
        setEntry(list, {ACL_USER, permissionsOf(list, ACL_USER_OBJ), former.st_uid});
    if (former.st_gid != now.st_gid) {
        const Entry forNewGroup{ACL_GROUP_OBJ, sharedPermissions(list)};
        setEntry(list, {ACL_GROUP, permissionsOf(list, ACL_GROUP_OBJ), former.st_gid});
        setEntry(list, forNewGroup);
    }
    std::uint16_t mask = 0;
    for (const Entry& entry : list)
        if (entry.isLimitedByMask()) mask |= entry.permissions;
    list.push_back({ACL_MASK, mask});
    std::ranges::sort(list, std::less());
    return list;
}

} // namespace

void copyRights(const std::filesystem::path& from, int to) {
    struct stat former = {}, now = {};
    if (lstat(from.c_str(), &former) != 0 || S_ISLNK(former.st_mode)) return;
    // Two calls, since a user who may not change the owner may still be able to change the group.
    std::ignore = fchown(to, former.st_uid, gid_t(-1));
    std::ignore = fchown(to, uid_t(-1), former.st_gid);
    if (fstat(to, &now) != 0) return;

    // Leaves out the permission to run the file as its owner, since a new owner hasn't given that permission.
    const mode_t mode = former.st_mode & 0777;
    const AccessList list = readList(from);
    const bool keepsGroup = former.st_gid == now.st_gid;
    // If the group is the same, the mode is enough.
    if (list.empty() && keepsGroup) {
        fremovexattr(to, listName); // the list that the new file got from its folder
        fchmod(to, mode);
        return;
    }
    const AccessList plain = list.empty() ? listOfMode(mode) : withoutMask(list);
    const bool keepsAll = keepsGroup && former.st_uid == now.st_uid;
    if (writeList(to, keepsAll ? list : withFormerOwners(plain, former, now))) return;
    const mode_t shared = sharedPermissions(plain);
    fchmod(to, (mode & 0700) | shared << 3 | shared);
}

} // namespace platform
