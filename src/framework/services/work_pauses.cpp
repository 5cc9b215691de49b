#include "framework/services/work_pauses.h"

namespace quor {

void WorkPauses::restNow() noexcept {
    // Event handlers may run meanwhile, and must not call `rest` again.
    WorkPauses* const interrupted = std::exchange(current, nullptr);
    try {
        rest();
    } catch (...) { // `rest` can't cancel the work
    }
    current = interrupted;
}

} // namespace quor
