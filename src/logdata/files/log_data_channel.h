#pragma once

#include "logdata/channels/fixed_rate_samples.h"
#include "logdata/channels/log_channel.h"

namespace qtr {

class LogDataSource;

/// A channel that was recorded: its data source has the samples, and knows it by a position. Its cache time
/// is that of the log's file.
class LogDataChannel : public LogChannel {
  public:
    LogDataChannel(LogDataSource& source, const LogChannelInfoPtr& info, size_t position);

    size_t readSamples(SampleBlock& block, uint64_t first) override;
    std::optional<uint64_t> findSample(LogTime time) override;
    LogTime sampleTime(uint64_t index) override;
    LogTime endTime() override;

  private:
    LogDataSource& log;               ///< until it is closing
    const LogChannelInfoPtr original; ///< the infos that are derived from it know this one
    const size_t position;
};

/// One that computes its times.
class LogDataChannelFixedRate final : public FixedRateChannel<LogDataChannel> {
  public:
    /// Throws a quor::Exception for a variable rate.
    LogDataChannelFixedRate(LogDataSource& source, const LogChannelInfoPtr& info, size_t position);

    size_t readSamples(SampleBlock& block, uint64_t first) override {
        return first < samples.count ? LogDataChannel::readSamples(block, first) : 0;
    }
};

} // namespace qtr
