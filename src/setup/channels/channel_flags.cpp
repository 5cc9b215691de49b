/*
 * Derives a channel's flags from its stored settings, and tests such flags against the filter word
 * of a list. `computeChannelFlags` begins with the hidden and predefined bits; for an output it
 * adds bits from the output type, the sensor and the source behind any modifiers. The result isn't
 * stored here, so it must be computed again after the item has changed. `passesFilter` relies on
 * the bits from 0x100 upwards meaning the same in flags and filter words, while the low eight bits
 * of a filter word are switches with rules of their own.
 */
#include "setup/channels/channel_flags.h"

#include <algorithm>
#include <initializer_list>
#include <string>

#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;

namespace {

bool isOneOf(uint16_t tid, std::initializer_list<uint16_t> tids) {
    return std::ranges::find(tids, tid) != tids.end();
}

bool isTimer(uint16_t sensorTid) {
    return isOneOf(sensorTid, {TID_STOPWATCH, TID_JW_TIMER_SSR, TID_PERFORMANCE_TIMER});
}

bool isStateful(uint16_t sensorTid, const SetupItem& channel) {
    // Of the lap time sensors, only the channel with exactly this name counts, so a renamed
    // channel loses the flag.
    if (sensorTid == TID_LAP_TIME_SSR) return channel.getUtf8String(VID_NAME) == "Fastest Lap Time";
    return isOneOf(sensorTid, {TID_FUEL, TID_DIST_COUNTDOWN, TID_TIME_OF_DAY, TID_STOPWATCH,
                               TID_USER_MODIFIER, TID_JW99_DISTANCE, TID_FREEZE, TID_HISTORY_STRING,
                               TID_TXT_MSG_SSR, TID_TOGGLE_SSR, TID_JW_TIMER_SSR, TID_MENU_SSR});
}

/// Returns the flag for sensors whose channels aren't ordinary values.
ChannelFlags flagOfSpecialSensor(uint16_t sensorTid) {
    switch (sensorTid) {
        case TID_BITMAP_SEL:
            return ChannelFlag::BitmapSelector;
        case TID_ALARM:
            return ChannelFlag::Alarm;
        case TID_ON_CHANGE:
            return ChannelFlag::OnChange;
        case TID_ERROR_STRING:
            return ChannelFlag::ErrorText;
        case TID_CAN_OUTPUT_SSR:
        case TID_CAN_TRANSMIT:
            return ChannelFlag::CanTransmit;
        default:
            // 0 stands for an ordinary sensor, on which `isValueChannel` relies. A timer yields
            // two bits, so comparing the result with `Timer` alone would fail.
            return isTimer(sensorTid) ? ChannelFlag::Timer | ChannelFlag::Time : 0;
    }
}

bool isValueChannel(const SetupItem& channel, uint16_t sensorTid) {
    if (channel.getBool(VID_AUTO, false)) return false;
    // Decided before the general rule below, which would ask the display whether it supports the
    // sensor.
    if (sensorTid == TID_ON_CHANGE) return channel.getSetup().getDisplayType().id != DISPLAY_KLX_JW7;
    const ChannelFlags kind = flagOfSpecialSensor(sensorTid);
    // Ordinary sensors give a value channel and CAN transmitters don't. What remains, such as
    // alarms and bitmap selectors, depends on the display.
    if (kind == 0 || kind == ChannelFlag::CanTransmit) return kind == 0;
    // Timers, for example, are only shown as ordinary channels if the display has no page for them.
    return !channel.getSetup().getDisplayType().supportsSensor(sensorTid);
}

// A channel without a sensor arrives with TID 0, matches none of the special cases and so counts
// as a value channel, unless it was created automatically.
ChannelFlags flagsOfSensor(const SetupItem& channel, uint16_t sensorTid) {
    ChannelFlags flags = flagOfSpecialSensor(sensorTid);
    if (isValueChannel(channel, sensorTid)) flags |= ChannelFlag::ValueChannel;
    if (isStateful(sensorTid, channel)) flags |= ChannelFlag::Stateful;
    if (isFilterSensorType(sensorTid)) flags |= ChannelFlag::Filter;
    return flags;
}

ChannelFlags flagsOfOutput(const SetupItem& channel, bool isInternal) {
    ChannelFlags flags = ChannelFlag::Output;
    // A missing type counts as numeric. Outputs of any type other than these two get neither flag.
    const auto outputType = channel.getValueOr<SensorOutputType>(VID_OUTPUT_TYPE, SensorOutputType::Numeric);
    if (outputType == SensorOutputType::Numeric) flags |= ChannelFlag::Numeric;
    if (outputType == SensorOutputType::Text) flags |= ChannelFlag::Text;

    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    const uint16_t sensorTid = sensor ? sensor->getTid() : 0;
    if (sensorTid == TID_ETA_SSR) flags |= ChannelFlag::Time;
    // Internal channels get no flags from their sensor, so filters for value channels, alarms or
    // timers don't find them.
    if (!isInternal) flags |= flagsOfSensor(channel, sensorTid);

    // Skips the modifiers first, so that a channel keeps its CAN flag when a filter is put between
    // it and the received input.
    const RCPtr<SetupItem> source = InputModifierChain::skipModifiers(channel.getReference(RID_INPUT));
    if (source && isCanItem(*source)) flags |= ChannelFlag::Can;
    return flags;
}

} // namespace

