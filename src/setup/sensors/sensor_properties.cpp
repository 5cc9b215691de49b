/*
 * Moves the settings of sensors between setup items and XML elements, with one set of functions
 * for both directions: the archive's state decides whether a value is read from the item or
 * written to it. A caller gets the object for a sensor's TID from a lookup table, then calls
 * serializeFields inside the "sensor" element and serializeItem inside the channel's element.
 * Simple settings go through their VidProperty members, while CAN identifiers, frame bytes, tables
 * and lists go through helpers that convert a whole value at once. Where serializeItem needs the
 * sensor itself, it follows the channel's RID_SENSOR reference, so that reference must be set
 * before loading.
 */
#include "setup/sensors/sensor_properties.h"

#include <charconv>
#include <iterator>

#include "framework/base/hex.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/function_string.h"
#include "setup/sensors/function_table.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_lists.h"
#include "setup/store/can_identifiers.h"

using quor::Archive;
using quor::String;

namespace {

/// Loads a CAN identifier. An invalid text is reported as an error and changes nothing.
void loadCanId(Archive& archive, SetupItemAdaptor item, const CanIdPlace& place, std::string_view element) {
    // An empty text that does not parse is passed over in silence, and the item keeps the
    // identifier it had. Only a text with content can cause the error, which goes to the archive
    // instead of being thrown, so loading goes on with the next setting.
    String text;
    archive.serializeElement(element, text);
    if (const std::optional<quor::CanId> id = quor::parseCanIdText(text))
        writeCanId(item, place, *id);
    else if (!text.empty())
        archive.reportError(quor::translate("%0: \"%1\" is no CAN ID.").arg(String(element)).arg(text));
}

// Saving only. The text is a local variable because serializeElement takes it by reference for
// both directions.
void storeCanId(Archive& archive, quor::CanId id, std::string_view element) {
    String text = quor::formatCanIdText(id);
    archive.serializeElement(element, text);
}

/// Loads or saves a CAN identifier. Saves nothing if the item has none.
void exchangeOptionalCanId(Archive& archive, SetupItemAdaptor item, const CanIdPlace& place,
                           std::string_view element) {
    // The second branch is reached only when saving. An item without an identifier then gets no
    // element at all, rather than one with a made-up default.
    if (archive.isLoading())
        loadCanId(archive, item, place, element);
    else if (const std::optional<quor::CanId> id = readCanId(item, place))
        storeCanId(archive, *id, element);
}

// Unlike exchangeOptionalCanId, this writes the element on every save. If the item has no
// identifier, a default-constructed one is saved in its place.
void exchangeOutputCanId(Archive& archive, SetupItemAdaptor item) {
    if (archive.isLoading())
        loadCanId(archive, item, canOutputId, "can_id");
    else
        storeCanId(archive, readCanId(item, canOutputId).value_or(quor::CanId()), "can_id");
}

// Eight bytes also fill a uint64_t exactly, so the shifts in the two functions below depend on
// this limit. A larger value would need another type for the number.
constexpr unsigned maximumFrameBytes = 8;

/// Replaces the lowest bytes of a number by the bytes in a text. The lowest byte comes first.
uint64_t replaceBytes(uint64_t value, const String& text) {
    // For example, 0x1122334455667788 with the text "AA BB" becomes 0x112233445566BBAA: AA
    // replaces 88, then BB replaces 77, and the six upper bytes stay.
    const quor::StringList tokens = quor::split(text, " ");
    // Checking the count before the loop keeps the shift at 56 or less. A ninth token would shift
    // by 64, which is undefined for a 64-bit number.
    if (tokens.size() > maximumFrameBytes)
        throw quor::Exception(quor::translate("A CAN frame has at most %0 bytes.").arg(maximumFrameBytes));
    unsigned shift = 0;
    for (const String& token : tokens) {
        // The string needs a name, because from_chars and the check after it use pointers into its
        // characters.
        const std::string digits = token.toUtf8();
        // The zero matters for an empty token: from_chars then leaves the byte untouched, the
        // check lets the token pass, and it counts as 00.
        uint8_t byte = 0;
        // Parsing stops without an error at the first character that is no hex digit, so the end
        // must be compared too: "1G" yields 1 but ends before the G and is rejected. "100" is
        // rejected by the error code, as it does not fit into a uint8_t. A single digit such as
        // "F" is accepted.
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), byte, 16);
        if (!digits.empty() && (error != std::errc() || end != digits.data() + digits.size()))
            throw quor::Exception(quor::translate("\"%0\" is no byte from 00 to FF.").arg(token));
        // Clears the eight bits at the shift, then puts the new byte there. Both operands are
        // widened to 64 bits first, since an int could not be shifted by 32 or more.
        value = (value & ~(uint64_t{0xFF} << shift)) | uint64_t{byte} << shift;
        shift += 8;
    }
    return value;
}

