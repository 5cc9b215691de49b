/*
 * Computes what channels show from simulated raw inputs, carries a chosen value back to the input
 * it comes from, and works out which values a channel can take. These tasks walk the same chain,
 * from a channel along RID_INPUT to the first one that has no input or doesn't simply show it. On
 * the way back, convert applies the mask, scaling and limits of a channel; revert undoes the
 * scaling in the other direction, so the two must be changed together. Channels may form loops, so
 * the walks remember where they have been.
 */
#include "setup/channels/channel_values.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "maths/formula_evaluator.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/channels/channel_scaling.h"
#include "setup/channels/gauge_format.h"
#include "setup/channels/gps_inputs.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/setup_channel.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;
using quor::Variant;

namespace {

constexpr uint64_t allBits = ~uint64_t{0};

bool isEvaluated(const SetupChannel& channel) {
    return channel.flags() & (ChannelFlag::Alarm | ChannelFlag::ErrorText);
}

bool isOnOrOff(const SetupChannel& channel) {
    // Such channels end the walks for ranges and value counts, whatever their inputs are.
    return isEvaluated(channel) || channel.flags() & ChannelFlag::OnChange;
}

uint16_t sensorTidOf(const SetupChannel& channel) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    return sensor ? sensor->getTid() : 0;
}

bool isMaths(const SetupChannel& channel) {
    return sensorTidOf(channel) == TID_MATHS;
}

bool isKnownToDisplayOnly(const SetupChannel& channel) {
    return sensorTypeInfo(sensorTidOf(channel)).isKnownToDisplayOnly;
}

/// True if the value is that of the first input, unchanged or converted.
bool showsInput(const SetupChannel& channel) {
    // A channel without a sensor counts too, as convert passes its input on unchanged.
    return !isEvaluated(channel) && !isMaths(channel) && !isKnownToDisplayOnly(channel);
}

/// Returns the channel or stage that an input refers to, or null.
SetupChannel* inputOf(const SetupChannel& channel, uint16_t number) {
    const RCPtr<SetupItem> input = channel.item()->getReference(number);
    return input ? input->getChannel() : nullptr;
}

std::vector<RCPtr<SetupItem>> entriesOf(const RCPtr<SetupItem>& sensor) {
    const RCPtr<SetupGroup> entries = sensor ? sensor->findGroup(TID_GROUP) : nullptr;
    return entries ? entries->items() : std::vector<RCPtr<SetupItem>>();
}

/// Returns the bits of the nearest whole number, as conversions may cause small errors.
uint64_t bitsOf(const Variant& value) {
    const bool isReal = value.type() == Variant::Type::Double || value.type() == Variant::Type::Float;
    // Conversions may turn 3 into 2.9999999, which would lose a whole unit if it were cut off.
    // Whole numbers skip the detour through double, which is exact only up to 53 bits.
    return isReal ? Variant(std::round(value.toDouble())).toUInt64() : value.toUInt64();
}

/// Limits a value to the range of the filter.
Variant limit(const SetupItem& filter, const Variant& value) {
    const double number = value.toDouble();
    // A limit that isn't stored doesn't apply. A value within the limits is returned as it came,
    // so it keeps its type.
    if (const auto lowest = filter.getValueTP<double>(VID_MIN); lowest && number < *lowest) return *lowest;
    if (const auto highest = filter.getValueTP<double>(VID_MAX); highest && number > *highest)
        return *highest;
    return value;
}

/// Returns the bits that a channel uses of its input.
uint64_t maskOf(const SetupChannel& channel) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    const uint64_t mask = sensor ? getSensorBitmask(*sensor) : 0;
    // No mask is stored as 0, which is read as "all bits". Callers compare with allBits to skip
    // the masking.
    return mask == 0 ? allBits : mask;
}

