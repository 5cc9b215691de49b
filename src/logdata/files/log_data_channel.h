#pragma once

#include "logdata/channels/fixed_rate_samples.h"
#include "logdata/channels/log_channel.h"

namespace qtr {

class LogDataSource;

/// A recorded channel. It reads its samples from the data source, by its position there.
class LogDataChannel : public LogChannel {
  public:
    LogDataChannel(LogDataSource& source, const LogChannelInfoPtr& info, size_t position);

    size_t readSamples(SampleBlock& block, uint64_t first) override;
    std::optional<uint64_t> findSample(LogTime time) override;
    LogTime sampleTime(uint64_t index) override;
    LogTime endTime() override;

  private:
    LogDataSource& log;               ///< valid until the channel is closing
    const LogChannelInfoPtr original; ///< kept alive for the infos that are derived from it
    const size_t position;
};

/// A recorded channel with a fixed rate, which computes the times of its samples.
class LogDataChannelFixedRate final : public FixedRateChannel<LogDataChannel> {
  public:
    /// Throws a quor::Exception for a variable rate.
    LogDataChannelFixedRate(LogDataSource& source, const LogChannelInfoPtr& info, size_t position);

    size_t readSamples(SampleBlock& block, uint64_t first) override {
        return first < samples.count ? LogDataChannel::readSamples(block, first) : 0;
    }
};

} // namespace qtr
