#include "framework/services/disk_work.h"

namespace quor {

void DiskWork::run(const Work& work) {
    if (!current) return work();
    DiskWork* const interrupted = std::exchange(current, nullptr); // what runs meanwhile has its own
    try {
        interrupted->runner(work);
    } catch (...) {
        current = interrupted;
        throw;
    }
    current = interrupted;
}

} // namespace quor
