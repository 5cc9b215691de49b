#include "platform/instance_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <string>
#include <utility>

#include "platform/system_error.h"

namespace platform {

namespace {

/// Returns a lock for a whole file. With F_OFD_SETLK, it also works between two owners in one process.
struct flock wholeFile() {
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    return lock;
}

/// Returns false if the last owner has removed the opened file before it was locked.
bool isStillThere(int descriptor, const std::filesystem::path& file) {
    struct stat own = {}, present = {};
    return fstat(descriptor, &own) == 0 && stat(file.c_str(), &present) == 0 &&
           own.st_dev == present.st_dev && own.st_ino == present.st_ino;
}

} // namespace

InstanceLock::InstanceLock(std::filesystem::path path) : file(std::move(path)) {
    for (;;) {
        const int opened = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (opened < 0) throwSystemError();
        struct flock lock = wholeFile();
        const bool isLocked = fcntl(opened, F_OFD_SETLK, &lock) == 0;
        if (isLocked && isStillThere(opened, file)) {
            descriptor = opened;
            return;
        }
        close(opened);
        if (!isLocked) return;
    }
}

InstanceLock::~InstanceLock() {
    if (!isOwned()) return;
    unlink(file.c_str());
    close(descriptor);
}

bool InstanceLock::isHeld(const std::filesystem::path& file) {
    // The file may have been replaced by a pipe, which must not make this wait, or by a socket (ENXIO).
    const int opened = open(file.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (opened < 0 && (errno == ENOENT || errno == ENXIO)) return false;
    if (opened < 0) throwSystemError();
    struct flock lock = wholeFile();
    const int result = fcntl(opened, F_OFD_GETLK, &lock);
    const int code = errno;
    close(opened);
    if (result != 0) throwSystemError(code);
    return lock.l_type != F_UNLCK;
}

namespace {

int openFolder(const std::filesystem::path& folder) {
    return open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
}

} // namespace

FolderClaim::FolderClaim(const std::filesystem::path& folder) : descriptor(openFolder(folder)) {
    if (descriptor >= 0) flock(descriptor, LOCK_SH | LOCK_NB);
}

FolderClaim::~FolderClaim() {
    if (descriptor >= 0) close(descriptor);
}

std::filesystem::path FolderClaim::ownFolder() const {
    struct stat status = {};
    const bool isOwn = descriptor >= 0 && fstat(descriptor, &status) == 0 && status.st_uid == geteuid();
    return isOwn ? "/proc/self/fd/" + std::to_string(descriptor) : std::string();
}

bool FolderClaim::isHeld(const std::filesystem::path& folder) {
    const int opened = openFolder(folder);
    if (opened < 0) return false;
    const bool isHeld = flock(opened, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    close(opened);
    return isHeld;
}

} // namespace platform
