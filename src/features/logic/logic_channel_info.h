#pragma once

#include <cstdint>

#include "setup/model/setup_item.h"

class Channel;

/// What a logic channel has beside its conditions: its latch and its delays. It names the channel, and reads
/// all else from the setup. Without a channel, or once that is removed, all is 0 and nothing is written.
///
/// Each change is one undo step; what is so already makes none. Times are rounded to milliseconds, and
/// limited to what the setup holds.
class LogicChannelInfo {
  public:
    static constexpr double longestTime = UINT32_MAX / 1000.0;
    static constexpr double longestPreDelay = UINT16_MAX / 1000.0;

    /// Throws quor::InternalException for a channel of another kind.
    explicit LogicChannelInfo(Channel* channel = nullptr);

    // All three are null when there is none.
    quor::RCPtr<SetupItem> channelItem() const { return item && item->isValid() ? item : nullptr; }
    /// The first condition, which holds both delays. Without one they can't be set.
    quor::RCPtr<SetupItem> timingItem() const;
    quor::String channelName() const;

    /// For how long the conditions must hold before the channel is on.
    double preDelaySeconds() const;
    void setPreDelayTime(double seconds) const;
    /// After which the channel triggers again; 0 for never.
    double retriggerSeconds() const;
    bool hasRetriggerTime() const { return retriggerSeconds() != 0; }
    void setRetriggerTime(double seconds) const;

    /// Whether the channel stays on once it has triggered.
    bool latch() const;
    void setLatch(bool latches) const;
    double latchTimeoutSeconds() const;
    void setLatchTimeout(double seconds) const;
    /// The item of the channel that opens the latch; null for none.
    quor::RCPtr<SetupItem> latchResetChannel() const;
    void setLatchResetChannel(const quor::RCPtr<SetupItem>& reset) const;

  private:
    template <class Stored>
    void setTiming(uint16_t vid, double seconds, const char* stepName) const;

    quor::RCPtr<SetupItem> item;
};
