#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "framework/base/string.h"
#include "setup/store/setup_item_adaptor.h"

/// The type of a sensor's result. Setups store these numbers.
enum class SensorOutputType : uint16_t { None, Numeric, Text };

/// The kinds of conversion of a channel's value, as the channel editor shows them.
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

/// A kind of sensor. The TID of a sensor's item tells its kind.
struct SensorTypeInfo {
    uint16_t tid = 0;      ///< 0 for "None"
    std::string_view name; ///< in XML files
    SensorOutputType outputType = SensorOutputType::None;
    ScalingKind scalingKind = ScalingKind::None;
    /// Channels of this kind share a sensor.
    bool isInstanceBound = false;
    bool isFilter = false;
    bool keepsUnits = false;           ///< channels with this sensor have the units of their input
    bool isKnownToDisplayOnly = false; ///< only a display can compute the value
    std::string_view page;             ///< the page of the documentation; may be empty
    /// Sets the initial values of a new sensor. May be null.
    void (*initialise)(SetupItemAdaptor sensor) = nullptr;
};

/// Returns all kinds. The first one is "None".
std::span<const SensorTypeInfo> sensorTypeTable();

// These functions return "None" for an unknown kind.

const SensorTypeInfo& sensorTypeInfo(uint16_t tid);
const SensorTypeInfo& sensorTypeInfoOf(const SetupItemAdaptor& sensor);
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

ScalingKind scalingKindOfSensor(uint16_t tid);
/// Returns the name in the user's language.
quor::String scalingKindName(ScalingKind kind);
