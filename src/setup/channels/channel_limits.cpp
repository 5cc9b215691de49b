/*
 * Finds the numbers that items store in the units of one of their inputs, such as gauge ranges and
 * alarm thresholds, and converts and labels them. A table of places says which kind of item holds
 * which numbers for which reference. `forEachChannelLimits` matches a tree of items against it and
 * hands each match to a visitor as a `ChannelLimits`, with the item that carries the units label.
 * Units are found by following references through sensors that pass on the units of their input.
 * One label, `VID_UNITS`, records the units of stored numbers; another, `VID_INPUT_UNITS`, those
 * of inputs with which a sensor computes.
 */
#include "setup/channels/channel_limits.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/shortest_text.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"

using quor::units::UnitID;
using quor::units::UnitScaling;

namespace {

using Kind = ChannelLimits::Kind;
using Number = ChannelLimits::Number;

/// The place where a kind of items stores the numbers for one of its inputs.
struct Place {
    uint16_t parentTid = 0; ///< 0 for any
    uint16_t tid;
    uint16_t kind; ///< the type of a gauge, or the sensor of a channel; 0 for any
    // The number of the reference to the input. With `isOfEntry` it is that of the first entry,
    // and the entry's index is added.
    uint16_t reference;
    // Points on the input's scale, which are converted with factor and offset. `distances` are
    // differences, for which an offset would be wrong.
    std::vector<uint16_t> values;
    std::vector<uint16_t> distances = {};
    uint16_t condition = 0;  ///< if this setting is on, missing numbers count as 0
    bool isOfParent = false; ///< the parent has the reference
    bool isOfSensor = false; ///< the sensor has the numbers
    bool isOfEntry = false;  ///< each entry of the sensor has the numbers of one input, and their label
};

constexpr uint16_t crossHairX = 75, crossHairY = 76;
// The second input of a channel. `visitPlace` falls back to the first one if the channel has no
// such reference.
constexpr uint16_t errorInput = RID_INPUT + 1;

const std::vector<Place>& places() {
    // Built at the first call and constant from then on, so visitors may keep references to its
    // rows while they run.
    static const std::vector<Place> all = [] {
        std::vector<Place> table{
            // LED rules
            {0, TID_CONDITION, 0, 1, {VID_DOUBLE}, {}, VID_COMPARATOR},
            {0, TID_CONDITION, 0, 2, {VID_DOUBLE2}, {}, VID_COMPARATOR2},
            {0, TID_CONDITION, 0, 3, {VID_MIN, VID_MAX}, {}, VID_INTERPOLATE},
            {TID_CONDITION, TID_GROUP, 0, 1, {VID_DOUBLE}, {VID_TOLERANCE}, VID_COMPARATOR},

            // Gauges
            {0, TID_GAUGE, GAUGE_VALUE, RID_CHANNEL, {VID_LIMITER_START}},
            {0, TID_GAUGE, GAUGE_LIMITER, RID_CHANNEL, {VID_LIMITER_START}, {VID_LIMITER_OFFSET}},
            {0, TID_GAUGE, GAUGE_LIMITER, RID_CHANNEL, {VID_HIDE_BELOW_VALUE, VID_HIDE_ABOVE_VALUE}},
            {0, TID_GAUGE, GAUGE_XHAIR, crossHairX, {VID_X_AXIS_START, VID_X_AXIS_OFFSET}},
            {0, TID_GAUGE, GAUGE_XHAIR, crossHairY, {VID_Y_AXIS_START, VID_Y_AXIS_OFFSET}},
            {TID_GAUGE, TID_GROUP, GAUGE_GRAPH, RID_CHANNEL, {VID_MIN, VID_MAX}},
            {TID_GAUGE, TID_COLOUR_GRADIENT, 0, RID_CHANNEL, {VID_MIN, VID_MAX}, {}, 0, true},

            // Stages, and channels that have the units of their input
            {0, TID_OUTPUT, TID_COLOUR_GRADIENT, RID_INPUT, {VID_MIN, VID_MAX}},
            {0, TID_OUTPUT, TID_LIMIT_FILTER, RID_INPUT, {VID_MIN, VID_MAX}, {}, 0, false, true},
            {0, TID_OUTPUT, TID_RATE_FILTER, RID_INPUT, {}, {VID_FILTER_RATE}, 0, false, true},
            {0, TID_OUTPUT, TID_TIMEOUT_SSR, RID_INPUT, {VID_DOUBLE}},
            {0, TID_OUTPUT, TID_JW99_DISTANCE, RID_INPUT, {VID_RESET_VALUE}, {VID_RESOLUTION}},
            {0, TID_OUTPUT, TID_VALUE_OUT_OF_RANGE, errorInput, {VID_DOUBLE}, {}, VID_COMPARATOR},

            // Logic channels
            {.tid = TID_OUTPUT,
             .kind = TID_ALARM,
             .reference = RID_INPUT,
             .values = {VID_DOUBLE},
             .distances = {VID_TOLERANCE},
             .condition = VID_COMPARATOR,
             .isOfEntry = true},
        };
        const std::vector<uint16_t> scale{VID_MIN, VID_MAX, VID_LOWER_LIMIT_END, VID_LIMITER_START,
                                          VID_FLASH_ALL_START};
        // The size of the graticule is a spacing and not a point on the scale, so it belongs to
        // the distances.
        for (const uint16_t type : {GAUGE_VT_BAR, GAUGE_HT_BAR, GAUGE_VS_BAR, GAUGE_HS_BAR, GAUGE_BAR_TACHO,
                                    GAUGE_ROUND_TACHO, GAUGE_RTACHO_BMP, GAUGE_ARC})
            table.push_back({0, TID_GAUGE, type, RID_CHANNEL, scale, {VID_GRATICULE_SIZE}});
        // Relies on consecutive IDs for the four warning levels: level 2 uses the first source,
        // threshold and tolerance ID plus 2 each. The kind is 0, so gauges of any type match in
        // addition to the rows for their own type.
        for (uint16_t level = 0; level < 4; ++level) {
            const auto of = [level](int first) { return uint16_t(first + level); };
            table.push_back({0,
                             TID_GAUGE,
                             0,
                             of(RID_WARNING_1_SOURCE),
                             {of(VID_WARNING_1_THRESHOLD)},
                             {of(VID_WARNING_1_TOLERANCE)}});
        }
        return table;
    }();
    return all;
}

uint16_t kindOf(const SetupItemAdaptor& item) {
    if (item.getTid() == TID_OUTPUT) return item.getReference(RID_SENSOR).getTid();
    // The items below a gauge, such as the groups of a graph, are matched by the type of the gauge
    // that contains them.
    const SetupItemAdaptor gauge = item.getTid() == TID_GAUGE ? item : item.getParent();
    return gauge.getValueOr<uint16_t>(VID_GAUGE, 0);
}

/// True for a colour map with the colours of a shared one. If it has no range, it also has that of the shared
/// one, until it gets its own by a change of units.
bool hasSharedColours(const SetupItemAdaptor& item) {
    return item.getValueOr<ColourGradient::Style>(VID_COLOUR_GRADIENT, {}) ==
           ColourGradient::Style::SharedPreset;
}

void addNumbers(ChannelLimits& limits, const Place& place, const SetupItemAdaptor& holder) {
    // Whole numbers of 64 bits are codes, which aren't converted.
    if (holder.hasValue(VID_RAW_VALUE_64)) return;
    // The numbers of a condition that is off are converted too.
    const auto isGiven = [&holder](uint16_t vid) { return holder.hasValue(vid); };
    // A condition counts if it is on or has any of its numbers, and then its missing numbers are
    // listed too. They mean 0, which changes with the units: if only a minimum of 20 °C is stored,
    // a change to °F must give 68 for it and 32 for the missing maximum.
    const bool isCondition = place.condition && (holder.getInteger(place.condition) != 0 ||
                                                 std::ranges::any_of(place.values, isGiven));
    const bool areAllMeant = isCondition || hasSharedColours(holder);
    for (const uint16_t vid : place.values)
        if (areAllMeant || holder.hasValue(vid)) limits.numbers.push_back({holder, vid, Kind::Value});
    // A missing distance can be left out, because 0 stays 0 when only a factor is applied.
    for (const uint16_t vid : place.distances)
        if (holder.hasValue(vid)) limits.numbers.push_back({holder, vid, Kind::Distance});
}

void visitEntries(const SetupItemAdaptor& channel, const Place& place,
                  const std::function<void(ChannelLimits&)>& visit) {
    const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR);
    for (uint16_t index = 0; index < std::min<uint16_t>(sensor.itemCount(TID_GROUP), RID_LAST_INPUT);
         ++index) {
        const SetupItemAdaptor entry = sensor.getItem(TID_GROUP, index);
        // Entry 2 belongs to the input with the number `place.reference + 2`. The label is kept in
        // the entry itself, not in the reference as for other places.
        ChannelLimits limits{channel, uint16_t(place.reference + index), {}, entry};
        if (!channel.findReferenceItem(limits.reference)) continue;
        addNumbers(limits, place, entry);
        visit(limits);
    }
}

