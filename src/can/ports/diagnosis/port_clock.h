#pragma once

#include <chrono>
#include <cstdint>

namespace quor {

/// The time of what ports report. It runs steadily from the time of day at which it was made, whatever
/// happens to the system's clock, and on past midnight. Any thread may read it.
class PortClock {
  public:
    PortClock();

    /// Since local midnight.
    int64_t microseconds() const;

  private:
    std::chrono::steady_clock::time_point midnight;
};

} // namespace quor