Variant convert(const SetupChannel& channel, const Variant& raw) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    // Empty values and texts pass through unchanged, so a missing input stays missing along the
    // whole chain.
    if (!sensor || !raw.isNumber()) return raw;
    const uint64_t mask = maskOf(channel);
    // The mask applies to the raw bits, before the scaling, and the result isn't shifted: raw 29
    // (binary 11101) with mask 12 (binary 01100) gives 12.
    const Variant masked = mask == allBits ? raw : Variant(bitsOf(raw) & mask);
    // Without a scaling, all 64 bits are kept.
    const ChannelScaling& scaling = channel.scaling();
    const Variant value = scaling.isIdentity() ? masked : Variant(scaling.rawToValue(masked.toDouble()));
    return sensor->getTid() == TID_LIMIT_FILTER ? limit(*sensor, value) : value;
}

/// Converts a value of a channel back to that of its input. Limits the result to the bits that the channel
/// uses.
Variant revert(const SetupChannel& channel, const Variant& value) {
    const ChannelScaling& scaling = channel.scaling();
    const Variant raw = scaling.isIdentity() ? value : Variant(scaling.valueToRaw(value.toDouble()));
    const uint64_t mask = maskOf(channel);
    // This only limits the size. With mask 12, a raw value of 20 becomes 12, but 5 stays 5
    // although its bits aren't all in the mask. Single bits are sorted out later, by the mask in
    // setCurrentValue or by convert.
    return mask == allBits ? raw : std::clamp(raw, Variant(0), Variant(mask));
}

// ---- Logic

bool combine(bool before, LogicOperator logic, bool condition) {
    switch (logic) {
        case LogicOperator::And:
            return before && condition;
        case LogicOperator::Or:
            return before || condition;
        case LogicOperator::Nor:
            return !before && !condition;
        case LogicOperator::Xor:
            return before != condition;
        case LogicOperator::Not:
            // Negates the result so far and ignores the condition of the term that follows.
            return !before;
        case LogicOperator::None:
            return false;
    }
    return false;
}

// ---- Values

/// Computes channels from the inputs. Each channel is computed only once.
class Evaluation {
  public:
    // Walks to the source first and converts on the way back, so a long row of channels needs no
    // recursion. If A reads B and B reads A, the way holds both and the walk ends at the empty
    // entry of A, so both get an empty value.
    Variant valueOf(SetupChannel& channel) {
        std::vector<SetupChannel*> way; // up to the first channel that isn't converted from its input
        SetupChannel* next = &channel;
        // Stops at a channel that was already computed, or that reads itself.
        while (next && values.try_emplace(next).second) {
            way.push_back(next);
            next = showsInput(*next) ? inputOf(*next, RID_INPUT) : nullptr;
        }
        Variant value;
        if (next) {
            // Entries are made before their values are known. An empty one may belong to a channel
            // that is still being computed by an outer call, which is how loops through logic or
            // formulas end.
            value = values[next];
        } else {
            // The walk ran out of inputs to follow, so the last channel of the way has to supply
            // the value itself. The way holds at least the requested channel here.
            value = ownValue(*way.back());
            values[way.back()] = value;
            way.pop_back();
        }
        for (; !way.empty(); way.pop_back()) {
            // Each channel on the way is stored as well, so other terms or formulas that use it
            // don't walk again.
            value = convert(*way.back(), value);
            values[way.back()] = value;
        }
        return value;
    }

  private:
    Variant ownValue(SetupChannel& channel) {
        constexpr int deepest = 500; // displays support far fewer channels in a row
        // Counts nested calls, not channels in a row: plain rows are handled by the loop in
        // valueOf, while logic, formulas and messages recurse. Beyond 500 levels the value is
        // empty, which protects the stack.
        const quor::ValueScope deeper(depth, depth + 1);
        if (depth > deepest) return {};
        if (channel.flags() & ChannelFlag::Alarm) return evaluateLogic(channel);
        if (channel.flags() & ChannelFlag::ErrorText) return findMessage(channel);
        if (isMaths(channel)) return evaluateFormula(channel);
        if (isKnownToDisplayOnly(channel)) return {};
        // Without an input channel, the simulated raw value takes the place of the input.
        return convert(channel, channel.simulatedInput());
    }