void visitPlace(const SetupItemAdaptor& item, const Place& place,
                const std::function<void(ChannelLimits&)>& visit) {
    if (place.isOfEntry) return visitEntries(item, place, visit);
    ChannelLimits limits{place.isOfParent ? item.getParent() : item, place.reference, {}};
    limits.labelled = limits.reader.findReferenceItem(limits.reference);
    // Changes `limits.reference` as well, so that the units are later read from the input that was
    // really found.
    if (!limits.labelled && place.reference == errorInput && item.getTid() == TID_OUTPUT)
        limits.labelled = limits.reader.findReferenceItem(limits.reference = RID_INPUT);
    if (!limits.labelled) return;
    addNumbers(limits, place, place.isOfSensor ? item.getReference(RID_SENSOR) : item);
    // Called even if no numbers were found, so visitors must cope with an empty list.
    visit(limits);
}

constexpr int mostStages = 64; // stages may form a loop

bool isStage(const SetupItemAdaptor& item) {
    return item.getTid() == TID_OUTPUT && item.hasValue(VID_NJ_MOD_TYPE) && item.getBool(VID_AUTO, false);
}

/// Rounds to this number of digits, counted from the first one of `magnitude`.
double rounded(double value, double magnitude, int digits) {
    // 0 has no logarithm, so there is no first digit to count from.
    if (magnitude == 0 || !std::isfinite(magnitude)) return value;
    // For a magnitude of 212 and 6 digits the exponent is 6 - 1 - 2 = 3, so the unit is 1000 and
    // three decimals are kept.
    const double unit = std::pow(10, digits - 1 - std::floor(std::log10(std::abs(magnitude))));
    const double result = std::round(value * unit) / unit;
    // Very large or very small numbers can overflow in between. The unrounded value is better than
    // infinity or NaN.
    return std::isfinite(result) ? result : value;
}

