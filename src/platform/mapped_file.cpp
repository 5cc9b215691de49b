/*
 * Maps a part of a file with `mmap` for as long as the view lives. A null `address` marks a
 * moved-from view, which has nothing to release.
 */
#include "platform/mapped_file.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <utility>

namespace platform {

MappedView::MappedView(const File& file, std::int64_t offset, std::size_t length, MappingMode mode)
    : length(length), isShared(mode == MappingMode::Write) {
    const int protection = mode == MappingMode::Read ? PROT_READ : PROT_READ | PROT_WRITE;
    // Both writing modes may change the memory, but `MAP_PRIVATE` gives the view its own copy of
    // each changed page.
    const int sharing = mode == MappingMode::CopyOnWrite ? MAP_PRIVATE : MAP_SHARED;
    void* const mapped = mmap(nullptr, length, protection, sharing, file.descriptor(), offset);
    if (mapped == MAP_FAILED) throw std::system_error(errno, std::generic_category());
    address = static_cast<std::byte*>(mapped);
}

MappedView::MappedView(MappedView&& other) noexcept
    : address(std::exchange(other.address, nullptr)), length(other.length), isShared(other.isShared) {}

MappedView& MappedView::operator=(MappedView&& other) noexcept {
    // The old mapping moves to `other` and stays mapped until `other` is destroyed.
    std::swap(address, other.address);
    std::swap(length, other.length);
    std::swap(isShared, other.isShared);
    return *this;
}

MappedView::~MappedView() {
    if (!address) return;
    // Must come before `munmap`, after which the range is no longer valid.
    if (isShared) msync(address, length, MS_SYNC);
    munmap(address, length);
}

std::size_t MappedView::granularity() {
    static const auto size = static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
    return size;
}

} // namespace platform
