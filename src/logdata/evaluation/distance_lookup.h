#pragma once

#include "logdata/channels/log_data_lap_info.h"
#include "logdata/channels/math_channel_reader.h"

namespace qtr {

/// Between times and the metres of a distance channel. Without a channel, or with one that is closing, all
/// answers are 0. One thread uses it at a time.
class DistanceLookup {
  public:
    /// The channel may be null.
    void bind(const quor::RCPtr<LogChannel>& channel);
    const quor::RCPtr<LogChannel>& channel() const { return byTime.channel(); }

    /// Beyond the samples, that of the nearer end.
    double distanceAt(LogTime time);
    LogTime timeAtDistance(double metres);
    /// Finds when each lap is that many metres from its start. Without a channel there are no such points.
    void setReferencePoints(LogDataLapInfo& info, std::span<const double> metres);

  private:
    bool isUsable() const;

    MathChannelReader byTime, byDistance;
};

} // namespace qtr