/// Removes the rounding errors of conversions. Users enter only a few digits, and the errors are much
/// smaller. `magnitude` is the conversion's offset.
double withoutNoise(double value, double magnitude = 0) {
    constexpr int mostDigits = 12;
    constexpr std::pair<int, double> typedDigits[] = {{6, 5e-9},
                                                      {9, 1e-11}}; // many units have factors with nine digits
    // Adding the offset leaves errors of the offset's size, however small the result is. If 32 °F
    // become 3.6e-15 °C, the offset of about 17.8 sets the scale and the result is rounded to 0.
    magnitude = std::max(std::abs(magnitude), std::abs(value));
    // Tries few digits first and accepts them only if the value is almost exactly that number. 100
    // °F are 37.777… °C: neither 37.7778 nor 37.7777778 is close enough, so the last line returns
    // 37.7777777778.
    for (const auto& [digits, noise] : typedDigits) {
        const double typed = rounded(value, magnitude, digits);
        if (std::abs(typed - value) < magnitude * noise) return typed;
    }
    return rounded(value, value, mostDigits);
}

void labelLimits(ChannelLimits& limits) {
    SetupItemAdaptor reference = limits.reader.findReferenceItem(limits.reference);
    // This setting is written below even if it is false, so it also marks references that have
    // been handled. Their labels are left as they are.
    if (reference.hasValue(VID_LIMITS_WAIT)) return;
    const UnitID shown = limits.units(), own = limits.ownUnits();
    // The numbers wait if there is no channel, or if their label has another quantity than the
    // input, such as a temperature with an input in bar. No conversion exists between those. Must
    // be computed before a missing label is filled in.
    const bool isWaiting = !limits.channel() || (!own.isEmpty() && own.quantity != shown.quantity);
    // Without a label the numbers are taken to be in the units that the input has now.
    if (own.isEmpty()) limits.setOwnUnits(shown);
    reference.changeValueT<bool>(VID_LIMITS_WAIT, isWaiting);
}

