/*
 * Computes limits in one pass, without storing the values. Each finite value updates the range,
 * the running mean, the sum of squared deviations and the number of decimals.
 */
#include "logdata/channels/channel_statistics.h"

#include <algorithm>
#include <cmath>

namespace qtr {

void DecimalsTracker::add(double value) {
    if (divisor < 2 || value == last || !std::isfinite(value)) return;
    last = value;
    const double magnitude = std::abs(value);
    if (magnitude > 1e-12 && magnitude < 1e-8) divisor = 0;
    // Rounds, since the fraction of 1.2 is a little less than 0.2, and would seem to need eight decimals.
    const auto digits = uint32_t(std::round((magnitude - std::floor(magnitude)) * 1e8));
    // For 1.25, `digits` is 25,000,000. Two steps bring the divisor to 1,000,000, which divides
    // it, so `count` is 2.
    for (; divisor > 1 && digits % divisor != 0; divisor /= 10) ++count;
}

void ChannelStatistics::add(double value) {
    if (!std::isfinite(value)) return;
    range = ++count == 1 ? ChannelRange{value, value}
                         : ChannelRange{std::min(range.minimum, value), std::max(range.maximum, value)};
    const double difference = value - mean;
    mean += difference / double(count);
    // Uses the mean before and after the update: 2 and 4 give 0 + 2 · 1 = 2, so the deviation is
    // 1.
    squaredDeviations += difference * (value - mean);
    decimals.add(value);
}

ChannelLimits ChannelStatistics::limits() const {
    return {range, mean, count == 0 ? 0 : std::sqrt(squaredDeviations / double(count)), decimals.decimals()};
}

} // namespace qtr
