#pragma once

#include <memory>
#include <vector>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"
#include "logdata/channels/time_span.h"

namespace quor {
class Uuid;
}

namespace quor::units {
class UnitSystem;
}

namespace qtr {

class LogChannel;
struct LogDataLapInfo;
class LogDataSourceHost;
struct MathInfo;

/// A log's interface for its channels, and for scripts that read them. Thread-safe.
class ILogDataSource : public quor::RCObject {
  public:
    /// Null if the log has no host.
    virtual LogDataSourceHost* host() const = 0;
    /// True if the calling thread has locked the log exclusively. Such a thread must not lock a channel.
    virtual bool isLockedHere() const = 0;
    virtual quor::String path() const = 0;
    virtual std::shared_ptr<const MathInfo> mathInfo() const = 0;
    virtual std::shared_ptr<const quor::units::UnitSystem> unitSystem() const = 0;
    /// The time from the log's start to its end.
    virtual LogTime length() const = 0;
    /// Null before the log has been opened.
    virtual std::shared_ptr<const LogDataLapInfo> currentLapInfo() const = 0;

    virtual std::vector<quor::RCPtr<LogChannel>> channels() const = 0;
    /// Returns the channel with this exact name or `idText`. This function and the next three return null if
    /// there is no such channel.
    virtual quor::RCPtr<LogChannel> findChannel(const quor::String& name) const = 0;
    virtual quor::RCPtr<LogChannel> findChannelByGuid(const quor::Uuid& id) const = 0;
    virtual quor::RCPtr<LogChannel> distanceChannel() const = 0;
    /// Returns the channel with the finest time steps among those that aren't calculated.
    virtual quor::RCPtr<LogChannel> finestChannel() const = 0;
    /// Adds a channel that the caller has made. `removeChannel` removes it again.
    virtual void addChannel(const quor::RCPtr<LogChannel>& channel) = 0;
    virtual void removeChannel(const quor::RCPtr<LogChannel>& channel) = 0;

    /// These two notify the host.
    virtual void notifyChannelChanged(LogChannel& channel) = 0;
    virtual void notifyUnitsChanged(LogChannel& channel) = 0;

    /// These call the LimitsScheduler.
    virtual void startLimits(LogChannel& channel) = 0;
    virtual void stopLimits(LogChannel& channel) = 0;
    virtual void prioritiseLimits(LogChannel& channel) = 0;
};

} // namespace qtr