/// Calls `visit` for an item and all items below it that may refer to channels.
void forEachReader(const SetupItemAdaptor& item, const std::function<void(const SetupItemAdaptor&)>& visit) {
    visit(item);
    for (const uint16_t tid : Velmora5::getTypeList(item.storeItem()))
        if (tid != TID_REFERENCE && tid != TID_XREF && tid != TID_STATE)
            for (const SetupItemAdaptor child : item.childRange(tid)) forEachReader(child, visit);
}

void labelInputs(const SetupItemAdaptor& reader) {
    for (SetupItemAdaptor reference : reader.childRange(TID_REFERENCE)) {
        const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
        // Keeps existing labels, and skips inputs whose units don't matter to the reader.
        if (reference.hasValue(VID_INPUT_UNITS) || !computesWith(reader, number)) continue;
        SetupItemAdaptor channel = ChannelLimits{reader, number, {}}.channel();
        // The scaling of a sent signal has no units, so its input's units are used.
        if (reader.getTid() != TID_OUTPUT && channel.getBool(VID_AUTO, false) &&
            unitsOfValues(channel).isEmpty())
            channel = ChannelLimits{channel, RID_INPUT, {}}.channel();
        // A channel without units gets a label that says so. Without a channel nothing is stored,
        // so a later call can still add the label.
        if (channel) setInputLabel(reference, unitsOfValues(channel));
    }
}

} // namespace

SetupItemAdaptor ChannelLimits::channel() const {
    SetupItemAdaptor item = reader.getReference(reference);
    for (int count = 0; isStage(item); ++count) {
        // So many stages are taken for a loop, and the result is empty as for a missing input.
        if (count == mostStages) return {};
        item = item.getReference(RID_INPUT);
    }
    return item;
}

UnitID unitsOfValues(SetupItemAdaptor item) {
    // Goes on to the first input as long as an item has no units and its sensor passes on those of
    // its input. A filter without units on a channel in bar thus gives bar. Any other sensor
    // without units ends the search, and the count ends loops.
    for (int count = 0; item && count < mostStages; ++count) {
        const UnitID units = getSensorUnits(item);
        if (!units.isEmpty()) return units;
        if (!isUnitsTransparentSensor(item.getReference(RID_SENSOR))) break;
        item = item.getReference(RID_INPUT);
    }
    return {};
}

UnitID ChannelLimits::units() const {
    // Starts at the referenced item itself and not at `channel()`, so that a stage with units of
    // its own, such as a conversion, decides.
    return unitsOfValues(reader.getReference(reference));
}

UnitID ChannelLimits::ownUnits() const {
    return UnitID::fromText(labelled.getString(VID_UNITS));
}

void ChannelLimits::setOwnUnits(const UnitID& units) {
    if (units != ownUnits()) labelled.setString(VID_UNITS, units.toText());
}

quor::units::NumberKind limitKind(const quor::RCPtr<SetupItem>& channel) {
    const UnifiedChannel* const shown = unifiedChannelOfItem(channel);
    if (!shown) return {};
    // Later cases override earlier ones: first the display units, then the input's units for the
    // raw member, and finally seconds for unconverted times.
    UnitID units = shown->displayUnits();
    // The raw number of a text channel has the units of its input.
    const SetupChannel* const raw = shown->member(UnifiedChannel::Member::Raw);
    if (raw && raw->item() == channel) units = inputKind(shown->item()).unit;
    // Unconverted times are in seconds, even if their units have another name.
    const UnitID own = shown->sensorUnits();
    if (isShownAsTime(*shown->item()) && (own.isEmpty() || own == units)) units = {"s", "time"};
    return {.unit = units, .system = shown->getSetup().getUnitSystem()};
}

