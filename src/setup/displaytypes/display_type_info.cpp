/*
 * Builds the feature record of a display type when its id is first requested and keeps it for
 * later requests. The catalogue changes the defaults first, then lookups by id add inputs,
 * outputs, buttons and LEDs. The lists of gauges and sensors come after that, because they are
 * derived from the flags, gates and LED layout gathered so far. A feature changed after those
 * steps would not reach the lists. The finished records sit in one map behind a mutex, and callers
 * get constant references into it.
 */
#include "setup/displaytypes/display_type_info.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "setup/displaytypes/display_type_catalogue.h"
#include "setup/sensors/sensor_types.h"

namespace {

using Type = DisplayTypeInfo;

// The starting set for all types except DISPLAY_WZN8D and DISPLAY_WZN_700, which have complete
// lists of their own. An entry added here therefore does not reach those two.
const std::set<uint16_t> basicSensors = {TID_SENSOR_LIBRARY,
                                         TID_SCALAR,
                                         TID_BIT_STRING,
                                         TID_FUNCTION,
                                         TID_BITMAP_SEL,
                                         TID_COLOUR_GRADIENT,
                                         TID_MIN,
                                         TID_MAX,
                                         TID_LIMIT_FILTER,
                                         TID_RATE_FILTER,
                                         TID_TIME_FILTER_SSR,
                                         TID_AVERAGE,
                                         TID_TIMEOUT_SSR,
                                         TID_JW_TIMER_SSR,
                                         TID_STOPWATCH,
                                         TID_PERFORMANCE_TIMER,
                                         TID_MATHS,
                                         TID_ALARM,
                                         TID_ERROR_STRING,
                                         TID_PDU_CONTROL,
                                         TID_LAP_TIME_SSR,
                                         TID_ODOMETER_SSR,
                                         TID_CAN_OUTPUT_SSR,
                                         TID_CAN_TX_WAKEUP,
                                         TID_VALUE_OUT_OF_RANGE,
                                         TID_EVENT_MGR,
                                         TID_FLAGS,
                                         TID_TIME_OF_DAY};
const std::set<uint16_t> computingSensors = {
    TID_ETA_SSR,    TID_BITMASK, TID_COMSTR,    TID_DIFFERENTIATOR, TID_FUNCTION_STRING, TID_HISTORY_STRING,
    TID_INTEGRATOR, TID_CASE,    TID_IF_SENSOR, TID_ON_CHANGE,      TID_TOGGLE_SSR};
const std::set<uint16_t> tripSensors = {TID_FREEZE, TID_DIST_COUNTDOWN, TID_JW99_DISTANCE, TID_USER_MODIFIER,
                                        TID_FUEL};
// A complete list, returned as it is: flags such as `hasMenu` add nothing to it in `sensorsOf`.
// The same holds for `wzn700Sensors`.
const std::set<uint16_t> wzn8dSensors = {
    TID_SCALAR,       TID_BITMASK,   TID_BIT_STRING, TID_COLOUR_GRADIENT, TID_JW_TIMER_SSR,
    TID_STOPWATCH,    TID_COMSTR,    TID_ALARM,      TID_ERROR_STRING,    TID_LAP_TIME_SSR,
    TID_ODOMETER_SSR, TID_EVENT_MGR, TID_FLAGS};
const std::set<uint16_t> wzn700Sensors = {TID_SENSOR_LIBRARY, TID_SCALAR,          TID_BITMASK,
                                          TID_BIT_STRING,     TID_COLOUR_GRADIENT, TID_COMSTR,
                                          TID_ALARM,          TID_EVENT_MGR,       TID_FLAGS};
// Replaces only the channel types of DISPLAY_KLX_JW7. Its sensor types are still put together from
// the sets above.
const std::set<uint16_t> klxChannels = {
    TID_SENSOR_LIBRARY, TID_SCALAR,      TID_BIT_STRING,      TID_FUNCTION, TID_MIN,         TID_MAX,
    TID_LIMIT_FILTER,   TID_RATE_FILTER, TID_TIME_FILTER_SSR, TID_AVERAGE,  TID_TIMEOUT_SSR, TID_MATHS};

// Reads the flags of `type`, so the catalogue must have described it already. The set is returned
// by value, which lets `fillSensors` extend it without touching the shared constants.
std::set<uint16_t> sensorsOf(const Type& type) {
    if (type.id == DISPLAY_WZN8D) return wzn8dSensors;
    if (type.id == DISPLAY_WZN_700) return wzn700Sensors;
    std::set<uint16_t> sensors = basicSensors;
    const auto add = [&](const std::set<uint16_t>& more) { sensors.insert(more.begin(), more.end()); };
    add(computingSensors);
    // DISPLAY_KLX_JW7 gets the trip sensors even if its co-driver flag is off.
    if (type.hasCoDriver || type.id == DISPLAY_KLX_JW7) add(tripSensors);
    if (type.hasTextMessage) sensors.insert(TID_TXT_MSG_SSR);
    if (type.hasMenu) sensors.insert(TID_MENU_SSR);
    if (type.hasAudioControl) sensors.insert(TID_AUDIO_CONTROL);
    return sensors;
}

void fillSensors(Type& type) {
    const bool hasLimitFilterAlone = type.id == DISPLAY_WZN8D || type.id == DISPLAY_WZN_700;
    type.defaultFilterType = hasLimitFilterAlone ? TID_LIMIT_FILTER : TID_AVERAGE;
    type.supportedSensorTypes = sensorsOf(type);
    if (type.canTransmitDbc.canBeAvailable()) type.supportedSensorTypes.insert(TID_CAN_TRANSMIT);
    // The copy is taken between two inserts on purpose of order: TID_CAN_TRANSMIT is already in
    // it, while TID_INDEXED_COLOUR_LUT follows later and stays a sensor type only.
    type.supportedChannelTypes = type.id == DISPLAY_KLX_JW7 ? klxChannels : type.supportedSensorTypes;
    if (type.hasIndexedColourTable) type.supportedSensorTypes.insert(TID_INDEXED_COLOUR_LUT);
    // Must follow the last insert, since it looks through the finished set. The next line
    // overwrites any value that the catalogue gave `hasGaugeInputFilter`.
    type.hasFilterTypes = std::ranges::any_of(type.supportedSensorTypes, isFilterSensorType);
    type.hasGaugeInputFilter = type.hasFilterTypes; // likely, but not confirmed on a display
}

// Inserts a gauge after its neighbour, or at the end if the display lacks the neighbour.
void insertAfter(std::vector<uint16_t>& gauges, uint16_t neighbour, uint16_t gauge) {
    const auto found = std::ranges::find(gauges, neighbour);
    // `insert` accepts the end iterator and then appends, but the end must not be incremented,
    // hence the case distinction.
    gauges.insert(found == gauges.end() ? found : found + 1, gauge);
}

// The order of the steps decides the order in which gauges are offered.
std::vector<uint16_t> gaugesOf(const Type& type) {
    std::vector<uint16_t> gauges = {
        GAUGE_BAR_TACHO,  GAUGE_VALUE,  GAUGE_TEXT,        GAUGE_RTACHO_BMP, GAUGE_BITMAP, GAUGE_WARNING,
        GAUGE_TEXT_INPUT, GAUGE_HS_BAR, GAUGE_VS_BAR,      GAUGE_HT_BAR,     GAUGE_VT_BAR, GAUGE_SHAPE,
        GAUGE_LIMITER,    GAUGE_XHAIR,  GAUGE_ROUND_TACHO, GAUGE_EVENT,      GAUGE_HIDDEN, GAUGE_GROUP};
    if (type.hasGraphGauge) insertAfter(gauges, GAUGE_XHAIR, GAUGE_GRAPH);
    if (type.hasArcGauge) insertAfter(gauges, GAUGE_RTACHO_BMP, GAUGE_ARC);
    if (type.hasBitGauge) gauges.push_back(GAUGE_BIT);
    if (type.hasMenu) gauges.push_back(GAUGE_MENU);
    if (type.hasTextMessage) gauges.push_back(GAUGE_TXT_MSG);
    if (type.cameraGauge.canBeAvailable()) insertAfter(gauges, GAUGE_BITMAP, GAUGE_CAMERA);
    // Runs after the camera step with the same neighbour, so a display with both gets
    // GAUGE_BITMAP, GAUGE_GIF, GAUGE_CAMERA.
    if (type.hasGifSupport) insertAfter(gauges, GAUGE_BITMAP, GAUGE_GIF);
    // Needs the menu gauge to be in the list already. With a menu and text messages, the result is
    // GAUGE_MENU, GAUGE_FILE_EXPLORER, GAUGE_TXT_MSG.
    if (type.hasFileExplorerGauge) insertAfter(gauges, GAUGE_MENU, GAUGE_FILE_EXPLORER);
    if (type.onScreenLeds.canBeAvailable()) insertAfter(gauges, GAUGE_LIMITER, GAUGE_ONSCREEN_LED);
    // A gauge type of 0 in the layout adds no gauge.
    if (type.leds && type.leds->ledGaugeType) gauges.push_back(type.leds->ledGaugeType);
    if (type.leds && type.leds->ruleGaugeType) gauges.push_back(type.leds->ruleGaugeType);
    if (type.hasLogging) gauges.push_back(GAUGE_NEW_LOGGER);
    return gauges;
}

Type makeType(uint16_t id) {
    Type type;
    type.id = id;
    // Needs `type.id`, and must precede everything below that reads names, flags or gates.
    describeDisplayType(type);
    if (type.modelNames.empty()) type.modelNames = {type.name};
    // The simulator firmware "QUOR_DISPLAY" fits all displays. Other firmware is named after a type or model.
    type.simulatorFirmwareNames = type.modelNames;
    type.simulatorFirmwareNames.insert(type.simulatorFirmwareNames.end(), {type.name, "QUOR_DISPLAY"});
    // Derived here, so a value set in the catalogue has no effect.
    type.hasGeneralSettings =
        type.antiAliasingOptions.canBeAvailable() || type.performanceHud.canBeAvailable();
    type.analogues = analogueInputsOf(id);
    type.scaledAnalogues = scaledAnaloguesOf(id);
    type.predefinedLogic = predefinedLogicOf(id);
    type.buttons = buttonsOf(id);
    type.lowSideDrivers = lowSideDriversOf(id);
    type.leds = ledLayoutOf(id);
    if (type.leds) checkLedLayout(*type.leds);
    // Needs `type.leds`, which can contribute two gauges.
    type.supportedGaugeTypes = gaugesOf(type);
    fillSensors(type);
    type.predefinedChannels = PredefinedChannels(id);
    return type;
}

} // namespace

bool DisplayTypeInfo::supportsGauge(uint16_t gaugeType) const {
    return std::ranges::find(supportedGaugeTypes, gaugeType) != supportedGaugeTypes.end();
}

quor::String DisplayTypeInfo::canPortText(uint32_t port) const {
    const auto name = canPortNames.find(port);
    // A port without a name shows its number alone: port 0 becomes "Port 1".
    if (name == canPortNames.end()) return quor::translate("Port %0").arg(port + 1);
    return quor::translate("Port %0 (%1)").arg(port + 1).arg(name->second.text());
}

// The reference stays valid while the map exists, because entries are never erased and `std::map`
// does not move them when it grows.
const DisplayTypeInfo& displayTypeInfo(uint16_t id) {
    static std::mutex mutex;
    static std::map<uint16_t, DisplayTypeInfo> types;
    // Held while `makeType` runs, so each record is built once. Nothing called from there may call
    // `displayTypeInfo` again, as `std::mutex` cannot be locked twice by one thread.
    const std::lock_guard lock(mutex);
    const auto found = types.find(id);
    return found != types.end() ? found->second : types.emplace(id, makeType(id)).first->second;
}
