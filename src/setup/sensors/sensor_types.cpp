/*
 * Answers questions about a sensor's kind from one constant table, in which each row pairs a TID
 * with its XML name, output type, scaling kind, traits, documentation page and an optional
 * function for starting values. The lookups by TID, item or name meet in findKind, which falls
 * back to the first row, so callers get a reference into the table and need no null check. The
 * row's initialise function is the part that writes to an item; the rest only reads constants.
 * Names of scaling kinds come from a second array, which is indexed by the number of the
 * enumerator.
 */
#include "setup/sensors/sensor_types.h"

#include <algorithm>
#include <iterator>

#include "framework/base/translate.h"
#include "setup/sensors/sensor_lists.h"
#include "setup/store/ids.h"

namespace {

// With a multiplier of 1 and an offset of 0, Y=mX+b returns its input, so a new linear scaling
// leaves values unchanged until the user edits it.
void initialiseScalar(SetupItemAdaptor sensor) {
    sensor.insertValueT<double>(VID_MULTIPLIER, 1);
    sensor.insertValueT<double>(VID_OFFSET, 0);
}

// Input and output get the same number, so points made here lie on the line y = x.
void appendPoint(SetupItemAdaptor& table, double value) {
    SetupItemAdaptor point = table.appendItem(TID_FT_IOPAIR);
    point.insertValueT<double>(VID_FTI_DOUBLE, value);
    point.insertValueT<double>(VID_FTO_DOUBLE, value);
}

// The points (0, 0) and (100, 100) give the new table two ends, in ascending order.
void initialiseFunctionTable(SetupItemAdaptor sensor) {
    appendPoint(sensor, 0);
    appendPoint(sensor, 100);
}

// Unlike a function table, a palette starts with the points 0 and 1, and it stores the
// interpolation setting explicitly as 0.
void initialisePalette(SetupItemAdaptor sensor) {
    sensor.insertValueT<uint8_t>(VID_INTERPOLATE, 0);
    appendPoint(sensor, 0);
    appendPoint(sensor, 1);
}

void initialiseBitmapSelector(SetupItemAdaptor sensor) {
    addBitmapSelectorState(sensor, 0);
    addBitmapSelectorState(sensor, 1);
}

/// See the members of SensorTypeInfo.
enum Traits : unsigned { Shared = 1, Filter = 2, KeepsUnits = 4, DisplayOnly = 8 };

// Builds a row from trait bits. The braces fill SensorTypeInfo by position, so their order must
// follow the order of its members: the four flags are all bool, and swapped ones would still
// compile. For example, Filter | KeepsUnits is 2 | 4 = 6, which sets isFilter and keepsUnits and
// leaves isInstanceBound and isKnownToDisplayOnly false. Rows without the last argument get a null
// initialise, which callers have to check before a call.
constexpr SensorTypeInfo kind(uint16_t tid, std::string_view name, SensorOutputType outputType,
                              ScalingKind scalingKind, unsigned traits, std::string_view page,
                              void (*initialise)(SetupItemAdaptor) = nullptr) {
    return {tid,
            name,
            outputType,
            scalingKind,
            (traits & Shared) != 0,
            (traits & Filter) != 0,
            (traits & KeepsUnits) != 0,
            (traits & DisplayOnly) != 0,
            page,
            initialise};
}

// Short names for the output types in the rows below. A plain None is an output type, while
// Scaling::None is a scaling kind.
constexpr auto None = SensorOutputType::None;
constexpr auto Numeric = SensorOutputType::Numeric;
constexpr auto Text = SensorOutputType::Text;
using Scaling = ScalingKind;

// The "None" row must stay first, because findKind returns table[0] for whatever it can't find.
// Searches run from the top, so a TID or name entered twice would be found only in its earlier
// row. The names are looked up when XML is read: after renaming a row, files with the former name
// would get "None" unless sensorTypeInfoByName maps it. TID_SENSOR_LIBRARY has no row here;
// scalingKindOfSensor handles it.
constexpr SensorTypeInfo table[] = {
    kind(0, "None", None, Scaling::None, 0, ""),
    kind(TID_EVENT_MGR, "EventManager", None, Scaling::None, Shared, ""),
    kind(TID_SCALAR, "Scalar", Numeric, Scaling::Linear, 0, "channel-linear", initialiseScalar),
    kind(TID_FUNCTION, "FunctionTable", Numeric, Scaling::Function, 0, "channel-function",
         initialiseFunctionTable),
    kind(TID_BITMASK, "Bitmask", Numeric, Scaling::Bitmask, 0, "channel-bitmask"),
    kind(TID_ALARM, "Logic", Numeric, Scaling::None, 0, "logic-tab"),
    kind(TID_BIT_STRING, "BitString", Text, Scaling::Text, 0, "channel-text"),
    kind(TID_COMSTR, "ComString", Text, Scaling::EcuText, 0, "channel-ecu-text"),
    kind(TID_ERROR_STRING, "Notification", Text, Scaling::None, 0, "notifications-tab"),
    kind(TID_FUNCTION_STRING, "Text", Text, Scaling::Text, 0, "channel-text"),
    kind(TID_BITMAP_SEL, "BitmapSelector", Text, Scaling::None, 0, "image-selectors-tab",
         initialiseBitmapSelector),
    kind(TID_COLOUR_GRADIENT, "ColourGradient", Numeric, Scaling::None, Shared, ""),
    kind(TID_MIN, "Minimum", Numeric, Scaling::Filter, Filter | KeepsUnits, "channel-filter"),
    kind(TID_MAX, "Maximum", Numeric, Scaling::Filter, Filter | KeepsUnits, "channel-filter"),
    kind(TID_LIMIT_FILTER, "Limit", Numeric, Scaling::Filter, Filter | KeepsUnits, "channel-filter"),
    kind(TID_RATE_FILTER, "RateFilter", Numeric, Scaling::Filter, Filter | KeepsUnits, "channel-filter"),
    kind(TID_TIME_FILTER_SSR, "TimeFilter", Numeric, Scaling::Filter, Filter | KeepsUnits, "channel-filter"),
    kind(TID_AVERAGE, "Average", Numeric, Scaling::Filter, Filter | KeepsUnits, "channel-filter"),
    kind(TID_ETA_SSR, "ETA", Numeric, Scaling::Eta, Shared | DisplayOnly, "channel-eta"),
    kind(TID_FREEZE, "Freeze", Numeric, Scaling::Freeze, Shared | KeepsUnits, "channel-freeze"),
    kind(TID_TIMEOUT_SSR, "Timeout", Numeric, Scaling::Filter, Shared | Filter | KeepsUnits,
         "channel-filter"),
    kind(TID_VALUE_OUT_OF_RANGE, "ErrorText", Numeric, Scaling::Filter, Shared | Filter | KeepsUnits,
         "channel-filter"),
    kind(TID_USER_MODIFIER, "CalibrationFactor", Numeric, Scaling::CalibrationFactor, Shared,
         "channel-calibration-factor"),
    kind(TID_DIST_COUNTDOWN, "DistanceCountdown", Numeric, Scaling::DistanceCountdown, Shared | DisplayOnly,
         "channel-distance-countdown"),
    kind(TID_JW99_DISTANCE, "Distance", Numeric, Scaling::DistanceTrip, Shared | KeepsUnits | DisplayOnly,
         "channel-distance-trip"),
    kind(TID_TIME_OF_DAY, "Time", Numeric, Scaling::TimeOfDay, Shared | DisplayOnly, ""),
    kind(TID_FUEL, "Fuel", Numeric, Scaling::Fuel, DisplayOnly, "channel-fuel"),
    kind(TID_INTEGRATOR, "Integrator", Numeric, Scaling::Integrator, Shared | DisplayOnly,
         "channel-integrator"),
    kind(TID_DIFFERENTIATOR, "Differentiator", Numeric, Scaling::Differentiator, DisplayOnly,
         "channel-differentiator"),
    kind(TID_MATHS, "Maths", Numeric, Scaling::Maths, 0, "channel-maths"),
    kind(TID_JW_TIMER_SSR, "CDTimer", Numeric, Scaling::CountdownTimer, Shared | DisplayOnly, "timers-tab"),
    kind(TID_STOPWATCH, "Stopwatch", Numeric, Scaling::None, Shared | DisplayOnly, "timers-tab"),
    kind(TID_PERFORMANCE_TIMER, "PerformanceTimer", Numeric, Scaling::None, DisplayOnly, "timers-tab"),
    kind(TID_CAN_OUTPUT_SSR, "CanOutput", Numeric, Scaling::None, Shared, "can-tx"),
    kind(TID_CAN_TRANSMIT, "CanOutputDBC", Numeric, Scaling::None, Shared, "can-tx"),
    kind(TID_CAN_TX_WAKEUP, "CanRequest", Numeric, Scaling::None, 0, "can-request"),
    kind(TID_AUDIO_CONTROL, "AudioControl", Numeric, Scaling::AudioControl, Shared, ""),
    kind(TID_LAP_TIME_SSR, "LapTime", Numeric, Scaling::None, DisplayOnly, "lap-timing-channels"),
    kind(TID_TOGGLE_SSR, "Toggle", Numeric, Scaling::Toggle, Shared | DisplayOnly, "channel-toggle"),
    kind(TID_CASE, "Case", Numeric, Scaling::Case, Shared | DisplayOnly, "channel-case"),
    kind(TID_IF_SENSOR, "If", Numeric, Scaling::If, Shared | KeepsUnits | DisplayOnly, "channel-if"),
    kind(TID_ON_CHANGE, "OnChange", Numeric, Scaling::OnChange, 0, "channel-on-change"),
    kind(TID_PDU_CONTROL, "PduControl", Numeric, Scaling::None, Shared, "pdu-control"),
    kind(TID_HISTORY_STRING, "TextHistory", Text, Scaling::HistoryString, Shared, "text-history"),
    kind(TID_MENU_SSR, "Menu", Numeric, Scaling::None, 0, "menu"),
    kind(TID_ODOMETER_SSR, "Odometer", Numeric, Scaling::None, DisplayOnly, "odometer"),
    kind(TID_INDEXED_COLOUR_LUT, "Palette", Numeric, Scaling::None, 0, "palette", initialisePalette),
};

// In the order of ScalingKind.
constexpr const char* scalingKindNames[] = {
    "None",
    "Linear (Y=mX+b)",
    "Function",
    "Sensor Library",
    "Text",
    "Filter",
    "Bitmask",
    "Differentiator",
    "Maths",
    "Calibration Factor",
    "ETA",
    "Distance Countdown",
    "Distance Trip",
    "Time of Day",
    "Fuel",
    "Countdown Timer",
    "History String",
    "If",
    "Case",
    "Integrator",
    "On Change",
    "Toggle",
    "ECU Text",
    "Freeze",
    "Audio Control",
};

// Searches one column of the table, which the pointer to member selects, so the same code serves
// TIDs and names. The result refers to constant data and stays valid for the whole run. A caller
// that must tell an unknown TID from the real "None" can compare the returned tid with the one it
// asked for.
template <typename Key, typename Wanted>
const SensorTypeInfo& findKind(Key SensorTypeInfo::* key, const Wanted& wanted) {
    const auto found = std::ranges::find(table, wanted, key);
    return found == std::end(table) ? table[0] : *found;
}

} // namespace

