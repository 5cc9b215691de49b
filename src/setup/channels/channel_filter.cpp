/*
 * Converts filter settings between the numbers that the user sees and those that the filter's item
 * and sensor store. Params::load() reads and scales them, typeOf() finds the kind in a table, and
 * apply() writes them back with the inverse scaling as an undo step. A scaling with a negative
 * factor reverses the order of values, so minimum and maximum, and less and greater, trade places
 * in both directions. rescale() uses the same path when the scaling itself changes, and the
 * descriptions are built from loaded Params.
 */
#include "setup/channels/channel_filter.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/signal_numbers.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/run_as_step.h"

using quor::RCPtr;
using quor::String;
using quor::translate;
using quor::units::UnitScaling;

namespace ChannelFilter {

namespace {

// The rolling kinds share one sensor type and differ only in their modifier. Kinds without a
// modifier are found by their TID alone. Pointers and references to these entries are handed out,
// and types() and typesOf() keep this order.
constexpr Type allTypes[] = {
    {"Minimum Since Reset", TID_MIN, {}, "filter/FilterType/Min"},
    {"Maximum Since Reset", TID_MAX, {}, "filter/FilterType/Max"},
    {"Average Since Reset", TID_AVERAGE, {}, "filter/FilterType/Avg"},
    {"Value Reject", TID_LIMIT_FILTER, {}, "filter/FilterType/ValueReject"},
    {"Rate Reject", TID_RATE_FILTER, {}, "filter/FilterType/RateReject"},
    {"Rolling Minimum", TID_TIME_FILTER_SSR, RollingModifier::Minimum, "filter/FilterType/RollingMin"},
    {"Rolling Maximum", TID_TIME_FILTER_SSR, RollingModifier::Maximum, "filter/FilterType/RollingMax"},
    {"Rolling Average", TID_TIME_FILTER_SSR, RollingModifier::Average, "filter/FilterType/RollingAvg"},
    {"Sample and Hold", TID_TIME_FILTER_SSR, RollingModifier::Hold, "filter/FilterType/SampleAndHold"},
    {"Input Timeout Fallback", TID_TIMEOUT_SSR, {}, "filter/FilterType/Timeout"},
    {"Error Text", TID_VALUE_OUT_OF_RANGE, {}, "filter/FilterType/ErrorText"},
};

constexpr uint16_t errorInputReference = RID_INPUT + 1;

uint16_t sensorTidOf(const RCPtr<SetupItem>& item) {
    const RCPtr<SetupItem> sensor = item ? item->getReference(RID_SENSOR) : nullptr;
    return sensor ? sensor->getTid() : uint16_t(0);
}

template <class... Values>
void storeAll(ValueInterface& item, const Values&... values) {
    (values.store(item), ...);
}

// ---- Numbers that are stored as a signal sends them

/// Writes a number if the user has changed it. Otherwise the stored number keeps all its digits.
void storeNumber(ValueInterface& holder, uint16_t vid, double shown, const UnitScaling& scaling,
                 double (*convert)(double, const UnitScaling&) = convertLimit) {
    // An untouched value went through the same conversion in showNumbers(), so converting the
    // stored number again gives the shown one and nothing is written. With a factor of 0.1 and no
    // offset, a stored 500 is shown as 50, and a new entry of 60 is stored as 600. A number that
    // is missing from the holder is written in either case.
    const auto stored = holder.getValueTP<double>(vid);
    if (!stored || convert(*stored, scaling) != shown)
        holder.changeValueT<double>(vid, convert(shown, scaling.inverse()));
}

/// Swaps "less" and "greater" if the conversion has a negative factor.
Comparator compared(Comparator comparator, const UnitScaling& scaling) {
    if (scaling.m > 0) return comparator;
    // With a factor of -1, "less than 5" for the user is "greater than -5" for the stored number.
    // Swapping twice gives the first comparator again, so loading and writing can both use this
    // function.
    switch (comparator) {
        case Comparator::Less:
            return Comparator::Greater;
        case Comparator::Greater:
            return Comparator::Less;
        case Comparator::LessEqual:
            return Comparator::GreaterEqual;
        case Comparator::GreaterEqual:
            return Comparator::LessEqual;
        default:
            return comparator;
    }
}

/// Swaps "minimum" and "maximum" if the conversion has a negative factor.
const Type& turned(const Type& type, const UnitScaling& scaling) {
    if (scaling.m > 0) return type;
    const auto find = [](uint16_t tid, std::optional<RollingModifier> modifier) -> const Type& {
        // The result is dereferenced without a check, so a minimum kind in the table needs its
        // maximum counterpart, and the reverse.
        return *std::ranges::find_if(
            allTypes, [&](const Type& each) { return each.tid == tid && each.modifier == modifier; });
    };
    // With a negative factor, the lowest value that the user sees comes from the highest stored
    // one. This is its own inverse as well: typeOf() turns the stored kind to the shown one, and
    // writeAs() turns it back.
    if (type.tid == TID_MIN) return find(TID_MAX, {});
    if (type.tid == TID_MAX) return find(TID_MIN, {});
    if (type.modifier == RollingModifier::Minimum) return find(type.tid, RollingModifier::Maximum);
    if (type.modifier == RollingModifier::Maximum) return find(type.tid, RollingModifier::Minimum);
    return type;
}

/// Returns the scaling for an error text's limit: none if another channel is compared.
UnitScaling scalingOfError(const Params& params) {
    return params.errorInput ? UnitScaling() : params.scaling;
}

/// Writes the settings of a kind. Some are stored in the sensor, others in the filter itself.
void write(const Type& type, const Params& params, SetupItem& sensor) {
    SetupItem& item = *params.item;
    // The type is the kind that the user sees, while the sensor already has the turned one.
    // Minimum and maximum share a branch, so the switch works for both.
    switch (type.tid) {
        case TID_MIN:
        case TID_MAX:
        case TID_AVERAGE:
            setSourceItem(&item, RID_RESET_SOURCE, params.resetSource);
            storeAll(item, params.reset.resetTrigger);
            break;
        case TID_LIMIT_FILTER: {
            // With a factor of -2 and no offset, a shown range of 10 to 30 is stored as -15 to -5.
            // The shown maximum thus becomes the stored minimum.
            const bool isFalling = params.scaling.m < 0;
            const double lowest = params.limit.minimum.value(), highest = params.limit.maximum.value();
            storeNumber(sensor, VID_MIN, isFalling ? highest : lowest, params.scaling);
            storeNumber(sensor, VID_MAX, isFalling ? lowest : highest, params.scaling);
            break;
        }
        case TID_RATE_FILTER:
            // A rate is a difference between values, so it is converted as a distance and not as a
            // limit.
            storeNumber(sensor, VID_FILTER_RATE, params.rateReject.rate.value(), params.scaling,
                        convertDistance);
            break;
        case TID_TIME_FILTER_SSR: {
            auto modifier = params.rolling.modifier;
            // The modifier comes from the chosen type, not from the one in params, which may still
            // be that of the former kind.
            modifier.assign(*turned(type, params.scaling).modifier);
            storeAll(sensor, params.rolling.updatePeriod, params.rolling.rollingPeriod, modifier);
            break;
        }
        case TID_TIMEOUT_SSR:
            storeNumber(item, VID_DOUBLE, params.timeout.fallbackValue.value(), params.scaling);
            storeAll(item, params.timeout.timeout);
            break;
        case TID_VALUE_OUT_OF_RANGE: {
            // The number and the comparator must use the same scaling, or the stored condition
            // would differ from the shown one.
            const UnitScaling scaling = scalingOfError(params);
            auto comparator = params.errorText.comparator;
            comparator.assign(compared(comparator.value(), scaling));
            storeNumber(item, VID_DOUBLE, params.errorText.value.value(), scaling);
            storeAll(item, comparator, params.errorText.errorText);
            setSourceItem(&item, errorInputReference, params.errorInput);
            break;
        }
        default:
            break;
    }
}

/// Converts the stored numbers to those that the user sees.
void showNumbers(Params& params) {
    const auto show = [](auto& property, const UnitScaling& scaling) {
        property.assign(convertLimit(property.value(), scaling));
    };
    switch (sensorTidOf(params.item)) {
        case TID_LIMIT_FILTER: {
            // Both limits are converted before either is assigned, as a negative factor swaps
            // them. A stored -15 and -5 with a factor of -2 give 30 and 10, which are shown as 10
            // to 30.
            const double one = convertLimit(params.limit.minimum.value(), params.scaling);
            const double other = convertLimit(params.limit.maximum.value(), params.scaling);
            params.limit.minimum.assign(params.scaling.m < 0 ? other : one);
            params.limit.maximum.assign(params.scaling.m < 0 ? one : other);
            break;
        }
        case TID_RATE_FILTER:
            params.rateReject.rate.assign(convertDistance(params.rateReject.rate.value(), params.scaling));
            break;
        default:
            break;
    }
    // Other kinds of filters may still have these values.
    if (params.item->hasValue(VID_DOUBLE)) {
        // Both settings are stored as VID_DOUBLE but are converted separately, since an error text
        // that compares another channel has no scaling. Without a stored number they stay
        // unconverted.
        show(params.timeout.fallbackValue, params.scaling);
        show(params.errorText.value, scalingOfError(params));
    }
    if (params.item->hasValue(VID_COMPARATOR))
        params.errorText.comparator.assign(
            compared(params.errorText.comparator.value(), scalingOfError(params)));
}

void writeAs(const Type& type, const Params& params) {
    const uint16_t tid = turned(type, params.scaling).tid;
    // The sensor type is changed first, so that the settings go to the sensor of the new kind. The
    // item must have a channel here, which the callers check beforehand.
    if (sensorTidOf(params.item) != tid) channelOfItem(params.item)->changeSensorType(tid);
    if (const RCPtr<SetupItem> sensor = unshareSensor(*params.item)) write(type, params, *sensor);
}

String stepName(const Type& type, const SetupChannel& channel) {
    const String name = translate("Configure \"%0\" filter on channel \"%1\"");
    return name.arg(type.name()).arg(channel.displayName());
}

} // namespace

String Type::name() const {
    return translate(englishName);
}

std::span<const Type> types() {
    return allTypes;
}

std::vector<const Type*> typesOf(const DisplayTypeInfo& display) {
    std::vector<const Type*> supported;
    for (const Type& type : allTypes)
        if (display.supportsSensor(type.tid)) supported.push_back(&type);
    return supported;
}

void Params::load(const RCPtr<SetupItem>& filter) {
    const RCPtr<SetupItem> reader = readerOfFilter(filter);
    // If there is no reader or its scaling is unknown, the numbers are shown as they are stored.
    load(filter, (reader ? shownScaling(reader) : std::nullopt).value_or(UnitScaling()));
}

void Params::load(const RCPtr<SetupItem>& filter, const UnitScaling& newScaling) {
    item = filter;
    scaling = newScaling;
    // Without a filter, only the item and the scaling are set. The other settings keep their
    // values.
    if (!item) return;
    // The settings of all kinds in the table are read, whichever kind the filter has now.
    if (const RCPtr<SetupItem> sensor = item->getReference(RID_SENSOR)) {
        limit.minimum.load(*sensor);
        limit.maximum.load(*sensor);
        rateReject.rate.load(*sensor);
        rolling.updatePeriod.load(*sensor);
        rolling.rollingPeriod.load(*sensor);
        rolling.modifier.load(*sensor);
    }
    reset.resetTrigger.load(*item);
    resetSource = InputModifierChain(item, RID_RESET_SOURCE).source();
    timeout.fallbackValue.load(*item);
    timeout.timeout.load(*item);
    errorText.value.load(*item);
    errorText.comparator.load(*item);
    errorText.errorText.load(*item);
    errorInput = InputModifierChain(item, errorInputReference).source();
    // This comes last: it needs the loaded numbers, and errorInput decides whether an error text
    // is scaled.
    showNumbers(*this);
}

quor::units::NumberKind numberKind(const Params& params) {
    const RCPtr<SetupItem> reader = readerOfFilter(params.item);
    // A filter between a received signal and its channel works on the numbers of the signal. Any
    // other filter has the kind of numbers of its own input.
    const bool isOfSignal = reader && reader != params.item && isReceivedDirectly(*reader);
    if (!isOfSignal) return inputKind(params.item);
    // If the signal's numbers can't be converted to values of the channel, the user sees them as raw numbers.
    if (!receivedScaling(*reader)) return {.unit = {translate("raw")}};
    return limitKind(reader);
}

const Type* typeOf(const Params& params) {
    const uint16_t tid = sensorTidOf(params.item);
    // The loaded modifier is still the stored one, as showNumbers() leaves it alone, so it can be
    // compared with the table. Only the result is turned: with a negative factor, a stored TID_MAX
    // is reported as "Minimum Since Reset". A sensor type that is not in the table gives null.
    const auto type = std::ranges::find_if(allTypes, [&](const Type& each) {
        return each.tid == tid && (!each.modifier || *each.modifier == params.rolling.modifier.value());
    });
    return type == std::end(allTypes) ? nullptr : &turned(*type, params.scaling);
}

const Type* typeOf(const RCPtr<SetupItem>& filter) {
    return typeOf(Params(filter));
}

void apply(const Type& type, const Params& params) {
    SetupChannel* const channel = channelOfItem(params.item);
    // An item without a channel is left unchanged, and no step is opened.
    if (!channel) return;
    runAsStep(params.item->getSetup(), stepName(type, *channel), [&] { writeAs(type, params); });
}

RCPtr<SetupItem> apply(InputModifierChain chain, const Type& type, Params params) {
    const SetupChannel* const channel = channelOfItem(params.item);
    if (!channel) return params.item;
    return runAsStep(params.item->getSetup(), stepName(type, *channel), [&] {
        const std::vector<InputModifierChain::Stage> stages = chain.stages();
        // The position is noted before unshare(), because the chain may have other items
        // afterwards. A filter at index 1 is then looked up again at index 1. If the filter is not
        // in this chain, place equals the number of stages, nothing is unshared and the given item
        // is written.
        const auto place = std::ranges::find(stages, params.item) - stages.begin();
        const bool isOwned = place < std::ssize(stages) && chain.unshare();
        if (isOwned) params.item = chain.stages()[place];
        apply(type, params);
        // The caller must go on with this item, as it may not be the one that was passed in.
        return params.item;
    });
}

void rescale(const RCPtr<SetupItem>& filter, const UnitScaling& former, const UnitScaling& now) {
    Params params;
    // The shown values are computed with the former scaling and written with the new one, so the
    // user sees the same numbers while the stored ones change. If the factor goes from 1 to 0.1
    // without offsets, a limit of 50 is stored as 500. Unlike apply(), this opens no step of its
    // own.
    params.load(filter, former);
    const Type* const type = typeOf(params);
    params.scaling = now;
    if (type && channelOfItem(filter)) writeAs(*type, params);
}

String describe(const RCPtr<SetupItem>& filter) {
    const Params params(filter);
    const Type* const type = typeOf(params);
    // A sensor type outside the table is described by the name of its channel, if it has one.
    if (!type) {
        return channelOfItem(filter) ? channelBaseName(*filter) : translate("Unknown");
    }
    // Only the timeout shows its settings in the description. The other kinds show just their
    // name.
    if (type->tid != TID_TIMEOUT_SSR) return type->name();
    return translate("Timeout: %0ms => %1")
        .arg(params.timeout.timeout.value())
        .arg(textWithUnit(params.timeout.fallbackValue.value(), numberKind(params)));
}

String descriptionOf(const RCPtr<SetupItem>& filter) {
    const Type* const type = typeOf(filter);
    return type ? type->description() : describe(filter);
}

Summary summarize(const InputModifierChain& chain) {
    const std::vector<InputModifierChain::Stage> filters = chain.filters();
    if (filters.empty()) return {};
    if (filters.size() > 1) return {translate("Multiple Filters"), translate("Multiple Filters")};
    const Type* const type = typeOf(filters.front());
    const String text = describe(filters.front());
    // The second text is the name of the kind without settings, so the two differ for a timeout.
    return {text, type ? type->name() : text};
}

String nameOfFilteredInput(const InputModifierChain& chain) {
    const RCPtr<SetupItem>& owner = chain.getOwner();
    const RCPtr<SetupItem> source = chain.source();
    // Channels of other kinds may still have inputs that they don't use.
    constexpr uint16_t withSeveral[] = {TID_MATHS, TID_ETA_SSR, TID_IF_SENSOR, TID_CASE, TID_ON_CHANGE};
    if (!source || std::ranges::count(withSeveral, sensorTidOf(owner)) == 0) return {};
    // Inputs that read the same source don't count as others. A script that reads A twice gets an
    // empty text, while one that reads A and B gets the name of this chain's source.
    const bool hasOthers = std::ranges::any_of(getReferenceNumbers(*owner), [&](uint16_t number) {
        const RCPtr<SetupItem> other =
            isInputNumber(number) ? InputModifierChain(owner, number).source() : nullptr;
        return other && other != source;
    });
    if (!hasOthers) return {};
    const UnifiedChannel* const channel = unifiedChannelOfItem(source);
    return channel ? channel->name() : channelBaseName(*source);
}

} // namespace ChannelFilter