quor::units::NumberKind inputKind(const quor::RCPtr<SetupItem>& channel) {
    if (!channel || !channel->isValid()) return {};
    // Units stated for the input take precedence over those found by following the reference.
    UnitID units = getInputUnits(*channel);
    if (units.isEmpty()) units = ChannelLimits{channel.get(), RID_INPUT, {}}.units();
    return {.unit = units, .system = channel->getSetup().getUnitSystem()};
}

void nameInputUnits(SetupItemAdaptor sensor, const SetupItem& channel) {
    if (!hasInputUnits(channel, RID_INPUT) || isUnitsTransparentSensor(sensor) ||
        sensor.getBool(VID_PREDEFINED, false))
        return;
    const UnitID units = inputKind(quor::RCPtr<SetupItem>(const_cast<SetupItem*>(&channel))).unit;
    // If the units are unknown, a text that the sensor already has is kept.
    if (!units.isEmpty()) sensor.changeString(VID_INPUT_UNITS, units.toText());
}

quor::units::NumberKind outputKind(const quor::RCPtr<SetupItem>& channel) {
    const UnifiedChannel* const shown = unifiedChannelOfItem(channel);
    if (!shown) return {};
    // These are the units in which the sensor computes, whereas `limitKind` returns those of the
    // displayed number.
    return {.unit = shown->sensorUnits(), .system = shown->getSetup().getUnitSystem()};
}

quor::String textWithUnit(double number, const quor::units::NumberKind& kind) {
    const quor::String unit = kind.abbreviation();
    return quor::typedNumberText(number) + (unit.empty() ? "" : " " + unit);
}

quor::units::NumberKindGetter limitKindGetter(quor::RCPtr<SetupItem> reader, uint16_t reference) {
    // Captures by value, so the getter may outlive this call. It looks up the units each time and
    // thus follows later changes of the input.
    return [=] {
        if (!reader->isValid()) return quor::units::NumberKind();
        const InputModifierChain chain(reader, reference);
        // Filters don't change the units.
        const quor::RCPtr<SetupItem> shown = chain.conversionStage() ? chain.head() : chain.source();
        quor::units::NumberKind kind = limitKind(shown);
        const quor::RCPtr<SetupItem> own = reader->findReferenceItem(reference);
        // Waiting numbers haven't been converted, so they are shown with the units of their label
        // instead of those of the new input.
        if (own && own->getBool(VID_LIMITS_WAIT, false))
            kind.unit = UnitID::fromText(own->getString(VID_UNITS));
        return kind;
    };
}

double ChannelLimits::Number::value() const {
    // Reads a missing number of a shared colour map from the shared item, but `convert` writes to
    // the holder. The map thereby gets its own range, and other users of the shared one aren't
    // affected.
    const bool isShared = !holder.hasValue(vid) && hasSharedColours(holder);
    return (isShared ? holder.getReference(RID_SENSOR) : holder).getValueOr<double>(vid, 0);
}

void ChannelLimits::Number::convert(const UnitScaling& scaling) {
    const double before = value();
    holder.changeValueT<double>(
        vid, (kind == Kind::Distance ? convertDistance(before, scaling) : convertLimit(before, scaling)) +
                 0.0); // avoids -0
}

void forEachChannelLimits(const SetupItemAdaptor& item, const std::function<void(ChannelLimits&)>& visit) {
    const uint16_t tid = item.getTid(), parentTid = item.getParent().getTid();
    std::optional<uint16_t> kind;
    // Doesn't stop at the first match, as several rows may apply. A limiter gauge matches two rows
    // of its type and the four for warnings, each with its own visit.
    for (const Place& place : places()) {
        if (place.tid != tid || (place.parentTid && place.parentTid != parentTid)) continue;
        // Looked up once at most, and only if a row with the right TIDs asks for a kind.
        if (place.kind && !kind) kind = kindOf(item);
        if (!place.kind || place.kind == kind) visitPlace(item, place, visit);
    }
    for (const uint16_t below : Velmora5::getTypeList(item.storeItem()))
        if (below != TID_REFERENCE && below != TID_XREF && below != TID_STATE)
            for (const SetupItemAdaptor child : item.childRange(below)) forEachChannelLimits(child, visit);
}