    Variant evaluateLogic(const SetupChannel& channel) {
        const std::optional<LogicTerms> terms = evaluatedTerms(readLogicChannelTerms(*channel.item()));
        bool result = false;
        // Starting with false and Or makes the first condition the first result. Each term's
        // operator joins it to the next term, so it is taken over only after the term was
        // combined.
        auto logic = LogicOperator::Or;
        for (const LogicTerm& term : terms.value_or(LogicTerms())) {
            SetupChannel* const input = term.channel->getChannel();
            const Variant value = input ? valueOf(*input) : Variant();
            // One input without a value leaves the whole result open, even if the other terms
            // would decide it. A text, in contrast, counts as 0.
            if (value.isEmpty()) return {};
            // Terms are combined strictly from left to right, without precedence. For "A or B and
            // C" with A and B true and C false, the result is (true or true) and false, which is
            // false.
            result = combine(result, logic, term.isMet(value.tryDouble().value_or(0)));
            logic = term.logic;
        }
        return result;
    }

    Variant evaluateFormula(const SetupChannel& channel) {
        const RCPtr<SetupItem> sensor = channel.sensorItem();
        std::vector<qtr::MathOperatorEntry> entries = loadMathFormula(sensor.get()).entries;
        if (entries.empty()) return {};
        std::vector<double> inputs;
        // Inputs have consecutive reference numbers, and the first gap ends the list. The formula
        // gets the values in this order.
        for (uint16_t number = RID_INPUT; SetupChannel* const input = inputOf(channel, number); ++number) {
            const std::optional<double> value = valueOf(*input).tryDouble();
            if (!value) return {};
            inputs.push_back(*value);
        }
        return qtr::FormulaEvaluator(std::move(entries)).value(inputs);
    }

    /// Returns the text of the first message whose condition is true.
    Variant findMessage(const SetupChannel& channel) {
        uint16_t index = 0;
        for (const RCPtr<SetupItem>& message : entriesOf(channel.sensorItem())) {
            // The messages belong to the sensor, but their conditions and inputs belong to the
            // channel, in groups numbered like the messages. The index must therefore advance for
            // messages without a group too.
            const RCPtr<SetupItem> links = channel.item()->findLocal<uint16_t>(TID_GROUP, VID_IDNUM, index++);
            // Only a value of exactly 1 counts as true. Later messages aren't looked at once one
            // has matched.
            if (links && valueOfLink(*links, RID_MESSAGE_CONDITION).tryInt() == 1)
                return fillMessage(*message, valueOfLink(*links, RID_INPUT));
        }
        return {};
    }

    Variant valueOfLink(const SetupItem& links, uint16_t number) {
        const RCPtr<SetupItem> item = links.getReference(number);
        // Null stands for a missing link. In fillMessage, it leaves the text as it is, including
        // any "@".
        return item && item->getChannel() ? valueOf(*item->getChannel()) : Variant::null();
    }

    /// Returns the text of a message. Its first "@" is replaced by the value.
    static String fillMessage(const SetupItem& message, const Variant& value) {
        String text = message.getString(VID_VARSTR);
        // Must come before the format is applied, or a message without an input would show a
        // number.
        if (value.isNull()) return text;
        const GaugeFormat format(message.getString(VID_FORMAT), &message.getSetup());
        text.Replace(L"@", value.isText() ? value.toString() : format.format(value.tryDouble().value_or(0)),
                     false);
        return text;
    }

    // Holds a value, or an empty placeholder, for each channel visited so far. It is valid only as
    // long as the simulated inputs don't change, so an Evaluation serves a single request.
    std::unordered_map<const SetupChannel*, Variant> values;
    int depth = 0;
};

/// Limits a value to the range of the input, if the input has whole numbers.
Variant toCarried(const RCPtr<SetupItem>& input, const Variant& value) {
    const auto [low, high] = inputRawRange(input);
    // For an unsigned signal of 8 bits, 300 becomes 255 and -5 becomes 0. An input without a known
    // range takes the value as it is.
    return low.isNumber() ? std::clamp(value, low, high) : value;
}

