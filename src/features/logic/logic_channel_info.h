#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"

class Channel;

/// Reads and writes the latch and the delays of a logic channel. Without a channel, all values are 0 and
/// nothing is written.
///
/// Each change is one undo step. Times are limited to what a setup can store.
class LogicChannelInfo {
  public:
    static constexpr double longestTime = UINT32_MAX / 1000.0;
    static constexpr double longestPreDelay = UINT16_MAX / 1000.0;

    /// Throws quor::InternalException if the channel isn't a logic channel.
    explicit LogicChannelInfo(Channel* channel = nullptr);

    // These are null or empty if there is no channel.
    quor::RCPtr<SetupItem> channelItem() const { return item && item->isValid() ? item : nullptr; }
    /// Returns the first condition, which stores both delays.
    quor::RCPtr<SetupItem> timingItem() const;
    quor::String channelName() const;

    /// The time for which the conditions must be true before the channel is on.
    double preDelaySeconds() const;
    void setPreDelayTime(double seconds) const;
    /// The time after which the channel triggers again; 0 for never.
    double retriggerSeconds() const;
    bool hasRetriggerTime() const { return retriggerSeconds() != 0; }
    void setRetriggerTime(double seconds) const;

    /// True if the channel stays on once it has triggered.
    bool latch() const;
    void setLatch(bool latches) const;
    double latchTimeoutSeconds() const;
    void setLatchTimeout(double seconds) const;
    /// Returns the item of the channel that resets the latch; null for none.
    quor::RCPtr<SetupItem> latchResetChannel() const;
    void setLatchResetChannel(const quor::RCPtr<SetupItem>& reset) const;

  private:
    template <class Stored>
    void setTiming(uint16_t vid, double seconds, const char* stepName) const;

    quor::RCPtr<SetupItem> item;
};