double convertLimit(double limit, const UnitScaling& scaling) {
    // An identity returns the stored number untouched, without rounding. From °C to °F, a limit of
    // 100 becomes 100 · 1.8 + 32 = 212.
    return scaling.isIdentity() ? limit : withoutNoise(scaling.apply(limit), scaling.c);
}

double convertDistance(double distance, const UnitScaling& scaling) {
    // Leaves out the offset: a tolerance of 10 °C becomes 18 °F, not 50. The absolute factor keeps
    // a distance from changing its sign if the scaling reverses the direction.
    return scaling.isIdentity() ? distance : withoutNoise(distance * std::abs(scaling.m));
}

bool computesWith(const SetupItemAdaptor& reader, uint16_t number) {
    const uint16_t message = reader.getParent().getReference(RID_SENSOR).getTid();
    // An item that isn't an output counts only as a signal of a sent CAN message, and only with
    // its first input.
    if (reader.getTid() != TID_OUTPUT)
        return number == RID_INPUT && (message == TID_CAN_TRANSMIT || message == TID_CAN_OUTPUT_SSR);
    const SetupItemAdaptor sensor = reader.getReference(RID_SENSOR);
    const SensorTypeInfo& type = sensorTypeInfoOf(sensor);
    // These sensors have limits or checks of their own, or only notice changes.
    constexpr uint16_t others[] = {0,
                                   TID_EVENT_MGR,
                                   TID_ALARM,
                                   TID_COLOUR_GRADIENT,
                                   TID_ERROR_STRING,
                                   TID_ON_CHANGE,
                                   TID_CAN_TRANSMIT,
                                   TID_CAN_OUTPUT_SSR};
    if (!isInputNumber(number) || std::ranges::count(others, type.tid)) return false;
    // Of the channels that the program creates, only raw numbers of texts have their own input units.
    if (reader.getBool(VID_AUTO, false))
        return isIdentityScalar(sensor) && !sensor.getString(VID_INPUT_UNITS).empty();
    // Of the display's own channels, only these calculate with numbers of the user.
    if (reader.getBool(VID_PREDEFINED, false) && type.tid != TID_FUEL && type.tid != TID_DIST_COUNTDOWN)
        return false;
    // Such a sensor just hands on its input in whatever units it has, so no number of its own
    // depends on them.
    if (isUnitsTransparentSensor(sensor) && getSensorUnits(reader).isEmpty()) return false;
    return number == RID_INPUT || !type.keepsUnits; // the other inputs only switch
}

// Distinguishes three states: no label gives `nullopt`, the label for unitless gives empty units,
// and any other gives its units.
std::optional<UnitID> inputLabel(const SetupItemAdaptor& reference) {
    const UnitID units = UnitID::fromText(reference.getString(VID_INPUT_UNITS));
    if (units.isEmpty()) return std::nullopt;
    return units == unitless() ? UnitID() : units;
}

void setInputLabel(SetupItemAdaptor reference, const std::optional<UnitID>& units) {
    // The reverse of `inputLabel`. Empty units are written as the unitless label, because an empty
    // text would read back as no label at all.
    if (units)
        reference.changeString(VID_INPUT_UNITS, (units->isEmpty() ? unitless() : *units).toText());
    else
        reference.deleteValue(VID_INPUT_UNITS);
}

void labelNumbers(const SetupItemAdaptor& item) {
    // Both passes leave finished labels alone, so this may be called again after items have been
    // added.
    forEachChannelLimits(item, labelLimits);
    forEachReader(item, labelInputs);
}

void dropOldLabels(const SetupItemAdaptor& item, const quor::FileVersion& savedBy) {
    constexpr quor::FileVersion firstWithLabels{2, 4, 14};
    // Run this before `labelNumbers`, which keeps the labels that it finds. In the other order,
    // the new labels of an older file would be deleted again.
    if (savedBy >= firstWithLabels) return;
    forEachChannelLimits(item, [](ChannelLimits& limits) {
        // Keeps the label if no channel is connected, since the units of the numbers then can't be
        // taken from an input.
        if (limits.channel()) limits.setOwnUnits({});
    });
    forEachReader(item, [](const SetupItemAdaptor& reader) {
        for (const SetupItemAdaptor reference : reader.childRange(TID_REFERENCE))
            setInputLabel(reference, std::nullopt);
    });
}
