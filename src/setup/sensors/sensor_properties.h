#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>

#include "setup/sensors/sensor_value_names.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/vid_property.h"

/// The settings of a kind of sensor, and their form in XML files. Some settings are stored in the sensor,
/// others in its channel, as many channels may share a sensor.
///
/// Loading writes to the items, so open an undo scope around it.
///
/// This class itself is for kinds without settings.
class SensorProperties {
  public:
    virtual ~SensorProperties() = default;

    /// Loads or saves the settings in the element "sensor", the archive's current element.
    virtual void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor channel);
    /// Loads or saves the settings in the channel's element, the archive's current element. The channel must
    /// already have its sensor.
    virtual void serializeItem(quor::Archive& archive, SetupItemAdaptor channel);
};

/// Returns the settings of a kind of sensor, with their defaults. Never null.
std::unique_ptr<SensorProperties> createSensorProperties(uint16_t tid);

/// A constraint that limits a number.
template <uint16_t limit>
uint16_t atMost(const uint16_t& wanted) {
    return std::min(wanted, limit);
}

struct EventManagerSensorProperties : SensorProperties {
    // In percent
    VidProperty<VID_SCREEN_BRIGHT_DAY, uint8_t> screenBrightnessNormal{100};
    VidProperty<VID_SCREEN_BRIGHT_NIGHT, uint8_t> screenBrightnessNight{40};
    VidProperty<VID_SHIFTLIGHT_BRIGHT_DAY, uint8_t> lightsBrightnessNormal{100};
    VidProperty<VID_SHIFTLIGHT_BRIGHT_NIGHT, uint8_t> lightsBrightnessNight{40};
    VidProperty<VID_USE_AIM_BEACON, uint8_t> usesAimBeacon;