// The inverse of replaceBytes, with the lowest byte first: 0xBBAA with a count of 2 gives "AA BB".
// A count of 0 gives no bytes.
String bytesToText(uint64_t value, unsigned count) {
    quor::StringList bytes;
    // The count can come from a stored length, which may exceed 8. The limit keeps the shift below
    // 64.
    for (unsigned index = 0; index < std::min(count, maximumFrameBytes); ++index) {
        // The multiplication binds more tightly than the shift, so this shifts by 8 * index. The
        // cast then drops the higher bytes.
        const auto byte = static_cast<uint8_t>(value >> 8 * index);
        bytes.push_back(quor::toHexUpper({&byte, 1}));
    }
    return quor::join(bytes, " ");
}

void exchangeFrameBytes(Archive& archive, SetupItemAdaptor item) {
    // Read when loading too, because replaceBytes keeps the bytes that the text does not mention.
    const uint64_t value = item.getValueOr<uint64_t>(VID_RAW_VALUE_64, 0);
    String text;
    // Only as many bytes are saved as the frame is long, or 8 if no length is stored. With a
    // length of 2, the upper six bytes do not appear in the file.
    if (!archive.isLoading()) text = bytesToText(value, item.getValueOr<uint8_t>(VID_CAN_DLC, 8));
    // If the element is missing when loading, the stored number stays as it is. If a token is
    // invalid, replaceBytes throws before changeValueT is called, so this number is not partly
    // changed.
    const bool exists = archive.serializeElement("bytes", text);
    if (archive.isLoading() && exists)
        item.changeValueT<uint64_t>(VID_RAW_VALUE_64, replaceBytes(value, text));
}

/// Loads or saves the whole table of an item as an element.
template <class Table>
void exchangeTable(Archive& archive, SetupItemAdaptor item, std::string_view element) {
    // The table lives only during this call: it is filled from the item before saving, or written
    // to the item after loading. serializeElement must come first in the condition, since it does
    // the work in both directions. A missing element leaves the item's table alone.
    Table table;
    if (!archive.isLoading()) table.load(item);
    if (archive.serializeElement(element, table) && archive.isLoading()) table.save(item);
}

// Gives every settings class a factory of the same signature, so that the table below can hold
// plain function pointers.
template <class Properties>
std::unique_ptr<SensorProperties> create() {
    return std::make_unique<Properties>();
}

// Links a TID to its factory. Several TIDs may share one class, but a TID should occur once, as
// the search takes the first match.
struct Kind {
    uint16_t tid;
    std::unique_ptr<SensorProperties> (*create)();
};

