#include "framework/services/work_pauses.h"

namespace quor {

void WorkPauses::restNow() noexcept {
    WorkPauses* const interrupted = std::exchange(current, nullptr); // what runs meanwhile isn't this work
    try {
        rest();
    } catch (...) { // told again
    }
    current = interrupted;
}

} // namespace quor
