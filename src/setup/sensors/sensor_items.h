#pragma once

#include <cstdint>

#include "framework/base/string.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

// The sensors of a setup: items whose TID tells their kind. Where a sensor may be missing, an empty adaptor
// stands for it.

/// A new last sensor of a kind, with a name of its own and the values that new sensors of the kind have.
SetupItemAdaptor createSensor(SetupItemAdaptor parent, const quor::String& baseName, uint16_t tid);
/// The base name, or the first of it with 0, 1, 2 ... behind it that no sensor of the kind has.
quor::String uniqueSensorName(const SetupItemAdaptor& parent, const quor::String& baseName, uint16_t tid);
inline constexpr const char* identityScalarName = "x1 scalar";
/// The scalar of that name among a setup's items, which changes no value. It is made when there is none.
SetupItemAdaptor getIdentityScalar(SetupItemAdaptor setupItem);

inline bool isScalarSensorItem(const SetupItemAdaptor& sensor) {
    return sensor.getTid() == TID_SCALAR;
}
inline bool isFunctionTableSensorItem(const SetupItemAdaptor& sensor) {
    return sensor.getTid() == TID_FUNCTION;
}
/// A scalar that changes no value.
bool isIdentityScalar(const SetupItemAdaptor& sensor);
/// A function table that changes no value.
bool isIdentityFunctionTable(const SetupItemAdaptor& sensor);
/// Whether a channel of the sensor has the units of its input.
bool isUnitsTransparentSensor(const SetupItemAdaptor& sensor);

// The values of a scalar, with those that count when it lacks them.

inline double getSensorMultiplier(const ValueInterface& sensor) {
    return sensor.getValueOr<double>(VID_MULTIPLIER, 1);
}
inline double getSensorOffset(const ValueInterface& sensor) {
    return sensor.getValueOr<double>(VID_OFFSET, 0);
}
inline uint8_t getSensorGain(const ValueInterface& sensor) {
    return sensor.getValueOr<uint8_t>(VID_GAIN, 10);
}
inline bool isSensorSigned(const ValueInterface& sensor) {
    return sensor.getBool(VID_SIGNED, false);
}
inline bool isSensorReciprocal(const ValueInterface& sensor) {
    return sensor.getBool(VID_RECIPROCAL, false);
}
inline void setSensorMultiplier(ValueInterface& sensor, double multiplier) {
    sensor.changeValueT<double>(VID_MULTIPLIER, multiplier);
}
inline void setSensorOffset(ValueInterface& sensor, double offset) {
    sensor.changeValueT<double>(VID_OFFSET, offset);
}

/// The bits that a bit mask lets pass, whichever of its values holds them.
uint64_t getSensorBitmask(const ValueInterface& sensor);