/// The kinds of sensors that have settings.
constexpr Kind kinds[] = {
    {TID_EVENT_MGR, create<EventManagerSensorProperties>},
    {TID_SCALAR, create<ScalarSensorProperties>},
    {TID_FUNCTION, create<FunctionTableSensorProperties>},
    {TID_INDEXED_COLOUR_LUT, create<FunctionTableSensorProperties>},
    {TID_BITMASK, create<BitmaskSensorProperties>},
    {TID_ALARM, create<LogicSensorProperties>},
    {TID_BIT_STRING, create<BitStringSensorProperties>},
    {TID_COMSTR, create<EcuTextSensorProperties>},
    {TID_ERROR_STRING, create<NotificationSensorProperties>},
    {TID_FUNCTION_STRING, create<FunctionStringSensorProperties>},
    {TID_BITMAP_SEL, create<BitmapSelectorSensorProperties>},
    {TID_COLOUR_GRADIENT, create<ColourGradientSensorProperties>},
    {TID_MIN, create<FilterWithResetSensorProperties>},
    {TID_MAX, create<FilterWithResetSensorProperties>},
    {TID_AVERAGE, create<FilterWithResetSensorProperties>},
    {TID_LIMIT_FILTER, create<LimitFilterSensorProperties>},
    {TID_RATE_FILTER, create<RateRejectFilterSensorProperties>},
    {TID_TIME_FILTER_SSR, create<RollingFilterSensorProperties>},
    {TID_TIMEOUT_SSR, create<TimeoutFilterSensorProperties>},
    {TID_VALUE_OUT_OF_RANGE, create<ErrorTextSensorProperties>},
    {TID_USER_MODIFIER, create<CalibrationFactorSensorProperties>},
    {TID_DIST_COUNTDOWN, create<DistanceCountdownSensorProperties>},
    {TID_JW99_DISTANCE, create<DistanceTripSensorProperties>},
    {TID_FUEL, create<FuelSensorProperties>},
    {TID_DIFFERENTIATOR, create<DifferentialSensorProperties>},
    {TID_MATHS, create<MathSensorProperties>},
    {TID_JW_TIMER_SSR, create<CDTimerSensorProperties>},
    {TID_PERFORMANCE_TIMER, create<PerformanceTimerSensorProperties>},
    {TID_CAN_OUTPUT_SSR, create<CanOutputSensorProperties>},
    {TID_CAN_TRANSMIT, create<CanOutputSensorProperties>},
    {TID_CAN_TX_WAKEUP, create<CanRequestSensorProperties>},
    {TID_AUDIO_CONTROL, create<AudioControlSensorProperties>},
    {TID_LAP_TIME_SSR, create<LapTimeSensorProperties>},
    {TID_TOGGLE_SSR, create<ToggleSensorProperties>},
    {TID_CASE, create<CaseSensorProperties>},
    {TID_ON_CHANGE, create<OnChangeSensorProperties>},
};

} // namespace

// Both defaults do nothing, so a caller can call both functions for any kind, and a class
// overrides only those for which it has settings.
void SensorProperties::serializeFields(Archive&, SetupItemAdaptor, SetupItemAdaptor) {}
void SensorProperties::serializeItem(Archive&, SetupItemAdaptor) {}

// A linear search by TID. An unlisted TID gets the base class, whose functions do nothing, so
// callers need no check for null.
std::unique_ptr<SensorProperties> createSensorProperties(uint16_t tid) {
    const auto* const found = std::ranges::find(kinds, tid, &Kind::tid);
    return found == std::end(kinds) ? create<SensorProperties>() : found->create();
}

// The elements belong to "sensor", but the identifiers are stored in the channel. Each is left out
// of the file if the channel has none.
void EventManagerSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor,
                                                   SetupItemAdaptor channel) {
    exchangeOptionalCanId(archive, channel, pageSelectCanId, "legacy_page_select_id");
    exchangeOptionalCanId(archive, channel, externalButtonsCanId, "external_buttons_id");
}

void EventManagerSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    screenBrightnessNormal.exchange(archive, channel, "screen_bright_normal");
    screenBrightnessNight.exchange(archive, channel, "screen_bright_night");
    lightsBrightnessNormal.exchange(archive, channel, "lights_bright_normal");
    lightsBrightnessNight.exchange(archive, channel, "lights_bright_night");
    usesAimBeacon.exchange(archive, channel, "use_aim_beacon");
}

void ScalarSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) {
    factor.exchange(archive, sensor, "factor");
    offset.exchange(archive, sensor, "offset");
    isReciprocal.exchange(archive, sensor, "reciprocal");
    isSigned.exchange(archive, sensor, "signed");
}

void FunctionTableSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor,
                                                    SetupItemAdaptor) {
    exchangeTable<FunctionTable>(archive, sensor, "table");
}

