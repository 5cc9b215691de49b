#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "setup/model/setup_item.h"
#include "setup/store/ids.h"

/// The messages of a notification channel, by their positions from 0, and the times for which they are shown.
/// The texts are stored in the channel's sensor, and the inputs in the channel's own item.
///
/// If a position has no message, getters return empty values and setters do nothing. Each change is one undo
/// step. If the channel shares its sensor, the change gives it a sensor of its own.
class NotificationMessages {
  public:
    enum class Text : uint16_t {
        Label = VID_VARSTR,
        Format = VID_FORMAT ///< the format of the value in the label
    };
    enum class Input : uint16_t {
        Condition = RID_MESSAGE_CONDITION, ///< the message is shown while this channel is on
        Label = RID_INPUT                  ///< the channel whose value is shown in the label
    };
    enum class Time : uint16_t { On = VID_ON_TIME, Off = VID_OFF_TIME, MinimumOn = VID_MIN };

    /// If the item is null, the list has no messages.
    explicit NotificationMessages(quor::RCPtr<SetupItem> channelItem = {})
        : channel(std::move(channelItem)) {}

    uint32_t count() const;
    /// Returns null if there is no such message.
    quor::RCPtr<SetupItem> messageAt(uint32_t position) const;

    quor::String text(uint32_t position, Text which) const;
    void setText(uint32_t position, Text which, const quor::String& newText) const;

    /// Returns an input's item; null if there is none.
    quor::RCPtr<SetupItem> input(uint32_t position, Input which) const;
    /// Does nothing for null, and for the notification channel itself.
    void setInput(uint32_t position, Input which, const quor::RCPtr<SetupItem>& newInput) const;

    double seconds(Time which) const;
    /// The time is limited to what a display can store.
    void setSeconds(Time which, double newSeconds) const;

    /// Appends a message. Returns null if there is no sensor.
    quor::RCPtr<SetupItem> addMessage() const;
    void removeMessages(std::vector<uint32_t> positions) const;

    /// Gives each message exactly one entry for its inputs, as a part of the caller's undo step.
    void repairEntries() const;

  private:
    void edit(const quor::String& stepName, const std::function<void(SetupItem& sensor)>& change) const;
    quor::String namedStep(const char* text) const;

    quor::RCPtr<SetupItem> channel;
};
