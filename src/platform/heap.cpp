#include "platform/heap.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

namespace platform {

void useLargePages() {
    // The allocator only asks for them when a variable of the environment tells it so before the start. So it
    // gets all its room at once, which costs nothing until it is used. Setting one of these limits ends its
    // own choice of the others.
    constexpr int room = 256 << 20, largestBlock = 32 << 20, usualStep = 128 << 10;
    mallopt(M_MMAP_THRESHOLD, largestBlock);
    mallopt(M_TRIM_THRESHOLD, 2 * room);
    mallopt(M_TOP_PAD, room);
    const auto begin = reinterpret_cast<uintptr_t>(sbrk(0));
    void* volatile block = std::malloc(largestBlock / 2);
    const auto end = reinterpret_cast<uintptr_t>(sbrk(0));
    std::free(block);
    mallopt(M_TOP_PAD, usualStep);

    const auto pageSize = static_cast<uintptr_t>(sysconf(_SC_PAGESIZE));
    const uintptr_t first = (begin + pageSize - 1) / pageSize * pageSize;
    if (end > first) madvise(reinterpret_cast<void*>(first), end - first, MADV_HUGEPAGE);
}

} // namespace platform
