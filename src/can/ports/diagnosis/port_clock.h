#pragma once

#include <chrono>
#include <cstdint>

namespace quor {

/// Gives the time for the reports of ports. Changes of the system's clock don't affect it. Any thread may
/// read it.
class PortClock {
  public:
    PortClock();

    /// Returns the time since midnight, local time, of the day on which the clock was made.
    int64_t microseconds() const;

  private:
    std::chrono::steady_clock::time_point midnight;
};

} // namespace quor