/// Converts a raw number to the type of the input.
Variant toRawType(const RCPtr<SetupItem>& input, const Variant& value) {
    // The first of the two fields that is present decides, and the second isn't read then.
    for (const uint16_t vid : {VID_CAN_DBC_DATA_TYPE, VID_PROTECTED_CAN_DBC_DATA_TYPE}) {
        const auto type = input->getValueTP<CanDataType>(vid);
        if (!type) continue;
        if (*type == CanDataType::Signed) return static_cast<int64_t>(bitsOf(toCarried(input, value)));
        if (*type == CanDataType::Unsigned) return bitsOf(toCarried(input, value));
        if (*type == CanDataType::Float) return value.toFloat();
        return *type == CanDataType::Double ? value : Variant(int32_t{0});
    }
    if (input->getTid() == TID_A2D) return static_cast<int64_t>(bitsOf(toCarried(input, value)));
    // Keeps the low 16 bits and reads them as a signed number, so 40000 becomes -25536. Unlike the
    // cases above, the value isn't limited first.
    if (input->getTid() == TID_DUDAZ_CAN_SOURCE) return int32_t{static_cast<int16_t>(bitsOf(value))};
    return value;
}

// ---- Ranges

bool isWhole(const Variant& value) {
    return value.isNumber() && value.type() != Variant::Type::Double && value.type() != Variant::Type::Float;
}

/// Returns the range of whole numbers with this number of bits.
ValueRange rangeOfBits(unsigned count, bool isSigned) {
    // Without this case, the shift below would be by 64 bits, which is undefined for a 64-bit
    // number.
    if (count == 0) return {uint32_t{0}, uint64_t{0}};
    const uint64_t highest = allBits >> (64 - std::min(count, 64u));
    if (!isSigned) return {uint32_t{0}, highest};
    // For 8 bits, highest is 255. Its half is 127, and inverting all bits of 127 gives -128.
    return {static_cast<int64_t>(~(highest / 2)), highest / 2};
}

ValueRange rangeOfSignal(const CanDbcData& signal) {
    if (signal.dataType == CanDataType::Signed || signal.dataType == CanDataType::Unsigned)
        return rangeOfBits(signal.length, signal.dataType == CanDataType::Signed);
    constexpr double infinity = std::numeric_limits<double>::infinity();
    return {-infinity, infinity};
}

/// True for accelerations and rotations, which the display reports as signed numbers.
bool isOfMotion(const SetupItem& analogue, uint16_t number) {
    const std::vector<ScaledAnalogue>& known = analogue.getSetup().getDisplayType().scaledAnalogues;
    const auto input = std::ranges::find(known, number, &ScaledAnalogue::analogue_channel);
    return input != known.end() && (input->name.starts_with("Accel ") || input->name.starts_with("Gyro "));
}

/// Converts the range of unsigned numbers to that of signed ones with the same bits.
ValueRange asSigned(const ValueRange& range) {
    // Ranges from 0 to 1 are left alone, as an on/off input has no sign. So are ranges that don't
    // start at 0, which are signed already or not whole.
    const bool isUnsigned = isWhole(range.low) && range.low.toInt64() == 0 && range.high.toUInt64() > 1;
    if (!isUnsigned) return range;
    // For 0 to 65535, half is 32767, which gives -32768 to 32767.
    const auto half = static_cast<int64_t>(range.high.toUInt64() / 2);
    return {-half - 1, half};
}

ValueRange clip(const SetupChannel& channel, ValueRange range) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    // An unknown range stays unknown, even if the filter has limits.
    if (!sensor || sensor->getTid() != TID_LIMIT_FILTER || !range.low.isNumber()) return range;
    if (const auto lowest = sensor->getValueTP<double>(VID_MIN))
        range.low = std::max(range.low.toDouble(), *lowest);
    if (const auto highest = sensor->getValueTP<double>(VID_MAX))
        range.high = std::min(range.high.toDouble(), *highest);
    return range;
}

/// Removes the ends that a reciprocal's range doesn't have, as the value grows without limit near 0.
void openNearZero(ValueRange& range, const ValueRange& raw, double multiplier) {
    // A multiplier of 0 times infinity would give NaN as the limit.
    if (!raw.low.isNumber() || multiplier == 0) return;
    const double low = raw.low.toDouble(), high = raw.high.toDouble();
    const double limit = multiplier * std::numeric_limits<double>::infinity();
    // Raw values just above 0 grow towards the sign of the multiplier, those just below 0 towards
    // the opposite one. With multiplier 1000, the raw ends -10 and 10 give -100 and 100, but a raw
    // 0.1 already gives 10000. Both ends therefore become infinite. Raw values from 1 to 10 meet
    // neither condition.
    if (low <= 0 && high > 0) (limit > 0 ? range.high : range.low) = limit;
    if (low < 0 && high >= 0) (limit > 0 ? range.low : range.high) = -limit;
}

