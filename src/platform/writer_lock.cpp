/*
 * Holds a lock on a file beside the shared one until the object is destroyed, which closes the
 * descriptor and so frees the lock.
 */
#include "platform/writer_lock.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

#include "platform/file.h"

namespace platform {

WriterLock::WriterLock(const std::filesystem::path& file)
    : descriptor(open((file.string() + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (descriptor < 0) return;
    // The zeros matter: a length of 0 covers the whole file.
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    while (fcntl(descriptor, F_OFD_SETLKW, &lock) != 0)
        if (errno != EINTR) return;
    // Done only under the lock, as another writer's file could still be in progress otherwise.
    removeAbandonedFiles(file.parent_path(), file.filename().string());
}

WriterLock::~WriterLock() {
    if (descriptor >= 0) close(descriptor);
}

} // namespace platform
