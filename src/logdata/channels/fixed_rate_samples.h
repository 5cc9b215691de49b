#pragma once

#include <algorithm>
#include <optional>

#include "logdata/channels/log_channel_info.h"

namespace qtr {

/// The times of samples at a fixed rate, the first at 0. Without a period there are no samples.
struct FixedRateSamples {
    explicit FixedRateSamples(const LogChannelInfo& info)
        : period(periodNs(info.rate())), count(period > 0 ? info.sampleCount : 0) {}

    const LogTime period;
    const uint64_t count;

    LogTime timeOf(uint64_t index) const { return LogTime(index * uint64_t(period)); }
    std::optional<uint64_t> find(LogTime time) const {
        return count != 0 && uint64_t(time / period) < count ? std::optional(uint64_t(time / period))
                                                             : std::nullopt;
    }
    /// Returns how many of the wanted samples exist.
    size_t countFrom(uint64_t first, size_t wanted) const {
        return first < count ? std::min(count - first, wanted) : 0;
    }
};

/// A channel with a fixed rate. The rate and the number of samples are taken from its first info.
template <class Channel>
class FixedRateChannel : public Channel {
  public:
    template <class... Arguments>
    explicit FixedRateChannel(Arguments&&... arguments)
        : Channel(std::forward<Arguments>(arguments)...), samples(*this->info()) {
        if (samples.count == this->info()->sampleCount) return;
        const std::shared_ptr<LogChannelInfo> empty = this->info()->copyForChange();
        empty->sampleCount = 0;
        this->setInfo(empty);
    }

    std::optional<uint64_t> findSample(LogTime time) override { return samples.find(time); }
    LogTime sampleTime(uint64_t index) override { return samples.timeOf(index); }
    LogTime endTime() override { return samples.timeOf(samples.count); }

  protected:
    const FixedRateSamples samples;
};

} // namespace qtr