/// Returns the range of a channel from that of its input.
ValueRange convertRange(const SetupChannel& channel, const ValueRange& input) {
    const ChannelScaling& scaling = channel.scaling();
    const ValueRange raw = scaling.isSigned ? asSigned(input) : input;
    // Only the two ends are converted. A negative multiplier or a reciprocal reverses their order,
    // so they may have to be swapped.
    ValueRange range{convert(channel, raw.low), convert(channel, raw.high)};
    if (range.low.isNumber() && range.high < range.low) std::swap(range.low, range.high);
    if (scaling.isReciprocal) openNearZero(range, raw, scaling.multiplier);
    // Convert has applied the limits of a filter already, but openNearZero may have set an end to
    // infinity since.
    return clip(channel, range);
}

ValueRange ownRange(const SetupChannel& channel) {
    if (isOnOrOff(channel)) return {int32_t{0}, int32_t{1}};
    if (!showsInput(channel)) return {};
    // The table names the range of its results, so the input doesn't matter. This is why
    // wayToRange stops at such a channel.
    if (const auto& table = channel.scaling().functionTable)
        return clip(channel, {table->realMinimum.toDouble(), table->realMaximum.toDouble()});
    return clip(channel, inputRawRange(channel.item()));
}

/// Returns a channel and the inputs that determine its range. Empty if the channels form a loop.
std::vector<SetupChannel*> wayToRange(SetupChannel& channel) {
    std::vector<SetupChannel*> way;
    std::unordered_set<const SetupChannel*> known;
    for (SetupChannel* next = &channel; next; next = inputOf(*next, RID_INPUT)) {
        // An empty way tells getValueRange that there is no range, since a loop has no source to
        // start from.
        if (!known.insert(next).second) return {};
        way.push_back(next);
        if (isOnOrOff(*next) || !showsInput(*next) || next->scaling().functionTable) break;
    }
    return way;
}

/// True if the range of the sensor's values can be computed from its input's range.
bool followsInputRange(uint16_t sensorTid) {
    return sensorTid == TID_SCALAR || sensorTid == TID_FUNCTION || sensorTid == TID_BITMASK ||
           (isFilterSensorType(sensorTid) && !isInstanceBoundSensorType(sensorTid));
}

} // namespace

// ---- What editors offer

EditorRange getEditorRange(const SetupItem& channel) {
    const EditorRange standard;
    const double lowest = channel.getValueOr<double>(VID_MIN, standard.low);
    const double highest = channel.getValueOr<double>(VID_MAX, standard.high);
    // The editor's own limits come first, then those of the channel, then the standard ones. They
    // may be stored in either order, so 100 and 0 are returned as 0 and 100. The braces matter:
    // this form of std::minmax returns copies rather than references to temporaries.
    const auto [low, high] = std::minmax({channel.getValueOr<double>(VID_EDITOR_MIN, lowest),
                                          channel.getValueOr<double>(VID_EDITOR_MAX, highest)});
    return {low, high};
}

void setEditorRange(SetupItem& channel, const EditorRange& range) {
    const SetupUndoScope scope(
        channel, quor::translate("Change editor range on channel '%0'").arg(channel.getString(VID_NAME)));
    // Written to fields of their own, so VID_MIN and VID_MAX keep their values.
    channel.changeValueT<double>(VID_EDITOR_MIN, range.low);
    channel.changeValueT<double>(VID_EDITOR_MAX, range.high);
}

// ---- Simulation

Variant getCurrentValue(SetupChannel& channel) {
    // Starts with no stored values each time, so changes of the simulated inputs are seen.
    return Evaluation().valueOf(channel);
}

