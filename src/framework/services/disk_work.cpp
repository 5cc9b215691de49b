#include "framework/services/disk_work.h"

namespace quor {

void DiskWork::run(const Work& work) {
    if (!current) return work();
    // Event handlers may run meanwhile, and must not use this runner.
    DiskWork* const interrupted = std::exchange(current, nullptr);
    try {
        interrupted->runner(work);
    } catch (...) {
        current = interrupted;
        throw;
    }
    current = interrupted;
}

} // namespace quor
