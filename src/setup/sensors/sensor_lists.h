#pragma once

#include <cstdint>

#include "setup/sensors/sensor_value_names.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/vid_property.h"

// The lists that sensors and their channels store as children with TID_GROUP. The `exchange` functions save
// them to XML files, or load them from there. Loading replaces the whole list.

/// A condition of a logic sensor.
struct LogicConditionProperties {
    VidProperty<VID_COMPARATOR, Comparator> comparator{Comparator::Less};
    VidProperty<VID_DOUBLE, double> limit;
    VidProperty<VID_LOGIC, LogicOperator> logic;
    // Only the first condition has these values, which apply to all conditions.
    VidProperty<VID_TIME_DELAY_MS, uint16_t> preDelay;
    VidProperty<VID_LONG, uint32_t> retriggerTime;
};

/// Appends the condition "less than 0", joined to the previous condition by "and".
SetupItemAdaptor appendLogicCondition(SetupItemAdaptor sensor);
void exchangeLogicConditions(quor::Archive& archive, SetupItemAdaptor sensor);

/// A message of a notification sensor. The sensor's channel refers to the trigger and the shown channel.
struct NotificationMessageProperties {
    VidProperty<VID_VARSTR, quor::String> message;
    VidProperty<VID_FORMAT, quor::String> format;
};

void exchangeNotificationMessages(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor channel);

/// A state of a bitmap selector. The channel has a reference to the state's graphic.
struct BitmapStateProperties {
    VidProperty<VID_DOUBLE, double> value;
    VidProperty<VID_ON_TIME, double> onTime;
    VidProperty<VID_OFF_TIME, double> offTime;
    VidProperty<VID_DURATION, double> maximumDuration;
    // Only the first state has these values, which apply to all states.
    VidProperty<VID_SELF_TEST_DELAY, double> selfTestDelay;
    VidProperty<VID_SELF_TEST_ICON_INDEX, int32_t> selfTestIconIndex;
};

/// Returns the number of the channel's reference to the graphic of a state.
constexpr uint16_t bitmapStateGraphicRid(uint32_t state) {
    return static_cast<uint16_t>(state == 0 ? RID_GRAPHIC : RID_ENTRY_GRAPHIC + state - 1);
}
SetupItemAdaptor addBitmapSelectorState(SetupItemAdaptor sensor, double value);
void exchangeBitmapStates(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor channel);

/// A signal of a transmitted CAN message. The signal's input provides the value.
struct CanOutputSignalProperties {
    VidProperty<VID_DATA_SPEC, uint16_t> dataType{11};
    VidProperty<VID_POS, uint16_t> bytePosition;
    VidProperty<VID_MULTIPLIER, double> multiplier{1};
    VidProperty<VID_OFFSET, double> offset;
    VidProperty<VID_UNITS, quor::String> units;
};

void exchangeCanOutputSignals(quor::Archive& archive, SetupItemAdaptor channel);

/// Loads or saves the cases of a channel. The condition of a case is an input of the channel.
void exchangeCases(quor::Archive& archive, SetupItemAdaptor channel);