std::span<const SensorTypeInfo> sensorTypeTable() {
    return table;
}

const SensorTypeInfo& sensorTypeInfo(uint16_t tid) {
    return findKind(&SensorTypeInfo::tid, tid);
}

const SensorTypeInfo& sensorTypeInfoOf(const SetupItemAdaptor& sensor) {
    return sensorTypeInfo(sensor.getTid());
}

// The comparison is exact and respects case, so "scalar" gives "None" while "Scalar" finds its
// row. The replacement text must equal the name in the countdown timer's row, or files with the
// older name would end up as "None".
const SensorTypeInfo& sensorTypeInfoByName(std::string_view name) {
    // Some files contain an older name of the countdown timer.
    return findKind(&SensorTypeInfo::name, name == "JWTimer" ? std::string_view("CDTimer") : name);
}

// The sensor library has a scaling kind but no row in the table, so its TID is tested first. The
// plain lookup would return ScalingKind::None for it.
ScalingKind scalingKindOfSensor(uint16_t tid) {
    return tid == TID_SENSOR_LIBRARY ? ScalingKind::SensorLibrary : sensorTypeInfo(tid).scalingKind;
}

// The names are matched by position alone: AudioControl is 24 and takes the last of the 25 names.
// An enumerator inserted in the middle without its name at the same place would shift the later
// names, and the compiler wouldn't notice. The range check covers numbers past the end, which give
// an empty string.
quor::String scalingKindName(ScalingKind kind) {
    const auto index = static_cast<size_t>(kind);
    return index < std::size(scalingKindNames) ? quor::translate(scalingKindNames[index]) : quor::String();
}
