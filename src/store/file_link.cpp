#include "store/file_link.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

namespace Velmora5 {

std::unique_ptr<FileLink> FileLink::open(const std::string& utf8Name) {
    const int descriptor = ::open(utf8Name.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) throw FileError(errno == ENOENT ? VM5_ERROR_FILE_NOT_FOUND : VM5_ERROR_FILE_ACCESS);
    return std::unique_ptr<FileLink>(new FileLink(descriptor));
}

FileLink::~FileLink() {
    ::close(descriptor);
}

void FileLink::read(uint64_t offset, void* destination, uint64_t length) const {
    auto* next = static_cast<uint8_t*>(destination);
    while (length > 0) {
        const ssize_t count = ::pread(descriptor, next, length, static_cast<off_t>(offset));
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) throw FileError();
        next += count;
        offset += count;
        length -= count;
    }
}

} // namespace Velmora5
