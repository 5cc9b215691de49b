#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "framework/base/string.h"
#include "setup/store/setup_item_adaptor.h"

/// What a sensor computes. Setups hold the numbers.
enum class SensorOutputType : uint16_t { None, Numeric, Text };

/// How the channel editor names what converts a channel's value.
enum class ScalingKind : uint8_t {
    None,
    Linear,
    Function,
    SensorLibrary,
    Text,
    Filter,
    Bitmask,
    Differentiator,
    Maths,
    CalibrationFactor,
    Eta,
    DistanceCountdown,
    DistanceTrip,
    TimeOfDay,
    Fuel,
    CountdownTimer,
    HistoryString,
    If,
    Case,
    Integrator,
    OnChange,
    Toggle,
    EcuText,
    Freeze,
    AudioControl,
};

/// A kind of sensor: what computes a channel, told by the TID of the sensor's item.
struct SensorTypeInfo {
    uint16_t tid = 0;      ///< 0 for "None"
    std::string_view name; ///< in XML files
    SensorOutputType outputType = SensorOutputType::None;
    ScalingKind scalingKind = ScalingKind::None;
    bool isInstanceBound = false; ///< a setup has one sensor of the kind, which all its channels share
    bool isFilter = false;
    bool keepsUnits = false;           ///< its channels have the units of their input
    bool isKnownToDisplayOnly = false; ///< its value rests on what has happened, or on several inputs
    std::string_view page;             ///< of the documentation; may be empty
    /// Gives a new sensor the values that it needs; may be null.
    void (*initialise)(SetupItemAdaptor sensor) = nullptr;
};

/// All kinds, "None" first.
std::span<const SensorTypeInfo> sensorTypeTable();

// What isn't found is "None".

const SensorTypeInfo& sensorTypeInfo(uint16_t tid);
const SensorTypeInfo& sensorTypeInfoOf(const SetupItemAdaptor& sensor);
/// Case matters.
const SensorTypeInfo& sensorTypeInfoByName(std::string_view name);

inline bool isTextSensor(const SetupItemAdaptor& sensor) {
    return sensorTypeInfoOf(sensor).outputType == SensorOutputType::Text;
}
inline bool isInstanceBoundSensorType(uint16_t tid) {
    return sensorTypeInfo(tid).isInstanceBound;
}
inline bool isFilterSensorType(uint16_t tid) {
    return sensorTypeInfo(tid).isFilter;
}

/// Also knows the sensor library, which is no kind of its own.
ScalingKind scalingKindOfSensor(uint16_t tid);
/// In the user's language.
quor::String scalingKindName(ScalingKind kind);
