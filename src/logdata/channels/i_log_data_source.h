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

/// A log, as its channels and the scripts that read them know it: what they ask of it, and what they tell it.
/// Any thread may call.
class ILogDataSource : public quor::RCObject {
  public:
    /// Null without one.
    virtual LogDataSourceHost* host() const = 0;
    /// Whether this thread has locked it exclusively: then it takes no channel's lock.
    virtual bool isLockedHere() const = 0;
    virtual quor::String path() const = 0;
    virtual std::shared_ptr<const MathInfo> mathInfo() const = 0;
    virtual std::shared_ptr<const quor::units::UnitSystem> unitSystem() const = 0;
    /// From its start to its end.
    virtual LogTime length() const = 0;
    /// May be null.
    virtual std::shared_ptr<const LogDataLapInfo> currentLapInfo() const = 0;

    virtual std::vector<quor::RCPtr<LogChannel>> channels() const = 0;
    /// By its exact name or its `idText`. These four answer null where there is none.
    virtual quor::RCPtr<LogChannel> findChannel(const quor::String& name) const = 0;
    virtual quor::RCPtr<LogChannel> findChannelByGuid(const quor::Uuid& id) const = 0;
    virtual quor::RCPtr<LogChannel> distanceChannel() const = 0;
    /// The recorded one that tells time best.
    virtual quor::RCPtr<LogChannel> finestChannel() const = 0;
    /// For channels that others make.
    virtual void addChannel(const quor::RCPtr<LogChannel>& channel) = 0;
    virtual void removeChannel(const quor::RCPtr<LogChannel>& channel) = 0;

    /// These two tell the host.
    virtual void notifyChannelChanged(LogChannel& channel) = 0;
    virtual void notifyUnitsChanged(LogChannel& channel) = 0;

    /// What the LimitsScheduler does for a channel. It finds nothing while the source rests.
    virtual void startLimits(LogChannel& channel) = 0;
    virtual void stopLimits(LogChannel& channel) = 0;
    virtual void prioritiseLimits(LogChannel& channel) = 0;
};

} // namespace qtr
