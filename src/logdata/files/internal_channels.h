#pragma once

#include "logdata/channels/fixed_rate_samples.h"
#include "logdata/channels/log_channel.h"
#include "logdata/files/log_data_source.h"

namespace qtr {

struct LogDataLapInfo;

/// A channel that every log has. Its values are computed from the time and the laps. Construct it only while
/// the data source is locked.
class InternalChannel : public FixedRateChannel<LogChannel> {
  public:
    size_t readSamples(SampleBlock& block, uint64_t first) final;

  protected:
    InternalChannel(LogDataSource& source, const LogChannelInfoPtr& info) : FixedRateChannel(info, &source) {}

  private:
    /// The laps may be null.
    virtual quor::TaggedNumber valueAt(LogTime time, const LogDataLapInfo* laps) const = 0;
};

/// ":Time": seconds since the start of the log.
class InternalChannelTime final : public InternalChannel {
  public:
    InternalChannelTime(LogDataSource& source, LogTime period);

  private:
    quor::TaggedNumber valueAt(LogTime time, const LogDataLapInfo*) const override { return secondsOf(time); }
};

/// ":LapTime": seconds since the start of the lap.
class InternalChannelLapTime final : public InternalChannel {
  public:
    InternalChannelLapTime(LogDataSource& source, LogTime period);

  private:
    quor::TaggedNumber valueAt(LogTime time, const LogDataLapInfo* laps) const override;
};

/// ":Lap": the number of the lap, from 0 on; -1 before the first lap, and without laps.
class InternalChannelLap final : public InternalChannel {
  public:
    InternalChannelLap(LogDataSource& source, LogTime period);

  private:
    quor::TaggedNumber valueAt(LogTime time, const LogDataLapInfo* laps) const override;
};

} // namespace qtr
