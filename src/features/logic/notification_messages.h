#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "setup/model/setup_item.h"
#include "setup/store/ids.h"

/// The messages of a notification channel, by their positions from 0, and the times for which they are shown.
/// The texts are entries of the channel's sensor. The inputs are references of entries of the channel's own
/// item, which hold their message's position: this keeps both in step.
///
/// It names the channel, and reads all else from the setup. A position without a message reads as empty and
/// takes nothing. Each change is one undo step, in which the channel gets a sensor of its own if it shared
/// one, and its entries are mended; what is so already makes none.
class NotificationMessages {
  public:
    enum class Text : uint16_t {
        Label = VID_VARSTR,
        Format = VID_FORMAT ///< of the value in the label
    };
    enum class Input : uint16_t {
        Condition = RID_MESSAGE_CONDITION, ///< the message is shown while this channel is on
        Label = RID_INPUT                  ///< whose value stands in the label
    };
    enum class Time : uint16_t { On = VID_ON_TIME, Off = VID_OFF_TIME, MinimumOn = VID_MIN };

    /// Null has no messages.
    explicit NotificationMessages(quor::RCPtr<SetupItem> channelItem = {})
        : channel(std::move(channelItem)) {}

    uint32_t count() const;
    /// Null past the end.
    quor::RCPtr<SetupItem> messageAt(uint32_t position) const;

    quor::String text(uint32_t position, Text which) const;
    void setText(uint32_t position, Text which, const quor::String& newText) const;

    /// The item of a channel; null without one.
    quor::RCPtr<SetupItem> input(uint32_t position, Input which) const;
    /// Nothing happens for null, and for the notification channel itself.
    void setInput(uint32_t position, Input which, const quor::RCPtr<SetupItem>& newInput) const;

    double seconds(Time which) const;
    /// Rounded to milliseconds, and limited to what a display holds.
    void setSeconds(Time which, double newSeconds) const;

    /// A new last one; null without a sensor.
    quor::RCPtr<SetupItem> addMessage() const;
    /// The others keep their inputs.
    void removeMessages(std::vector<uint32_t> positions) const;

    /// Leaves the channel one entry for each message, in their order. Belongs to the caller's undo step.
    void repairEntries() const;

  private:
    void edit(const quor::String& stepName, const std::function<void(SetupItem& sensor)>& change) const;
    quor::String namedStep(const char* text) const;

    quor::RCPtr<SetupItem> channel;
};
