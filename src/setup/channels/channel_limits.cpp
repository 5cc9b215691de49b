#include "setup/channels/channel_limits.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <unordered_map>
#include <unordered_set>

#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/shortest_text.h"
#include "framework/base/translate.h"
#include "framework/units/time_text.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_advice.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/display_names.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"

using quor::units::UnitID;
using quor::units::UnitScaling;

// A number that is compared with a channel, or computes with it, goes on to mean the same value. It is in the
// units in which the value arrives, and a check converts it when these change. Three notes on the reference
// tell what the channel can't:
// - The label: in which units the numbers are, until a check sees them. Copies have it, and what waits for a
//   channel.
// - Lost units: in which the value still comes when the channel has none any more. They go when it has some
//   again, or when the user types another number.
// - First units: those before the channel was called by another quantity, such as "Δ°C". The numbers are in
//   these again when the quantity is, unless the user has typed others.
// Numbers behind a channel that gets its first units are in these from then on.

namespace {

using Kind = ChannelLimits::Kind;
using Number = ChannelLimits::Number;

enum class Holder : uint8_t { Item, Sensor, TableOfSensor, ScalarOfUser };

/// Where items of one kind keep the numbers of one input.
struct Place {
    uint16_t parentTid; ///< 0 for any
    uint16_t tid;
    uint16_t kind; ///< of a gauge, or of a channel's sensor; 0 for any
    uint16_t reference;
    std::vector<uint16_t> values;
    std::vector<uint16_t> distances = {};
    uint16_t condition = 0; ///< a value with which also missing numbers count, as 0
    Holder holder = Holder::Item;
    bool isOfParent = false; ///< the reference is the parent's
    bool hasUnits = false;   ///< also counts without numbers, as those that are shown or given on
};

constexpr uint16_t crossHairX = 75, crossHairY = 76;
constexpr uint16_t errorInput = RID_INPUT + 1;

const std::vector<Place>& places() {
    static const std::vector<Place> all = [] {
        std::vector<Place> table{
            // LED rules
            {0, TID_CONDITION, 0, 1, {VID_DOUBLE}, {}, VID_COMPARATOR},
            {0, TID_CONDITION, 0, 2, {VID_DOUBLE2}, {}, VID_COMPARATOR2},
            {0, TID_CONDITION, 0, 3, {VID_MIN, VID_MAX}, {}, VID_INTERPOLATE},
            {TID_CONDITION, TID_GROUP, 0, 1, {VID_DOUBLE}, {VID_TOLERANCE}, VID_COMPARATOR},

            // Gauges
            {.parentTid = 0,
             .tid = TID_GAUGE,
             .kind = GAUGE_VALUE,
             .reference = RID_CHANNEL,
             .values = {VID_LIMITER_START},
             .hasUnits = true},
            {0, TID_GAUGE, GAUGE_LIMITER, RID_CHANNEL, {VID_LIMITER_START}, {VID_LIMITER_OFFSET}},
            {0, TID_GAUGE, GAUGE_LIMITER, RID_CHANNEL, {VID_HIDE_BELOW_VALUE, VID_HIDE_ABOVE_VALUE}},
            {0, TID_GAUGE, GAUGE_XHAIR, crossHairX, {VID_X_AXIS_START, VID_X_AXIS_OFFSET}},
            {0, TID_GAUGE, GAUGE_XHAIR, crossHairY, {VID_Y_AXIS_START, VID_Y_AXIS_OFFSET}},
            {TID_GAUGE, TID_GROUP, GAUGE_GRAPH, RID_CHANNEL, {VID_MIN, VID_MAX}},
            {TID_GAUGE, TID_COLOUR_GRADIENT, 0, RID_CHANNEL, {VID_MIN, VID_MAX}, {}, 0, Holder::Item, true},

            // Stages, and channels that have the units of their input
            {0, TID_OUTPUT, TID_COLOUR_GRADIENT, RID_INPUT, {VID_MIN, VID_MAX}},
            {0, TID_OUTPUT, TID_LIMIT_FILTER, RID_INPUT, {VID_MIN, VID_MAX}, {}, 0, Holder::Sensor},
            {0, TID_OUTPUT, TID_RATE_FILTER, RID_INPUT, {}, {VID_FILTER_RATE}, 0, Holder::Sensor},
            {0, TID_OUTPUT, TID_TIMEOUT_SSR, RID_INPUT, {VID_DOUBLE}},
            {0, TID_OUTPUT, TID_JW99_DISTANCE, RID_INPUT, {VID_RESET_VALUE}, {VID_RESOLUTION}},
            {0, TID_OUTPUT, TID_VALUE_OUT_OF_RANGE, errorInput, {VID_DOUBLE}, {}, VID_COMPARATOR},

            // Channels that take the value as it is shown
            {0, TID_OUTPUT, TID_PERFORMANCE_TIMER, RID_INPUT, {VID_LOW, VID_HIGH}},
            {0, TID_OUTPUT, TID_SCALAR, RID_INPUT, {}, {}, 0, Holder::ScalarOfUser, false, true},
            {0, TID_OUTPUT, TID_FUNCTION, RID_INPUT, {VID_FTI_DOUBLE}, {}, 0, Holder::TableOfSensor},
            {0, TID_OUTPUT, TID_FUNCTION_STRING, RID_INPUT, {VID_FTI_DOUBLE}, {}, 0, Holder::TableOfSensor},

            // Codes
            {.parentTid = 0,
             .tid = TID_OUTPUT,
             .kind = TID_BIT_STRING,
             .reference = RID_INPUT,
             .hasUnits = true},
            {.parentTid = 0,
             .tid = TID_OUTPUT,
             .kind = TID_BITMAP_SEL,
             .reference = RID_INPUT,
             .hasUnits = true},
        };
        const std::vector<uint16_t> scale{VID_MIN, VID_MAX, VID_LOWER_LIMIT_END, VID_LIMITER_START,
                                          VID_FLASH_ALL_START};
        for (const uint16_t type : {GAUGE_VT_BAR, GAUGE_HT_BAR, GAUGE_VS_BAR, GAUGE_HS_BAR, GAUGE_BAR_TACHO,
                                    GAUGE_ROUND_TACHO, GAUGE_RTACHO_BMP, GAUGE_ARC})
            table.push_back({0, TID_GAUGE, type, RID_CHANNEL, scale, {VID_GRATICULE_SIZE}});
        // The numbers in a script, and those of sensors that compute with whatever comes
        for (const SensorTypeInfo& type : sensorTypeTable())
            for (uint16_t number = type.keepsUnits ? 2 : 1; type.takesPlainInputs && isInputNumber(number);
                 ++number)
                table.push_back({.parentTid = 0,
                                 .tid = TID_OUTPUT,
                                 .kind = type.tid,
                                 .reference = number,
                                 .hasUnits = true});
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
    const SetupItemAdaptor gauge = item.getTid() == TID_GAUGE ? item : item.getParent();
    return gauge.getValueOr<uint16_t>(VID_GAUGE, 0);
}

void addNumbers(ChannelLimits& limits, const Place& place, const SetupItemAdaptor& holder) {
    // Whole numbers of 64 bits are codes.
    if (holder.hasValue(VID_RAW_VALUE_64)) return;
    // Without the condition, those that the user gave wait until he wants them again.
    const auto isGiven = [&holder](uint16_t vid) { return holder.hasValue(vid); };
    const bool areAllMeant = place.condition && (holder.getInteger(place.condition) != 0 ||
                                                 std::ranges::any_of(place.values, isGiven));
    for (const uint16_t vid : place.values)
        if (areAllMeant || holder.hasValue(vid)) limits.numbers.push_back({holder, vid, Kind::Value});
    for (const uint16_t vid : place.distances)
        if (holder.hasValue(vid)) limits.numbers.push_back({holder, vid, Kind::Distance});
}

void visitPlace(const SetupItemAdaptor& item, const Place& place,
                const std::function<void(ChannelLimits&)>& visit) {
    ChannelLimits limits{place.isOfParent ? item.getParent() : item, place.reference, {}};
    if (!limits.reader.findReferenceItem(limits.reference)) {
        if (place.reference != errorInput || item.getTid() != TID_OUTPUT) return;
        limits.reference = RID_INPUT;
    }
    if (place.holder == Holder::Item) {
        addNumbers(limits, place, item);
    } else {
        const SetupItemAdaptor sensor = item.getReference(RID_SENSOR);
        if (place.holder == Holder::Sensor) addNumbers(limits, place, sensor);
        // One that passes its input on gives it in the same units.
        const bool passesOn = isIdentityFunctionTable(sensor) && getNamedUnits(item).isEmpty();
        if (place.holder == Holder::TableOfSensor && !(passesOn && item.getBool(VID_PREDEFINED, false)))
            for (const SetupItemAdaptor point : sensor.childRange(TID_FT_IOPAIR)) {
                addNumbers(limits, place, point);
                if (passesOn) limits.numbers.push_back({point, VID_FTO_DOUBLE, Kind::Value});
            }
        // The program keeps its own up to date.
        if (place.holder == Holder::ScalarOfUser && !item.getBool(VID_AUTO, false) &&
            !isIdentityScalar(sensor))
            limits.numbers.push_back({sensor, VID_MULTIPLIER, Kind::Factor});
    }
    if (!limits.numbers.empty() || place.hasUnits) visit(limits);
}

constexpr int mostStages = 64; // they may lead in a circle

bool isStage(const SetupItemAdaptor& item) {
    return item.getTid() == TID_OUTPUT && item.hasValue(VID_NJ_MOD_TYPE) && item.getBool(VID_AUTO, false);
}

/// To so many digits, of which the first is that of another number.
double rounded(double value, double magnitude, int digits) {
    if (magnitude == 0 || !std::isfinite(magnitude)) return value;
    const double unit = std::pow(10, digits - 1 - std::floor(std::log10(std::abs(magnitude))));
    const double result = std::round(value * unit) / unit;
    return std::isfinite(result) ? result : value;
}

/// What comes back from other units is what it was: nobody types more than a few digits, and what conversions
/// cut off is far behind these. The magnitude is that of the largest number in the sum.
double withoutNoise(double value, double magnitude = 0) {
    constexpr int mostDigits = 12;
    constexpr std::pair<int, double> typedDigits[] = {{6, 5e-9},
                                                      {9, 1e-11}}; // many units have nine themselves
    magnitude = std::max(std::abs(magnitude), std::abs(value));
    for (const auto& [digits, noise] : typedDigits) {
        const double typed = rounded(value, magnitude, digits);
        if (std::abs(typed - value) < magnitude * noise) return typed;
    }
    return rounded(value, value, mostDigits);
}

/// Makes the same of an input in other units.
void convertScalar(SetupItemAdaptor& scalar, const UnitScaling& scaling) {
    const UnitScaling former{getSensorMultiplier(scalar), getSensorOffset(scalar)};
    if (isSensorReciprocal(scalar)) {
        if (scaling.c == 0) setSensorMultiplier(scalar, withoutNoise(former.m * scaling.m));
        return;
    }
    const UnitScaling now = scaling.inverse().then(former);
    setSensorMultiplier(scalar, withoutNoise(now.m));
    setSensorOffset(scalar, withoutNoise(now.c, former.c));
}

} // namespace

SetupItemAdaptor ChannelLimits::channel() const {
    SetupItemAdaptor item = reader.getReference(reference);
    for (int count = 0; isStage(item); ++count) {
        if (count == mostStages) return {};
        item = item.getReference(RID_INPUT);
    }
    return item;
}

UnitID ChannelLimits::units() const {
    SetupItemAdaptor item = reader.getReference(reference);
    for (int count = 0; item && count < mostStages; ++count) {
        const UnitID units = getSensorUnits(item);
        if (!units.isEmpty()) return units;
        if (!isUnitsTransparentSensor(item.getReference(RID_SENSOR))) break;
        item = item.getReference(RID_INPUT);
    }
    return {};
}

quor::units::NumberKind limitKind(const quor::RCPtr<SetupItem>& channel, bool isDistance) {
    const UnifiedChannel* const shown = unifiedChannelOfItem(channel);
    if (!shown) return {};
    UnitID units = shown->displayUnits();
    // The number behind a text is what that reads.
    const SetupChannel* const raw = shown->member(UnifiedChannel::Member::Raw);
    if (raw && raw->item() == channel) units = inputKind(shown->item()).unit;
    // Times come in seconds, whatever somebody calls them, unless they are converted.
    const UnitID own = shown->sensorUnits();
    if (isShownAsTime(*shown->item()) && (own.isEmpty() || own == units)) {
        const bool isClock = quor::String(usualFormat(shown->item())).StartsWith(L"H"); // begins with hours
        units = quor::units::secondsOfTime(isClock && !isDistance); // a tolerance of 1:00 is a minute
    }
    return {.unit = units, .system = shown->getSetup().getUnitSystem(), .isDistance = isDistance};
}

quor::units::NumberKind inputKind(const quor::RCPtr<SetupItem>& channel, bool isDistance) {
    if (!channel || !channel->isValid()) return {};
    UnitID units = getInputUnits(*channel);
    if (units.isEmpty()) units = ChannelLimits{channel.get(), RID_INPUT, {}}.units();
    return {.unit = units, .system = channel->getSetup().getUnitSystem(), .isDistance = isDistance};
}

quor::units::NumberKind outputKind(const quor::RCPtr<SetupItem>& channel, bool isDistance) {
    const UnifiedChannel* const shown = unifiedChannelOfItem(channel);
    if (!shown) return {};
    return {
        .unit = shown->sensorUnits(), .system = shown->getSetup().getUnitSystem(), .isDistance = isDistance};
}

quor::String textWithUnit(double number, const quor::units::NumberKind& kind) {
    if (const quor::String time = timeText(number, kind.unit); !time.empty()) return time;
    const quor::String unit = kind.abbreviation();
    return quor::typedNumberText(number) + (unit.empty() ? "" : " " + unit);
}

std::function<quor::units::NumberKind()> limitKindGetter(quor::RCPtr<SetupItem> reader, uint16_t reference,
                                                         bool isDistance) {
    return [=] {
        if (!reader->isValid()) return quor::units::NumberKind();
        const InputModifierChain chain(reader, reference);
        // Filters give on what they get.
        return limitKind(chain.conversionStage() ? chain.head() : chain.source(), isDistance);
    };
}

void ChannelLimits::Number::convert(const UnitScaling& scaling) {
    if (kind == Kind::Factor) return convertScalar(holder, scaling);
    const double before = holder.getValueOr<double>(vid, 0);
    holder.changeValueT<double>(
        vid, (kind == Kind::Distance ? convertDistance(before, scaling) : convertLimit(before, scaling)) +
                 0.0); // never -0
}

void forEachChannelLimits(const SetupItemAdaptor& item, const std::function<void(ChannelLimits&)>& visit) {
    const uint16_t tid = item.getTid(), parentTid = item.getParent().getTid();
    std::optional<uint16_t> kind;
    for (const Place& place : places()) {
        if (place.tid != tid || (place.parentTid && place.parentTid != parentTid)) continue;
        if (place.kind && !kind) kind = kindOf(item);
        if (!place.kind || place.kind == kind) visitPlace(item, place, visit);
    }
    for (const uint16_t below : Velmora5::getTypeList(item.storeItem()))
        if (below != TID_REFERENCE && below != TID_XREF && below != TID_STATE)
            for (const SetupItemAdaptor child : item.childRange(below)) forEachChannelLimits(child, visit);
}

double convertLimit(double limit, const UnitScaling& scaling) {
    return scaling.isIdentity() ? limit : withoutNoise(scaling.apply(limit), scaling.c);
}

double convertDistance(double distance, const UnitScaling& scaling) {
    return scaling.isIdentity() ? distance : withoutNoise(distance * std::abs(scaling.m));
}

void forEachCopiedReference(
    const SetupItemAdaptor& original, const SetupItemAdaptor& copy,
    const std::function<void(const SetupItemAdaptor& reference, const SetupItemAdaptor& copied)>& visit) {
    for (const uint16_t tid : Velmora5::getTypeList(original.storeItem())) {
        for (uint32_t index = 0; index < original.itemCount(tid); ++index) {
            const SetupItemAdaptor child = original.getItem(tid, index), copied = copy.getItem(tid, index);
            if (tid == TID_REFERENCE)
                visit(child, copied);
            else
                forEachCopiedReference(child, copied, visit);
        }
    }
}

void labelChannelLimits(const SetupItemAdaptor& original, const SetupItemAdaptor& copy) {
    std::unordered_map<Velmora5::ItemHandle, UnitID> units;
    forEachChannelLimits(original, [&](const ChannelLimits& limits) {
        if (const UnitID known = limits.units(); !known.isEmpty())
            units[limits.reader.findReferenceItem(limits.reference).storeItem()] = known;
    });
    if (units.empty()) return;
    forEachCopiedReference(original, copy, [&](const auto& reference, const auto& copied) {
        if (const auto known = units.find(reference.storeItem()); known != units.end())
            labelLimits(copied, known->second);
    });
}

void labelLimits(SetupItemAdaptor reference, const UnitID& units) {
    if (!units.isEmpty()) reference.setString(VID_UNITS, units.toText());
}

namespace {

/// On a reference: the units that count instead of those that the channel has by now.
constexpr uint16_t lostUnitsVid = VID_UNITS_OVERRIDE;

UnitID takeUnits(SetupItemAdaptor reference, uint16_t vid) {
    const UnitID units = UnitID::fromText(reference.getString(vid));
    if (!units.isEmpty()) reference.deleteValue(vid);
    return units;
}

quor::RCPtr<SetupItem> logicConditionOf(const SetupItem& reader, uint16_t number) {
    const quor::RCPtr<SetupItem> sensor = reader.getReference(RID_SENSOR);
    if (!sensor || sensor->getTid() != TID_ALARM || !isInputNumber(number)) return nullptr;
    return sensor->itemAt(TID_GROUP, number - RID_INPUT);
}

/// Logic channels store the units of their limits.
void nameLogicLimit(const SetupItem& reader, uint16_t number, const UnitID& units) {
    if (const quor::RCPtr<SetupItem> condition = logicConditionOf(reader, number))
        condition->changeString(VID_UNITS, units.toText());
}

bool isSentSignal(const SetupItem& item) {
    const quor::RCPtr<SetupItem> message = item.getParent();
    const uint16_t kind = message ? getReferenceTid(*message, RID_SENSOR) : 0;
    return kind == TID_CAN_TRANSMIT || kind == TID_CAN_OUTPUT_SSR;
}

quor::String describeLostUnits(const quor::String& name) {
    return quor::translate(
               "'%0' has no units now. Limits and scales that read it were converted to the "
               "numbers that are sent. Texts with Input Units were not.")
        .arg(name);
}

/// From other units, or to none any more.
quor::String describeOtherValue(const quor::String& name, const quor::String& from, const quor::String& to) {
    if (to.empty() && !from.empty()) return describeLostUnits(name);
    return quor::translate(
               "'%0' comes in \"%1\" now, and no longer in \"%2\": its numbers are other "
               "values for all that reads it.")
        .arg(name)
        .arg(to)
        .arg(from);
}

/// What others read of it.
quor::RCPtr<SetupItem> shownOf(SetupItem& channel) {
    const quor::RCPtr<SetupItem> shown = getXref(channel, RID_UNITS_COMPANION);
    return shown ? shown : quor::RCPtr<SetupItem>(&channel);
}

void tellOfOtherValue(SetupItem& channel, const UnitID& former, const UnitID& now) {
    const quor::RCPtr<SetupItem> shown = shownOf(channel);
    if (getConsumers(*shown).empty()) return;
    const quor::units::UnitSystem& units = *channel.getSetup().getUnitSystem();
    channel.getSetup().getSetupCheck().addAdhocChange(
        std::bind_front(describeOtherValue, shown->getString(VID_NAME)), units.abbreviationOf(former),
        units.abbreviationOf(now), quor::RCPtr<SetupItem>(&channel));
}

/// Whether the list tells that the value comes in these units, and no longer in the first ones.
bool isToldOfOtherValue(const SetupItem& channel, const SetupItem& shown, const UnitID& units) {
    const quor::String subject = describeOtherValue(shown.getString(VID_NAME), {}, {});
    const quor::String last = channel.getSetup().getUnitSystem()->abbreviationOf(units);
    return std::ranges::any_of(channel.getSetup().getSetupCheck().rows(), [&](const auto& row) {
        return row->change.subject == subject && row->change.to == last;
    });
}

/// Until it has units again.
void tellOfReturnedNumbers(SetupItem& channel, const UnitID& former) {
    const quor::RCPtr<SetupItem> shown = getXref(channel, RID_UNITS_COMPANION);
    const quor::String name = (shown ? *shown : channel).getString(VID_NAME);
    channel.getSetup().getSetupCheck().addAdhocState(
        [&name](const quor::String&) { return describeLostUnits(name); },
        channel.getSetup().getUnitSystem()->abbreviationOf(former), quor::RCPtr<SetupItem>(&channel));
}

/// Whether the user has made the conversion from which the channel's values come.
bool convertsItself(SetupItem& channel) {
    const bool isReceived =
        computeChannelFlags(channel) & ChannelFlag::Can; // an import asks before others know
    return !isReceived && !channel.isPredefined() && !isSensorFromLibrary(channel);
}

/// Whether the values arrive in units all the same, as a conversion on the way gives them.
bool isConverted(const SetupItemAdaptor& reference) {
    const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
    SetupItemAdaptor item = reference.getParent().getReference(number);
    for (int count = 0; isStage(item) && count < mostStages; ++count) {
        if (!getNamedUnits(item).isEmpty()) return true;
        item = item.getReference(RID_INPUT);
    }
    return false;
}

bool isBehindText(const quor::RCPtr<SetupItem>& number) {
    return getXref(*ownerOfCompanion(number), RID_RAW_COMPANION) == number;
}

/// Texts have none, and what reads the number behind them goes by the family, too.
bool comesWithoutUnits(const quor::RCPtr<SetupItem>& channel) {
    const UnifiedChannel* const source = unifiedChannelOfItem(channel);
    return source && (source->flags() & ChannelFlag::Text || source->sensorUnits().isEmpty());
}

/// What is compared with the value, or computes with it, was meant for the number that comes, or for the one
/// that came while the value had units. Answers those if they were others.
UnitID nameNumbers(SetupItem& channel, const quor::RCPtr<SetupItem>& value, const UnitID& units) {
    // Units that are named for the display alone stay, and so do the numbers in them.
    const bool isFirstName = getUnitsMode(channel) != ChannelUnitsMode::Override;
    const bool isNamedAnew = convertsItself(channel);
    UnitID others;
    forEachReading(value, [&](const quor::RCPtr<SetupItem>& reference) {
        const SetupItemAdaptor own(reference.get());
        const UnitID lost = takeUnits(own, lostUnitsVid);
        UnitID kept = takeLimitsLabel(own);
        if (kept.isEmpty()) kept = lost;
        if (kept.isEmpty() && !isFirstName) return;
        if (isNamedAnew) kept = units;
        if (!kept.isEmpty() && kept != units) others = kept;
        if (kept.isEmpty()) kept = units;
        tellUnitsOfNumbers(*reference, kept);
        forEachBehindText(*reference, [&](const auto& behind) { tellUnitsOfNumbers(*behind, kept); });
    });
    return others;
}

/// All that are compared with what the reference brings, or compute with it.
std::vector<Number> numbersOf(SetupItem& reference) {
    const quor::RCPtr<SetupItem> reader = reference.getParent();
    std::vector<Number> numbers;
    forEachChannelLimits(reader.get(), [&](const ChannelLimits& limits) {
        if (limits.reader.findReferenceItem(limits.reference) == SetupItemAdaptor(&reference))
            numbers.insert(numbers.end(), limits.numbers.begin(), limits.numbers.end());
    });
    if (const auto condition = logicConditionOf(*reader, reference.getValueOr<uint16_t>(VID_RID, 0)))
        for (const auto& [vid, kind] : {std::pair(VID_DOUBLE, Kind::Value), {VID_TOLERANCE, Kind::Distance}})
            if (condition->hasValue(vid)) numbers.push_back({condition.get(), vid, kind});
    return numbers;
}

} // namespace

void forEachReading(const quor::RCPtr<SetupItem>& value,
                    const std::function<void(const quor::RCPtr<SetupItem>& reference)>& visit) {
    std::unordered_set<const SetupItem*> known;
    std::vector<quor::RCPtr<SetupItem>> sources{value};
    while (!sources.empty()) {
        const quor::RCPtr<SetupItem> source = sources.back();
        sources.pop_back();
        if (!known.insert(source.get()).second) continue;
        for (const quor::RCPtr<SetupItem>& reference : source->getReferrers()) {
            const quor::RCPtr<SetupItem> reader = reference->getParent();
            if (reader->getTid() == TID_XREF) continue;
            visit(reference);
            // So do the program's own ones, which scale what is sent.
            const bool isUnnamed = reader->getBool(VID_AUTO, false) && getSensorUnits(*reader).isEmpty();
            // A text goes on to take the same numbers.
            if (reader->getTid() != TID_OUTPUT || !(isUnitsTransparent(*reader) || isUnnamed) ||
                isBehindText(reader))
                continue;
            sources.push_back(reader);
            // Others read it there.
            if (const quor::RCPtr<SetupItem> shown = getXref(*reader, RID_UNITS_COMPANION))
                sources.push_back(shown);
        }
    }
}

bool convertNumbers(SetupItem& reference, const UnitScaling& scaling) {
    const quor::RCPtr<SetupItem> reader = reference.getParent();
    SetupItemAdaptor own(&reference);
    if (isSentSignal(*reader)) {
        const UnitScaling all = takeScalingOfSent(own).then(scaling);
        own.changeValueT<double>(VID_MULTIPLIER, all.m);
        own.changeValueT<double>(VID_OFFSET, all.c);
        return true;
    }
    std::vector<Number> numbers = numbersOf(reference);
    if (scaling.isIdentity() || numbers.empty()) return !numbers.empty();
    if (reader->getTid() == TID_OUTPUT) {
        unshareSensor(*reader);
        numbers = numbersOf(reference);
    }
    for (Number& number : numbers) number.convert(scaling);
    return true;
}

UnitScaling takeScalingOfSent(SetupItemAdaptor reference) {
    const UnitScaling scaling{reference.getValueOr<double>(VID_MULTIPLIER, 1),
                              reference.getValueOr<double>(VID_OFFSET, 0)};
    for (const uint16_t vid : {VID_MULTIPLIER, VID_OFFSET})
        if (reference.hasValue(vid)) reference.deleteValue(vid);
    return scaling;
}

void tellUnitsOfNumbers(SetupItem& reference, const UnitID& units) {
    const quor::RCPtr<SetupItem> reader = reference.getParent();
    const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
    bool hasLimits = isSentSignal(*reader) || isPlainInput(*reader, number);
    forEachChannelLimits(reader.get(), [&](const ChannelLimits& limits) {
        hasLimits |= limits.reader.findReferenceItem(limits.reference) == SetupItemAdaptor(&reference);
    });
    if (hasLimits) labelLimits(&reference, units);
    nameLogicLimit(*reader, number, units);
}

UnitID takeLimitsLabel(const SetupItemAdaptor& reference) {
    return takeUnits(reference, VID_UNITS);
}

UnitID lostUnits(const SetupItemAdaptor& reference, const quor::RCPtr<SetupItem>& channel) {
    if (!reference) return {};
    UnitID kept = UnitID::fromText(reference.getString(lostUnitsVid));
    // Older programs had one place for both.
    if (kept.isEmpty()) kept = UnitID::fromText(reference.getString(VID_UNITS));
    if (kept.isEmpty() || !comesWithoutUnits(channel) || isConverted(reference)) return {};
    // The number behind a text has the units that the text takes.
    const UnitID taken = isBehindText(channel) ? getInputUnits(*channel) : UnitID();
    return taken.isEmpty() ? kept : taken;
}

void keepLostUnits(SetupItemAdaptor reference, const UnitID& units) {
    if (!units.isEmpty()) reference.changeString(lostUnitsVid, units.toText());
}

UnitID takeUnitsOfNumbers(const SetupItemAdaptor& reference, const quor::RCPtr<SetupItem>& channel) {
    keepLostUnits(reference, lostUnits(reference, channel));
    const UnitID label = takeLimitsLabel(reference);
    if (!channel || comesWithoutUnits(channel)) return label;
    const UnitID former = takeUnits(reference, lostUnitsVid);
    return label.isEmpty() && !isConverted(reference) ? former : label;
}

namespace {

UnitID renameNumbers(SetupItem& channel, const UnitID& former, const UnitID& now);

/// What a reader takes in the former units, on the way or by itself, it takes in the new ones.
void renameInput(SetupItem& reader, const UnitID& former, const UnitID& now) {
    if (isSentSignal(reader) && getNamedUnits(reader) == former) reader.setString(VID_UNITS, now.toText());
    if (reader.getTid() != TID_OUTPUT || reader.isPredefined() || isSensorFromLibrary(reader)) return;
    const UnitID made = getSensorUnits(reader);
    const bool isConversion = InputModifierChain::kindOf(reader) == InputModifierChain::Kind::Conversion;
    if (isConversion && made == former)
        setSensorUnits(reader, now);
    else if (!isConversion && getInputUnits(reader) == former && !isSensorShared(reader))
        setInputUnits(reader, now);
    if (getSensorUnits(reader) != made) renameNumbers(reader, former, now);
}

/// On a reference, in lines: the units in which it took its channel until that got another quantity, those
/// that came then, and the numbers as they were taken over.
constexpr uint16_t firstUnitsVid = VID_LONG_VARSTR;

/// Who has called a channel wrongly for a while finds all as before, except what he typed meanwhile. So the
/// first units are those in which the reference takes its channel once these count again. The numbers are in
/// the former ones, and go back into those that they had first of that quantity.
UnitID takeFirstUnits(SetupItem& reference, const quor::String& channel, UnitID& former, const UnitID& now) {
    const Setup& setup = reference.getSetup();
    const quor::RCPtr<SetupItem> reader = reference.getParent();
    // Conversions replace the reference of what takes units of its own.
    const auto input = reference.getValueOr<uint16_t>(VID_RID, 0);
    const bool isSent = isSentSignal(*reader),
               isConverted = !isSent && input == RID_INPUT && !getInputUnits(*reader).isEmpty();
    SetupItem& keeper = isSent || isConverted ? *reader : reference;
    const auto numbers = [&] {
        quor::String text = isSent ? channel : quor::String();
        if (isConverted) text = ChannelLimits{reader.get(), input, {}}.channel().getString(VID_NAME);
        for (const Number& number : numbersOf(reference))
            text += " " + quor::typedNumberText(number.holder.getValueOr<double>(number.vid, 0));
        return text;
    };
    UnitID first = former;
    const quor::StringList noted = quor::split(keeper.getString(firstUnitsVid), "\n", quor::EmptyParts::Keep);
    if (noted.size() == 3) {
        // The program has converted them since, if the channel was called by several units of that quantity.
        const UnitID called = UnitID::fromText(noted[1]);
        const auto since = isSent ? std::nullopt : findUnitsConversion(setup, former, called);
        if (since) convertNumbers(reference, *since);
        if (numbers() == noted[2]) {
            first = UnitID::fromText(noted[0]);
            if (since) former = called;
        } else if (since) {
            convertNumbers(reference, since->inverse());
        }
    }
    const bool isBack = findUnitsConversion(setup, first, now).has_value();
    keeper.changeString(firstUnitsVid,
                        isBack ? quor::String() : first.toText() + "\n" + now.toText() + "\n" + numbers());
    return isBack ? first : now;
}

/// The channel gives the same numbers, which are of another quantity now. So what is compared with them goes
/// back into the units that they had, and takes the new ones. A check brings it into those that are shown.
/// Answers the units in which something took the channel when it last had this quantity, if they were others.
UnitID renameNumbers(SetupItem& channel, const UnitID& former, const UnitID& now) {
    const Setup& setup = channel.getSetup();
    const quor::RCPtr<SetupItem> value = shownOf(channel);
    const quor::String name = value->getString(VID_NAME);
    const bool isKnown = setup.getUnitSystem()->findUnit(former);
    std::vector<std::pair<quor::RCPtr<SetupItem>, UnitID>> references;
    const auto unitsOf = [](const SetupItem& reference) {
        const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
        return ChannelLimits{reference.getParent().get(), number, {}}.units();
    };
    const auto note = [&](const quor::RCPtr<SetupItem>& reference) {
        references.emplace_back(reference, unitsOf(*reference));
    };
    forEachReading(value, [&](const auto& reference) {
        note(reference);
        forEachBehindText(*reference, note);
    });
    const auto update = [](const quor::RCPtr<SetupItem>& shownAnew) {
        UnifiedChannel* const family = unifiedChannelOfItem(shownAnew);
        if (!family || family->item() != shownAnew) return;
        try {
            updateCompanions(*family);
        } catch (const quor::Exception&) {
            // It is told when the step ends.
        }
    };
    update(quor::RCPtr<SetupItem>(&channel));
    for (const auto& [reference, units] : references)
        if (reference->isValid() && isUnitsTransparent(*reference->getParent()))
            update(reference->getParent());
    UnitID first;
    for (const auto& [reference, units] : references) {
        if (!reference->isValid()) continue;
        const quor::RCPtr<SetupItem> reader = reference->getParent();
        const UnitScaling back = findUnitsConversion(setup, units, former).value_or(UnitScaling());
        const bool hasNumbers = convertNumbers(*reference, back);
        UnitID taken = former;
        const UnitID meant = takeFirstUnits(*reference, name, taken, now);
        // What nobody can convert is told. What has no numbers may be meant for the units that are shown
        // again.
        if (unitsOf(*reference) != meant && (hasNumbers || !isKnown))
            tellUnitsOfNumbers(*reference, meant);
        else if (hasNumbers && !(back.isIdentity() && taken == former) &&
                 getReferenceTid(*reader, RID_SENSOR) != TID_ALARM)
            labelLimits(reference.get(), taken);
        renameInput(*reader, former, meant);
        if (meant != now) first = meant;
    }
    return first;
}

} // namespace

void nameLimits(SetupItem& channel, const UnitID& former, const UnitID& now) {
    const quor::RCPtr<SetupItem> value = shownOf(channel);
    const bool isTold = isToldOfOtherValue(channel, *value, former);
    if (former.isEmpty() == now.isEmpty()) {
        const auto scaling = findUnitsConversion(channel.getSetup(), former, now);
        const UnitID others = scaling ? UnitID() : renameNumbers(channel, former, now);
        if (isTold || !others.isEmpty() || (scaling && !scaling->isIdentity()))
            tellOfOtherValue(channel, isTold || others.isEmpty() ? former : others, now);
    } else if (now.isEmpty()) {
        forEachReading(value, [&](const auto& reference) { keepLostUnits(reference.get(), former); });
        if (ownsSensor(channel)) keepLostUnits(channel.getReference(RID_SENSOR).get(), former);
        const bool isConverted = value.get() != &channel && !getConsumers(*value).empty();
        if (isTold)
            tellOfOtherValue(channel, former, now);
        else
            tellOfReturnedNumbers(channel, isConverted ? former : UnitID());
    } else {
        const UnitID others = nameNumbers(channel, value, now);
        if (!isTold) tellOfReturnedNumbers(channel, {});
        if (isTold || !others.isEmpty()) tellOfOtherValue(channel, isTold ? former : others, now);
    }
}
