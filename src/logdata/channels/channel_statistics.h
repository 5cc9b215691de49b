#pragma once

#include <cstdint>

#include "logdata/channels/log_channel_fields.h"

namespace qtr {

/// Finds how many decimals values need.
class DecimalsTracker {
  public:
    void add(double value);
    /// The number of decimals; -1 if a value needs more than seven.
    int32_t decimals() const { return divisor < 2 ? -1 : count; }

  private:
    double last = 0;
    uint32_t divisor = 100'000'000;
    int32_t count = 0;
};

/// Computes the range, mean and standard deviation of values. Ignores values that aren't finite.
class ChannelStatistics {
  public:
    void add(double value);
    /// Returns the results. All are 0 if no value was added.
    ChannelLimits limits() const;

  private:
    uint64_t count = 0;
    ChannelRange range;
    double mean = 0, squaredDeviations = 0;
    DecimalsTracker decimals;
};

} // namespace qtr
