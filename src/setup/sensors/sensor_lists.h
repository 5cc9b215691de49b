#pragma once

#include <cstdint>

#include "setup/sensors/sensor_value_names.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/vid_property.h"

// The lists that sensors and their channels keep as children of TID_GROUP, and how they move in XML files.
// Loading replaces a list.

/// A condition of a logic sensor.
struct LogicConditionProperties {
    VidProperty<VID_COMPARATOR, Comparator> comparator{Comparator::Less};
    VidProperty<VID_DOUBLE, double> limit;
    VidProperty<VID_LOGIC, LogicOperator> logic;
    // The first condition has these for all.
    VidProperty<VID_TIME_DELAY_MS, uint16_t> preDelay;
    VidProperty<VID_LONG, uint32_t> retriggerTime;
};

/// A new last condition, true below 0. It joins the one before it by "and".
SetupItemAdaptor appendLogicCondition(SetupItemAdaptor sensor);
void exchangeLogicConditions(quor::Archive& archive, SetupItemAdaptor sensor);

/// A message of a notification sensor. What triggers it, and the channel that it shows, are references of an
/// entry of the channel's list, whose VID_IDNUM is the message's index.
struct NotificationMessageProperties {
    VidProperty<VID_VARSTR, quor::String> message;
    VidProperty<VID_FORMAT, quor::String> format;
};

void exchangeNotificationMessages(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor channel);

/// A state of a bitmap selector. Its graphic is a reference of the channel.
struct BitmapStateProperties {
    VidProperty<VID_DOUBLE, double> value;
    VidProperty<VID_ON_TIME, double> onTime;
    VidProperty<VID_OFF_TIME, double> offTime;
    VidProperty<VID_DURATION, double> maximumDuration;
    // The first state has these for all.
    VidProperty<VID_SELF_TEST_DELAY, double> selfTestDelay;
    VidProperty<VID_SELF_TEST_ICON_INDEX, int32_t> selfTestIconIndex;
};

/// The number of the channel's reference to a state's graphic.
constexpr uint16_t bitmapStateGraphicRid(uint32_t state) {
    return static_cast<uint16_t>(state == 0 ? RID_GRAPHIC : RID_ENTRY_GRAPHIC + state - 1);
}
SetupItemAdaptor addBitmapSelectorState(SetupItemAdaptor sensor, double value);
void exchangeBitmapStates(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor channel);

/// A signal of a transmitted message. Its value comes from its first input.
struct CanOutputSignalProperties {
    VidProperty<VID_DATA_SPEC, uint16_t> dataType{11};
    VidProperty<VID_POS, uint16_t> bytePosition;
    VidProperty<VID_MULTIPLIER, double> multiplier{1};
    VidProperty<VID_OFFSET, double> offset;
    VidProperty<VID_UNITS, quor::String> units;
};

void exchangeCanOutputSignals(quor::Archive& archive, SetupItemAdaptor channel);

/// The cases of a channel: each has a condition, which is an input of the channel, and a value for it.
void exchangeCases(quor::Archive& archive, SetupItemAdaptor channel);
