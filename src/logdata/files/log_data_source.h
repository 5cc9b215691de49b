#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "framework/base/rc_object.h"
#include "framework/base/uuid.h"
#include "logdata/channels/rw_mutex.h"
#include "logdata/channels/time_span.h"

namespace quor::units {
class UnitSystem;
}

namespace qtr {

class LogChannel;
class LogDataSourceHost;
struct LogDataLapInfo;
struct MathInfo;
struct SampleBlock;

/// The content of one log, as its channels and their scripts see it. Any thread may call.
///
/// Compiled scripts hold their source, so its owner calls `retireChannels` before letting go of it.
class LogDataSource : public quor::RCObject {
  public:
    struct Info {
        uint64_t channelCount = 0;
        uint64_t outputCount = 0; ///< the maths channels that its file holds
        LogTime duration = 0;
        uint8_t lapBeacon = 255; ///< 255 for none
    };

    /// The host may be null.
    explicit LogDataSource(LogDataSourceHost* host) : owner(host) {}

    LogDataSourceHost* host() const { return owner; }
    /// Who holds it exclusively takes no channel's lock.
    quor::RwMutex& mutex() const { return lock; }
    /// These are the host's; without one they are empty.
    quor::String path() const;
    std::shared_ptr<const MathInfo> mathInfo() const;
    /// That of `mathInfo`, or else the program's.
    std::shared_ptr<const quor::units::UnitSystem> unitSystem() const;

    /// For who holds the lock; `getSummary` takes it.
    virtual Info info() const = 0;
    Info getSummary() const;
    /// May be null.
    virtual std::shared_ptr<const LogDataLapInfo> currentLapInfo() const;

    // What LogChannel tells, for the recorded channel at a position.

    virtual size_t readSamples(size_t position, SampleBlock& block, uint64_t first) = 0;
    virtual std::optional<uint64_t> findSample(size_t position, LogTime time) = 0;
    virtual LogTime sampleTime(size_t position, uint64_t index) = 0;
    virtual LogTime endTime(const LogChannel& channel) = 0;

    virtual std::vector<quor::RCPtr<LogChannel>> channels() const = 0;
    /// By its exact name or its `idText`. These three answer null where there is none.
    virtual quor::RCPtr<LogChannel> findChannel(const quor::String& name) const = 0;
    virtual quor::RCPtr<LogChannel> findChannelByGuid(const quor::Uuid& id) const = 0;
    virtual quor::RCPtr<LogChannel> distanceChannel() const = 0;
    /// For channels that others make.
    virtual void addChannel(const quor::RCPtr<LogChannel>& channel) = 0;
    virtual void removeChannel(const quor::RCPtr<LogChannel>& channel) = 0;

    /// These two tell all channels, and then the host.
    void notifyChannelChanged(LogChannel& channel);
    void notifyUnitsChanged(LogChannel& channel);

    /// What the LimitsScheduler does for a channel.
    virtual void startLimits(LogChannel& channel);
    virtual void stopLimits(LogChannel& channel);
    virtual void prioritiseLimits(LogChannel& channel);

    /// Marks all channels as closing, waits until no limits thread reads one, and drops their programs. No
    /// lock may be held.
    void retireChannels();

  private:
    void tellChannels(LogChannel& changed);

    LogDataSourceHost* const owner;
    mutable quor::RwMutex lock;
};

} // namespace qtr
