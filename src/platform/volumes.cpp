/*
 * Reads the system's mounts through GIO and sorts them into kinds. Network, optical and memory
 * file systems are told by the name of their type; for the rest, the kernel's mark on the disk
 * decides between removable and fixed. The list of volumes and the query for a single path share
 * this decision in `kindOf`. Each entry from GIO is owned by a `Mount`, which frees it.
 */
#include "platform/volumes.h"

#include <gio/gunixmounts.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <memory>
#include <string_view>

namespace platform {

namespace {

struct FreeMount {
    void operator()(GUnixMountEntry* mount) const { g_unix_mount_free(mount); }
};
using Mount = std::unique_ptr<GUnixMountEntry, FreeMount>;

constexpr std::string_view networkTypes[] = {
    "afs",   "ceph", "cifs", "davfs", "fuse.davfs2", "fuse.gvfsd-fuse", "fuse.sshfs", "glusterfs",
    "ncpfs", "nfs",  "nfs4", "smb3",  "smbfs"};
constexpr std::string_view opticalTypes[] = {"iso9660", "udf"};
constexpr std::string_view memoryTypes[] = {"ramfs", "tmpfs"};

template <std::size_t count>
bool contains(const std::string_view (&types)[count], std::string_view type) {
    return std::find(std::begin(types), std::end(types), type) != std::end(types);
}

/// True if the device is a removable disk, or a partition on one. The system marks only the disk.
bool isOnRemovableDisk(const char* device) {
    struct stat status = {};
    // A mount's source need not be a block device. Other sources, and those that can't be
    // examined, count as not removable.
    if (stat(device, &status) != 0 || !S_ISBLK(status.st_mode)) return false;
    const std::string number =
        std::to_string(major(status.st_rdev)) + ":" + std::to_string(minor(status.st_rdev));
    std::error_code error;
    // Leads to the real folder in the device tree, where a partition lies inside its disk. For
    // sdb1 this ends in "sdb/sdb1", which has no mark, so the parent "sdb" is asked next.
    const auto entry = std::filesystem::canonical("/sys/dev/block/" + number, error);
    for (const auto& disk : {entry, entry.parent_path()}) {
        char mark = 0;
        if (std::ifstream(disk / "removable") >> mark) return mark == '1';
    }
    return false;
}

VolumeKind kindOf(GUnixMountEntry* mount) {
    const std::string_view type = g_unix_mount_get_fs_type(mount);
    if (contains(networkTypes, type)) return VolumeKind::Network;
    if (contains(opticalTypes, type)) return VolumeKind::Optical;
    if (contains(memoryTypes, type)) return VolumeKind::Memory;
    return isOnRemovableDisk(g_unix_mount_get_device_path(mount)) ? VolumeKind::Removable : VolumeKind::Fixed;
}

std::string nameOf(GUnixMountEntry* mount) {
    char* const name = g_unix_mount_guess_name(mount);
    // Copied first, since the text from GIO belongs to the caller and is freed below.
    const std::string text = name;
    g_free(name);
    return text;
}

} // namespace

std::vector<Volume> mountedVolumes() {
    std::vector<Volume> volumes;
    GList* const mounts = g_unix_mounts_get(nullptr);
    for (GList* entry = mounts; entry; entry = entry->next) {
        // Takes ownership before the filter, so that skipped entries are freed too. `g_list_free`
        // frees only the list itself.
        const Mount mount(static_cast<GUnixMountEntry*>(entry->data));
        if (!g_unix_mount_guess_should_display(mount.get())) continue;
        volumes.push_back(
            {g_unix_mount_get_mount_path(mount.get()), nameOf(mount.get()), kindOf(mount.get())});
    }
    g_list_free(mounts);
    return volumes;
}

VolumeKind volumeKindAt(const std::filesystem::path& path) {
    std::error_code error;
    std::filesystem::path existing = std::filesystem::absolute(path, error);
    // Climbs to the nearest folder that exists: "/media/stick/new/a.txt" becomes "/media/stick" if
    // "new" is missing. The root has no relative part, which ends the loop at the latest.
    while (!std::filesystem::exists(existing, error) && existing.has_relative_path())
        existing = existing.parent_path();
    const Mount mount(g_unix_mount_for(existing.c_str(), nullptr));
    // In a sandbox with its own root folder, that folder isn't a mount.
    return mount ? kindOf(mount.get()) : VolumeKind::Fixed;
}

} // namespace platform