/// Replaces any number except 0 by the value for "on" if the channel can only be on or off.
static Variant switchedOn(SetupChannel& channel, const Variant& value) {
    // An on/off input that is scaled to 0 and 5 takes 5 for "on". A 1 from the caller becomes 5
    // here, so that the scaling can be reverted to a raw 1.
    if (getValueCount(channel) != 2 || value.toDouble() == 0) return value;
    const auto [low, high] = getValueRange(channel);
    if (low.toDouble() == 0) return high;
    return high.toDouble() == 0 ? low : value;
}

void setCurrentValue(SetupChannel& channel, const Variant& value, uint64_t mask) {
    Variant raw = switchedOn(channel, value);
    SetupChannel* input = &channel;
    std::unordered_set<const SetupChannel*> known;
    while (SetupChannel* const next = inputOf(*input, RID_INPUT)) {
        // Nothing is changed if the way leads through a computed channel or a loop. takesValue
        // follows the same rules, and must be changed along with this.
        if (!showsInput(*input) || !known.insert(input).second) return;
        raw = revert(*input, raw);
        // Bits that a channel on the way doesn't use have to keep their old state in the input, as
        // other channels may show them.
        mask &= maskOf(*input);
        input = next;
    }
    if (!showsInput(*input)) return;
    raw = toRawType(input->item(), raw);
    input->setSimulatedInput(
        mask == allBits ? raw : Variant((bitsOf(input->simulatedInput()) & ~mask) | (bitsOf(raw) & mask)));
}

// Goes down to the source, rounds there to what the input can hold, and converts back up. With a
// multiplier of 0.5 and an input of whole numbers, 3.3 becomes raw 6.6, then 7, and finally 3.5.
// Nothing is stored.
double nearestPossibleValue(SetupChannel& channel, double value) {
    std::vector<SetupChannel*> way{&channel};
    Variant raw = value;
    while (!isOnOrOff(*way.back()) && showsInput(*way.back())) {
        SetupChannel* const next = inputOf(*way.back(), RID_INPUT);
        if (!next) break;
        // In a loop there is no source that could round the value, so it is returned as it is.
        if (std::ranges::count(way, next)) return value;
        raw = revert(*way.back(), raw);
        way.push_back(next);
    }
    raw = isOnOrOff(*way.back()) ? Variant(raw.toDouble() < 0.5 ? 0 : 1) : toRawType(way.back()->item(), raw);
    for (auto each = way.rbegin() + 1; each != way.rend(); ++each) raw = convert(**each, raw);
    return raw.toDouble();
}

bool takesValue(const SetupChannel& channel) {
    std::unordered_set<const SetupChannel*> known;
    const SetupChannel* way = &channel;
    while (showsInput(*way) && known.insert(way).second) {
        const SetupChannel* const next = inputOf(*way, RID_INPUT);
        // The chain ends at a channel that shows its own simulated input, which setCurrentValue
        // can write to.
        if (!next) return true;
        way = next;
    }
    return false;
}

bool isSimulatable(const SetupChannel& channel) {
    const SetupItem& item = *channel.item();
    if (item.getTid() == TID_UBLOX_GPS_SOURCE)
        return gpsInputRange(item.getValueOr<uint16_t>(VID_IDNUM, 0)).has_value();
    // Multiplexed signals are excluded, in both the plain and the protected form.
    if (channel.flags() & ChannelFlag::InputItem)
        return !item.hasValue(VID_CAN_DBC_MULTIPLEXOR) && !item.hasValue(VID_PROTECTED_CAN_DBC_MULTIPLEXOR);
    if (channel.flags() & ChannelFlag::Alarm) return true;
    const SetupChannel* const root = channel.rootSource();
    // A channel that is its own root would recurse without end here.
    return root && root != &channel && isSimulatable(*root);
}

String formatChannelValue(const SetupChannel& channel, const Variant& value) {
    if (value.type() == Variant::Type::Bool)
        return value.toBool() ? quor::translate("On") : quor::translate("Off");
    if (!value.isNumber()) return value.toString();
    const ChannelScaling& scaling = channel.scaling();
    // A NaN has to be caught before the bit strings, as it has no whole number to look up.
    if (scaling.functionTable && std::isnan(value.toDouble())) return scaling.functionTable->errorText;
    if (!scaling.bitStrings) return value.toString();
    const String* const text = scaling.bitStrings->find(bitsOf(value));
    // A number without an entry gives an empty text, not the number.
    return text ? *text : String();
}

