#include "framework/services/work_pauses.h"

namespace quor {

void WorkPauses::restNow() noexcept {
    // Event handlers may run meanwhile, and must not pause this work.
    WorkPauses* const interrupted = std::exchange(current, nullptr);
    try {
        rest();
    } catch (...) { // the caller throws again later
    }
    current = interrupted;
}

} // namespace quor
