#pragma once

#include <cstdint>

#include "logdata/channels/log_channel_fields.h"

namespace qtr {

/// Finds how many decimals values need.
class DecimalsTracker {
  public:
    void add(double value);
    /// -1 for more than seven.
    int32_t decimals() const { return divisor < 2 ? -1 : count; }

  private:
    double last = 0;
    uint32_t divisor = 100'000'000;
    int32_t count = 0;
};

/// Range, mean and deviation of values. Those that aren't finite don't count.
class ChannelStatistics {
  public:
    void add(double value);
    /// All 0 without a value.
    ChannelLimits limits() const;

  private:
    uint64_t count = 0;
    ChannelRange range;
    double mean = 0, squaredDeviations = 0;
    DecimalsTracker decimals;
};

} // namespace qtr
