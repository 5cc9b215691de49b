#pragma once

#include "logdata/channels/fixed_rate_samples.h"
#include "logdata/channels/log_channel.h"

namespace qtr {

/// A channel that has sample times, but no values. Scripts can be computed at its times.
class NullChannel final : public FixedRateChannel<LogChannel> {
  public:
    /// Throws a quor::Exception for a variable rate.
    explicit NullChannel(const LogChannelInfoPtr& info);

    size_t readSamples(SampleBlock& block, uint64_t first) override;
};

} // namespace qtr
