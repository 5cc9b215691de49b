#include "can/ports/diagnosis/port_clock.h"

#include <wx/datetime.h>

namespace quor {

PortClock::PortClock() {
    using namespace std::chrono;
    const wxDateTime::Tm local = wxDateTime::UNow().GetTm();
    midnight = steady_clock::now() -
               (hours(local.hour) + minutes(local.min) + seconds(local.sec) + milliseconds(local.msec));
}

int64_t PortClock::microseconds() const {
    using namespace std::chrono;
    return duration_cast<std::chrono::microseconds>(steady_clock::now() - midnight).count();
}

} // namespace quor
