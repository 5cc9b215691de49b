#pragma once

#include "logdata/channels/log_data_lap_info.h"
#include "logdata/channels/math_channel_reader.h"

namespace qtr {

/// Converts between times and distances, with a log's distance channel. Without a channel, or while it is
/// closing, all results are 0. Only one thread may use it at a time.
class DistanceLookup {
  public:
    /// The channel may be null.
    void bind(const quor::RCPtr<LogChannel>& channel);
    const quor::RCPtr<LogChannel>& channel() const { return byTime.channel(); }

    /// Returns metres. Outside of the samples, returns the distance at the nearer end.
    double distanceAt(LogTime time);
    LogTime timeAtDistance(double metres);
    /// Sets the reference points of all laps: the times at which the car has driven these `metres` of the
    /// lap. Without a channel, the laps have none.
    void setReferencePoints(LogDataLapInfo& info, std::span<const double> metres);

  private:
    bool isUsable() const;

    MathChannelReader byTime, byDistance;
};

} // namespace qtr