// ---- Ranges

ValueRange getValueRange(SetupChannel& channel) {
    const std::vector<SetupChannel*> way = wayToRange(channel);
    if (way.empty()) return {};
    // The last channel supplies its range itself, and the others convert it in turn, back to the
    // requested channel.
    ValueRange range = ownRange(*way.back());
    for (auto each = way.rbegin() + 1; each != way.rend(); ++each) range = convertRange(**each, range);
    return range;
}

// Works on the items and their references, and computes no range. It follows outputs to their
// source as long as each sensor's range can be derived from its input. A logic channel ends the
// search early, since its range is known.
bool hasValueRange(const SetupChannel& channel) {
    std::unordered_set<RCPtr<SetupItem>> known;
    RCPtr<SetupItem> item = channel.item();
    while (item && item->getTid() == TID_OUTPUT) {
        const uint16_t sensorTid = getReferenceTid(*item, RID_SENSOR);
        if (sensorTid == TID_ALARM) return true;
        if (!followsInputRange(sensorTid) || !known.insert(item).second) return false;
        item = item->getReference(RID_INPUT);
    }
    // A missing input, or a source that can't be simulated, means no range.
    return item && item->getChannel() && isSimulatable(*item->getChannel());
}

String rangeThatNeverMeets(SetupChannel& channel, double limit,
                           const std::function<bool(double value)>& isMet) {
    if (!hasValueRange(channel)) return {};
    const ValueRange range = getValueRange(channel);
    if (!range.low.isNumber() || !range.high.isNumber()) return {};
    const double low = range.low.toDouble(), high = range.high.toDouble();
    // For a comparison with one limit, three values are enough: both ends, and the value of the
    // range that is nearest to the limit. With 0 to 255, "above 300" fails at 0 and at 255, so the
    // range is returned, while "equal to 100" is met at 100. The test of low > high must come
    // first, as std::clamp requires ordered bounds.
    if (low > high || isMet(low) || isMet(high) || isMet(std::clamp(limit, low, high))) return {};
    return quor::formatDouble(low) + " ... " + quor::formatDouble(high);
}

uint64_t getValueCount(SetupChannel& channel) {
    SetupChannel* input = &channel;
    std::unordered_set<const SetupChannel*> known;
    while (!isOnOrOff(*input) && showsInput(*input)) {
        SetupChannel* const next = inputOf(*input, RID_INPUT);
        if (!next) break;
        if (!known.insert(input).second) return 0;
        input = next;
    }
    // Counts the raw values of the source, as a scaling turns the ends into real numbers, which
    // isWhole rejects. A result of 0 means that the number isn't known.
    const ValueRange range = getValueRange(*input);
    if (!isWhole(range.low) || !isWhole(range.high) || range.high < range.low) return 0;
    return range.high.toUInt64() - range.low.toUInt64() + 1; // 0 for 64 bits, as the sum overflows
}

ValueRange inputRawRange(const RCPtr<SetupItem>& input) {
    const auto number = input->getValueOr<uint16_t>(VID_IDNUM, 0);
    switch (input->getTid()) {
        case TID_A2D: {
            constexpr uint16_t firstDigitalInput = 1000;
            // Comes before the tests of the number, since these inputs are signed.
            if (isOfMotion(*input, number)) return rangeOfBits(16, true);
            if (number < firstDigitalInput) return {uint32_t{0}, uint32_t{65535}};
            return {uint32_t{0}, int32_t{1}};
        }
        case TID_UBLOX_GPS_SOURCE: {
            const auto range = gpsInputRange(number);
            return range ? ValueRange{range->low, range->high} : ValueRange();
        }
        case TID_DUDAZ_CAN_SOURCE:
            return {int32_t{-32768}, int32_t{32767}};
        default: {
            // Items that hold no CAN signal have no range.
            const auto signal = CanDbcData::read(input.get());
            return signal ? rangeOfSignal(*signal) : ValueRange();
        }
    }
}
