#include "platform/heap.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

namespace platform {

void useLargePages() {
    // The allocator uses large pages only if an environment variable was set before the program was started.
    // So this function makes the allocator reserve all its room at once, and then asks for large pages there.
    // Room that isn't used costs nothing. Setting one limit stops the allocator from adapting the others, so
    // all three are set.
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