    /// Loads or saves two CAN identifiers.
    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct ScalarSensorProperties : SensorProperties {
    VidProperty<VID_MULTIPLIER, double> factor{1};
    VidProperty<VID_OFFSET, double> offset;
    VidProperty<VID_RECIPROCAL, bool> isReciprocal;
    VidProperty<VID_SIGNED, bool> isSigned;

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

/// Also used for palettes, which are tables of colours.
struct FunctionTableSensorProperties : SensorProperties {
    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct BitmaskSensorProperties : SensorProperties {
    VidProperty<VID_LONG_BITMASK, uint32_t> mask;

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct LogicSensorProperties : SensorProperties {
    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct BitStringSensorProperties : SensorProperties {
    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct EcuTextSensorProperties : SensorProperties {
    VidProperty<VID_COUNT, uint16_t> length{8};

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct NotificationSensorProperties : SensorProperties {
    // In seconds
    VidProperty<VID_ON_TIME, double> onTime;
    VidProperty<VID_OFF_TIME, double> offTime;
    VidProperty<VID_MIN, double> minimumOnTime;

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct FunctionStringSensorProperties : SensorProperties {
    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct BitmapSelectorSensorProperties : SensorProperties {
    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct ColourGradientSensorProperties : SensorProperties {
    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

/// For the minimum, maximum or average since the last reset.
struct FilterWithResetSensorProperties : SensorProperties {
    VidProperty<VID_RESET_TYPE, FilterResetTrigger> resetTrigger;

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct LimitFilterSensorProperties : SensorProperties {
    VidProperty<VID_MIN, double> minimum;
    VidProperty<VID_MAX, double> maximum{100};

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct RateRejectFilterSensorProperties : SensorProperties {
    VidProperty<VID_FILTER_RATE, double> rate{500}; ///< faster changes per second are rejected

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct RollingFilterSensorProperties : SensorProperties {
    VidProperty<VID_ROLLING_MODIFIER, RollingModifier> modifier;
    // In milliseconds
    VidProperty<VID_UPDATE_PERIOD, uint16_t> updatePeriod{10, atMost<5000>};
    VidProperty<VID_ROLLING_PERIOD, uint16_t> rollingPeriod{100, atMost<5000>};

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

/// All channels of this kind share a sensor, so the settings are stored in the channel.
struct TimeoutFilterSensorProperties : SensorProperties {
    VidProperty<VID_DOUBLE, double> fallbackValue;
    VidProperty<VID_MILLISECS, uint16_t> timeout{2000, atMost<60000>};

    void serializeFields(quor::Archive& archive, SetupItemAdaptor, SetupItemAdaptor channel) override;
};

/// All channels of this kind share a sensor, so the settings are stored in the channel.
struct ErrorTextSensorProperties : SensorProperties {
    VidProperty<VID_DOUBLE, double> value;
    VidProperty<VID_COMPARATOR, Comparator> comparator{Comparator::Greater};
    VidProperty<VID_VARSTR, quor::String> errorText;

    void serializeFields(quor::Archive& archive, SetupItemAdaptor, SetupItemAdaptor channel) override;
};

struct CalibrationFactorSensorProperties : SensorProperties {
    VidProperty<VID_DOUBLE, double> initialValue{10};
    VidProperty<VID_RESOLUTION, double> resolution{0.1};
    VidProperty<VID_MIN, double> minimum;
    VidProperty<VID_MAX, double> maximum{10};
    VidProperty<VID_BOOL, bool> appliesLimits;
    VidProperty<VID_WRAP_AROUND, bool> wrapsAround;
    VidProperty<VID_ALWAYS_USE_DEFAULT, bool> startsWithInitialValue;

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct DistanceCountdownSensorProperties : SensorProperties {
    VidProperty<VID_DOUBLE, double> initialValue{10};
    VidProperty<VID_RESOLUTION, double> resolution{0.1};
    VidProperty<VID_RESET_VALUE, double> resetValue{10};

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct DistanceTripSensorProperties : SensorProperties {
    VidProperty<VID_RESOLUTION, double> resolution{0.1};
    VidProperty<VID_RESET_VALUE, double> resetValue{10};

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct FuelSensorProperties : SensorProperties {
    VidProperty<VID_SIGNED, bool> isDecreasing{true}; ///< counts the remaining fuel, not the used fuel
    VidProperty<VID_RESET_VALUE, double> resetValue{10};

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct DifferentialSensorProperties : SensorProperties {
    VidProperty<VID_RATE, double> window{1}; ///< in seconds

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct MathSensorProperties : SensorProperties {
    VidProperty<VID_MATH_FUNCTION_SRC, quor::String> script;

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};

struct CDTimerSensorProperties : SensorProperties {
    // The time at the start
    VidProperty<VID_HOURS, uint8_t> hours;
    VidProperty<VID_MINUTES, uint8_t> minutes;
    VidProperty<VID_SECONDS, uint8_t> seconds;
    VidProperty<VID_MILLISECS, uint16_t> milliseconds;
    VidProperty<VID_WORD, uint16_t> adjustDelta{1000}; ///< the change for each press of a button

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct PerformanceTimerSensorProperties : SensorProperties {
    VidProperty<VID_COMPARATOR, Comparator> startComparator{Comparator::GreaterEqual};
    VidProperty<VID_COMPARATOR2, Comparator> stopComparator{Comparator::GreaterEqual};
    VidProperty<VID_LOW, double> startLimit;
    VidProperty<VID_HIGH, double> stopLimit;
    VidProperty<VID_OPERATOR, uint16_t> operation;

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct CanOutputSensorProperties : SensorProperties {
    VidProperty<VID_CAN_PORT, uint8_t> port;
    VidProperty<VID_ABS_RATE, uint8_t> rate; ///< a code: see setup/model/rate_code.h
    VidProperty<VID_CAN_DLC, uint8_t> length{8};
    VidProperty<VID_BOOL, bool> waitsForAllInputs{true};
    VidProperty<VID_ENABLED, bool> isEnabled{true};

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct CanRequestSensorProperties : SensorProperties {
    VidProperty<VID_CAN_PORT, uint8_t> port;
    VidProperty<VID_MILLISECS, uint16_t> period{11}; ///< in milliseconds; 0 to send the request only once
    VidProperty<VID_CAN_DLC, uint8_t> length{8};

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct AudioControlSensorProperties : SensorProperties {
    VidProperty<VID_TYPE, uint32_t> type;
    VidProperty<VID_MILLISECS, uint16_t> repeatPeriod{500};

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct LapTimeSensorProperties : SensorProperties {
    VidProperty<VID_TRACK_WIDTH_M, uint32_t> trackWidth{10}; ///< in metres
    VidProperty<VID_LAP_PREDICT_MODE, uint8_t> predictionMode;
    VidProperty<VID_BEACON_TIMEOUT, uint32_t> beaconTimeout{15000}; ///< in milliseconds

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct ToggleSensorProperties : SensorProperties {
    VidProperty<VID_BOOL, bool> initialState;

    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct CaseSensorProperties : SensorProperties {
    void serializeItem(quor::Archive& archive, SetupItemAdaptor channel) override;
};

struct OnChangeSensorProperties : SensorProperties {
    // In milliseconds
    VidProperty<VID_MILLISECS, uint16_t> revertTimeout{3000};
    VidProperty<VID_TIME_DELAY_MS, uint16_t> initialDelay{2000};
    VidProperty<VID_DIRECTION, uint8_t> direction; ///< 1 for a revert channel, otherwise 0

    void serializeFields(quor::Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) override;
};
