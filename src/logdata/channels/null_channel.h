#pragma once

#include "logdata/channels/fixed_rate_samples.h"
#include "logdata/channels/log_channel.h"

namespace qtr {

/// Times without values, for a script to step through.
class NullChannel final : public FixedRateChannel<LogChannel> {
  public:
    /// Throws a quor::Exception for a variable rate.
    explicit NullChannel(const LogChannelInfoPtr& info);

    size_t readSamples(SampleBlock& block, uint64_t first) override;
};

} // namespace qtr