ChannelFlags computeChannelFlags(const SetupItem& channel) {
    ChannelFlags flags = 0;
    if (channel.getBool(VID_HIDDEN, false)) flags |= ChannelFlag::Hidden;
    if (channel.isPredefined()) {
        flags |= ChannelFlag::Predefined;
        const std::string name = channel.getUtf8String(VID_NAME);
        // Tested only for predefined channels, so a user's channel with one of these names stays
        // visible. The flags must be set before `flagsOfOutput` is called, which is told whether
        // the channel is internal.
        if (name == "EVENT MGR" || name == "MENU CONTROL")
            flags |= ChannelFlag::Internal | ChannelFlag::Hidden;
    }
    if (channel.getTid() == TID_OUTPUT) return flags | flagsOfOutput(channel, flags & ChannelFlag::Internal);
    // An input that isn't received by CAN counts as predefined, even if its item doesn't say so.
    // `WithoutPredefined` therefore removes it from lists.
    return flags | ChannelFlag::InputItem | (isCanItem(channel) ? ChannelFlag::Can : ChannelFlag::Predefined);
}

bool isCanItem(const SetupItem& item) {
    if (item.getTid() == TID_DUDAZ_CAN_SOURCE) return true;
    constexpr uint16_t identifiers[] = {VID_CAN_OUTPUT, VID_EXT_CAN_OUTPUT, VID_PROTECTED_CANCODE,
                                        VID_PROTECTED_EXT_CAN_CODE};
    // Asks whether an identifier is stored, not for its number, so a stored 0 counts too.
    return std::ranges::any_of(identifiers, [&](uint16_t vid) { return item.hasValue(vid); });
}

bool isInputSourceTid(uint16_t tid) {
    return isOneOf(tid, {TID_SOURCE, TID_A2D, TID_SPEED_SSR, TID_DUDAZ_CAN_SOURCE, TID_UBLOX_GPS_SOURCE});
}

bool passesFilter(ChannelFilterWord filter, ChannelFlags flags) {
    if (flags & ChannelFlag::Hidden && !(filter & FilterWord::WithHidden)) return false;
    if (flags & ChannelFlag::Predefined && filter & FilterWord::WithoutPredefined) return false;
    if (!(flags & ChannelFlag::ValueChannel) && filter & FilterWord::ValueChannels) return false;

    constexpr ChannelFilterWord bothKinds = FilterWord::Outputs | FilterWord::Inputs;
    // Without `Inputs` the list is one of outputs, even if `Outputs` isn't set either. With both
    // bits the kind isn't tested.
    const ChannelFlags kind = filter & FilterWord::Inputs ? ChannelFlag::InputItem : ChannelFlag::Output;
    if ((filter & bothKinds) != bothKinds && !(flags & kind)) return false;

    constexpr ChannelFilterWord kindMask = ~ChannelFilterWord(0xFF);
    // Without upper bits everything that got this far passes. Otherwise one common bit is enough:
    // a filter for `Numeric | Text` is 0xC00, and flags of 0x601 share 0x400 with it, so the
    // channel passes.
    return !(filter & kindMask) || filter & flags & kindMask;
}
