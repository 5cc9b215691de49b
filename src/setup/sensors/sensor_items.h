#pragma once

#include <cstdint>

#include "framework/base/string.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

// Functions for the sensors of a setup. The TID of a sensor's item is its kind. An empty adaptor stands for a
// missing sensor.

/// Appends a sensor of this kind, with a unique name and the initial values of its kind.
SetupItemAdaptor createSensor(SetupItemAdaptor parent, const quor::String& baseName, uint16_t tid);
/// Returns the base name. Appends a number if a sensor of this kind already has the name.
quor::String uniqueSensorName(const SetupItemAdaptor& parent, const quor::String& baseName, uint16_t tid);
inline constexpr const char* identityScalarName = "x1 scalar";
/// Returns the scalar named `identityScalarName`, which doesn't change any value. Creates it if needed.
SetupItemAdaptor ensureIdentityScalar(SetupItemAdaptor setupItem);

inline bool isScalarSensorItem(const SetupItemAdaptor& sensor) {
    return sensor.getTid() == TID_SCALAR;
}
inline bool isFunctionTableSensorItem(const SetupItemAdaptor& sensor) {
    return sensor.getTid() == TID_FUNCTION;
}
/// True if the sensor is a scalar that doesn't change any value.
bool isIdentityScalar(const SetupItemAdaptor& sensor);
/// True if the sensor is a function table that doesn't change any value.
bool isIdentityFunctionTable(const SetupItemAdaptor& sensor);
/// True if channels with this sensor have the units of their input.
bool isUnitsTransparentSensor(const SetupItemAdaptor& sensor);

// The values of a scalar, or their defaults if it lacks them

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

/// Returns the bits that a bit mask lets through.
uint64_t getSensorBitmask(const ValueInterface& sensor);
