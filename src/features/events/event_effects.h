#pragma once

#include <cstdint>
#include <span>

#include "framework/base/string.h"

struct DisplayTypeInfo;

// When a key fires, the display runs an effect. Setups store the numbers below.

/// The keys of the display's buttons. Keys from 100 on are raised by channels.
namespace EventKey {
inline constexpr uint8_t Reset = 1;
inline constexpr uint8_t Select = 2;
inline constexpr uint8_t Down = 4;
inline constexpr uint8_t Up = 5; ///< the page button on some displays
inline constexpr uint8_t FirstOfChannels = 100;
// Reserved on displays whose triggers apply to all screens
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

/// What the display does when a key fires.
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

/// Return the names that trigger selectors show: "Up Button" and "Long Click".
quor::String buttonName(const DisplayTypeInfo& display, uint8_t key);
quor::String triggerKindName(EventKind kind);

/// Return the names that the list of actions shows: "Up" and "long click". Empty if there is no name.
quor::String buttonKeyName(uint8_t key);
quor::String eventKindName(EventKind kind);
/// Returns a text such as "Up long click".
quor::String buttonEventText(uint8_t key, EventKind kind);

/// True if the effect changes the display itself. All others change a channel.
bool isScreenEffect(EventEffectCode code);
/// Returns a text such as "Lap Timer : start". `name` is the name of the channel or screen.
quor::String effectText(EventEffectCode code, const quor::String& name);
/// Returns the effects that users can choose for a channel with this type of sensor.
std::span<const EventEffectCode> effectsOfChannel(uint16_t sensorTid, const quor::String& channelName);
