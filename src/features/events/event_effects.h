#pragma once

#include <cstdint>
#include <span>

#include "framework/base/string.h"

struct DisplayTypeInfo;

// The words of events: when a key fires in some way, an effect follows. Setups hold these numbers, and may
// hold others, which have no names.

/// The buttons of a display, and the keys that mean something else. Keys from 100 on are raised by channels.
namespace EventKey {
inline constexpr uint8_t Reset = 1;
inline constexpr uint8_t Select = 2;
inline constexpr uint8_t Down = 4;
inline constexpr uint8_t Up = 5; ///< turns the pages where triggers hold for all screens
inline constexpr uint8_t FirstOfChannels = 100;
// Reserved where triggers hold for all screens
inline constexpr uint8_t AlarmPage = 100;
inline constexpr uint8_t OnChangePage = 101;
inline constexpr uint8_t None = 255;
} // namespace EventKey

/// How a key fires.
enum class EventKind : uint16_t {
    Click,
    LongClick,
    Hold,
    OutputEvent, ///< raised by a channel
    LongHold,
    None = 0xFFFF
};

/// What the display does then.
enum class EventEffectCode : uint8_t {
    Start,
    Stop,
    Reset,
    Increase,
    Decrease,
    RevertToSwitchScreen,
    OpenScreen,
    FirstMessage,
    NextMessage,
    LastMessage,
    PreviousMessage,
    DeleteCurrentMessage,
    DeleteAllMessages,
    TextMessageUp,
    TextMessageDown,
    TextMessageDelete,
    HideUrgentPanel,
    Toggle,
    AnalogueCalMode,
    StopUntilReset,
    IncrementDay,
    DecrementDay,
    MenuUp,
    MenuDown,
    MenuSelect,
    SetGSensorOffset,
    SetGSensorInstallation,
    BrightnessIncrease,
    BrightnessDecrease,
    RevertToPreviousScreen,
    IncrementHour,
    DecrementHour,
    IncrementMinute,
    DecrementMinute,
    None = 255
};

/// As trigger selectors call them: "Up Button" and "Long Click".
quor::String buttonName(const DisplayTypeInfo& display, uint8_t key);
quor::String triggerKindName(EventKind kind);

/// As the list of actions calls them: "Up" and "long click". Empty for what has no name.
quor::String buttonKeyName(uint8_t key);
quor::String eventKindName(EventKind kind);
/// "Up long click".
quor::String buttonEventText(uint8_t key, EventKind kind);

/// Whether the effect is on the display itself. All others are on a channel.
bool isScreenEffect(EventEffectCode code);
/// "Lap Timer : start". The name is that of the channel, or of the screen that is opened.
quor::String effectText(EventEffectCode code, const quor::String& name);
/// What is offered for a channel with a sensor of a TID, in the order in which it is listed.
std::span<const EventEffectCode> effectsOfChannel(uint16_t sensorTid, const quor::String& channelName);