// A mask may be stored as a 32-bit or as a 16-bit value. Saving prefers the 32-bit one, then the
// 16-bit one, then 0: a sensor with only VID_BITMASK 0x00F0 saves 0x00F0. Loading always stores
// the 32-bit form.
void BitmaskSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) {
    uint32_t bits = 0;
    if (!archive.isLoading())
        bits = sensor.getValueOr<uint32_t>(VID_LONG_BITMASK, sensor.getValueOr<uint16_t>(VID_BITMASK, 0));
    archive.serializeElement("mask", bits);
    if (!archive.isLoading()) return;
    mask.set(sensor, bits);
    // Leaves a single mask in the sensor. Otherwise an outdated 16-bit value would remain beside
    // the new one.
    sensor.deleteValue(VID_BITMASK);
}

void LogicSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) {
    exchangeLogicConditions(archive, sensor);
}

void BitStringSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) {
    exchangeTable<BitStringTable>(archive, sensor, "bitstrings");
}

void EcuTextSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) {
    length.exchange(archive, sensor, "length");
}

// The times belong to the sensor. The messages are handled in serializeItem, because their
// references are in the channel.
void NotificationSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor,
                                                   SetupItemAdaptor) {
    onTime.exchange(archive, sensor, "on_time");
    offTime.exchange(archive, sensor, "off_time");
    minimumOnTime.exchange(archive, sensor, "min_on_time");
}

void NotificationSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    // Without a sensor there is no owner for the messages, so nothing is loaded or saved.
    if (const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR))
        exchangeNotificationMessages(archive, sensor, channel);
}

void FunctionStringSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor,
                                                     SetupItemAdaptor) {
    exchangeTable<FunctionString>(archive, sensor, "table");
}

// The states are children of the sensor while their graphics are references of the channel, so
// both items are passed on.
void BitmapSelectorSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    if (const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR))
        exchangeBitmapStates(archive, sensor, channel);
}

// The gradient is stored in the channel and serialized into the current element, without an
// element of its own. So, unlike exchangeTable, there is no check for a missing element, and
// loading always writes the gradient to the channel.
void ColourGradientSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    ColourGradient gradient;
    if (!archive.isLoading()) gradient.readFromItem(channel);
    gradient.serialize(archive);
    if (archive.isLoading()) gradient.writeToItem(channel);
}

// The trigger is saved as a name instead of a number. The two conversion functions must stay
// inverse to each other, or a saved file would load differently.
void FilterWithResetSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    resetTrigger.exchangeNamed(archive, channel, "reset_type", resetTriggerToText, resetTriggerFromText);
}

void LimitFilterSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor,
                                                  SetupItemAdaptor) {
    minimum.exchange(archive, sensor, "minimum");
    maximum.exchange(archive, sensor, "maximum");
}

void RateRejectFilterSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor,
                                                       SetupItemAdaptor) {
    rate.exchange(archive, sensor, "rate");
}

void RollingFilterSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor,
                                                    SetupItemAdaptor) {
    modifier.exchangeNamed(archive, sensor, "filter_type", rollingModifierToText, rollingModifierFromText);
    updatePeriod.exchange(archive, sensor, "update_period_ms");
    rollingPeriod.exchange(archive, sensor, "rolling_period_ms");
}

// Reads and writes the channel although the elements are in "sensor". Storing these values in the
// shared sensor would change them for every channel of this kind.
void TimeoutFilterSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor,
                                                    SetupItemAdaptor channel) {
    fallbackValue.exchange(archive, channel, "default_value");
    timeout.exchange(archive, channel, "timeout_ms");
}

void ErrorTextSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor,
                                                SetupItemAdaptor channel) {
    value.exchange(archive, channel, "value");
    comparator.exchange(archive, channel, "comparator");
    errorText.exchange(archive, channel, "error_text");
}

void CalibrationFactorSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    initialValue.exchange(archive, channel, "initial_value");
    resolution.exchange(archive, channel, "resolution");
    minimum.exchange(archive, channel, "min_value");
    maximum.exchange(archive, channel, "max_value");
    appliesLimits.exchange(archive, channel, "apply_minmax");
    wrapsAround.exchange(archive, channel, "wraparound");
    startsWithInitialValue.exchange(archive, channel, "always_default");
}

void DistanceCountdownSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    initialValue.exchange(archive, channel, "initial_value");
    resolution.exchange(archive, channel, "resolution");
    resetValue.exchange(archive, channel, "reset_value");
}

void DistanceTripSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    resolution.exchange(archive, channel, "resolution");
    resetValue.exchange(archive, channel, "reset_value");
}

void FuelSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) {
    isDecreasing.exchange(archive, sensor, "decreasing");
    resetValue.exchange(archive, sensor, "reset_value");
}

// The value is a time in seconds, although its id is VID_RATE.
void DifferentialSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor,
                                                   SetupItemAdaptor) {
    window.exchange(archive, sensor, "window_sec");
}

void MathSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) {
    String text;
    // Saving asks getMathScript for the text instead of reading the script property directly.
    if (!archive.isLoading()) text = getMathScript(sensor);
    // serializeElement runs in both directions, so it is called before the direction is tested.
    // Only loading an element that exists gets past this line.
    if (!archive.serializeElement("script", text) || !archive.isLoading()) return;
    // If setMathScript returns false, the text itself is stored, so that the script from the file
    // is not lost.
    if (!setMathScript(sensor, text)) script.set(sensor, text);
}

void CDTimerSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    hours.exchange(archive, channel, "hours");
    minutes.exchange(archive, channel, "minutes");
    seconds.exchange(archive, channel, "seconds");
    milliseconds.exchange(archive, channel, "milliseconds");
    adjustDelta.exchange(archive, channel, "adjust_delta");
}

// VID_LOW and VID_HIGH hold the start and the stop limit here, not a lower and an upper bound. The
// start limit may be the greater one.
void PerformanceTimerSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    startComparator.exchange(archive, channel, "start_comparator");
    stopComparator.exchange(archive, channel, "stop_comparator");
    startLimit.exchange(archive, channel, "start_limit");
    stopLimit.exchange(archive, channel, "stop_limit");
    operation.exchange(archive, channel, "operator");
}

void CanOutputSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    exchangeOutputCanId(archive, channel);
    port.exchange(archive, channel, "can_port");
    // This is a rate code, whereas the element of the same name in CanRequestSensorProperties
    // holds a period in milliseconds.
    rate.exchange(archive, channel, "rate");
    length.exchange(archive, channel, "dlc");
    waitsForAllInputs.exchange(archive, channel, "wait_for_all");
    isEnabled.exchange(archive, channel, "enabled");
    exchangeCanOutputSignals(archive, channel);
}

void CanRequestSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    port.exchange(archive, channel, "can_port");
    // The element is called "rate" but holds the period, so a greater number means fewer requests.
    period.exchange(archive, channel, "rate");
    length.exchange(archive, channel, "dlc");
    exchangeOutputCanId(archive, channel);
    // Optional, so a request without this identifier saves no element for it, while "can_id" above
    // is always saved.
    exchangeOptionalCanId(archive, channel, respondToCanId, "rsp_can_id");
    // When saving, this reads the length from the channel itself, not from the property above.
    // When loading, the length does not limit the text: up to eight bytes are accepted.
    exchangeFrameBytes(archive, channel);
}

void AudioControlSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    type.exchange(archive, channel, "type");
    // Holds a period (VID_MILLISECS), despite the element's name.
    repeatPeriod.exchange(archive, channel, "repeat_rate");
}

void LapTimeSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    trackWidth.exchange(archive, channel, "track_width_m");
    predictionMode.exchange(archive, channel, "lap_predict_mode");
    beaconTimeout.exchange(archive, channel, "beacon_timeout");
}

void ToggleSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    initialState.exchange(archive, channel, "initial_state");
}

void CaseSensorProperties::serializeItem(Archive& archive, SetupItemAdaptor channel) {
    exchangeCases(archive, channel);
}

// These values are in the sensor, so channels that share it also share the direction. A revert
// channel therefore needs a different sensor from a channel with direction 0.
void OnChangeSensorProperties::serializeFields(Archive& archive, SetupItemAdaptor sensor, SetupItemAdaptor) {
    revertTimeout.exchange(archive, sensor, "revert_timeout_ms");
    initialDelay.exchange(archive, sensor, "initial_delay_ms");
    direction.exchange(archive, sensor, "direction");
}
