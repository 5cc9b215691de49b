#include "setup/channels/channel_filter.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace ChannelFilter {

namespace {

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

/// Writes what a kind can be set to. Some of it lies on the sensor, the rest on the filter itself.
void write(const Type& type, const Params& params, SetupItem& sensor) {
    SetupItem& item = *params.item;
    switch (type.tid) {
        case TID_MIN:
        case TID_MAX:
        case TID_AVERAGE:
            setSourceItem(&item, RID_RESET_SOURCE, params.resetSource);
            storeAll(item, params.reset.resetTrigger);
            break;
        case TID_LIMIT_FILTER:
            storeAll(sensor, params.limit.minimum, params.limit.maximum);
            break;
        case TID_RATE_FILTER:
            storeAll(sensor, params.rateReject.rate);
            break;
        case TID_TIME_FILTER_SSR: {
            auto modifier = params.rolling.modifier;
            modifier.assign(*type.modifier);
            storeAll(sensor, params.rolling.updatePeriod, params.rolling.rollingPeriod, modifier);
            break;
        }
        case TID_TIMEOUT_SSR:
            storeAll(item, params.timeout.fallbackValue, params.timeout.timeout);
            break;
        case TID_VALUE_OUT_OF_RANGE:
            storeAll(item, params.errorText.value, params.errorText.comparator, params.errorText.errorText);
            setSourceItem(&item, errorInputReference, params.errorInput);
            break;
        default:
            break;
    }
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
    item = filter;
    if (!item) return;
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
}

const Type* typeOf(const Params& params) {
    const uint16_t tid = sensorTidOf(params.item);
    const auto type = std::ranges::find_if(allTypes, [&](const Type& each) {
        return each.tid == tid && (!each.modifier || *each.modifier == params.rolling.modifier.value());
    });
    return type == std::end(allTypes) ? nullptr : &*type;
}

const Type* typeOf(const RCPtr<SetupItem>& filter) {
    return typeOf(Params(filter));
}

void apply(const Type& type, const Params& params) {
    SetupChannel* const channel = channelOfItem(params.item);
    if (!channel) return;
    runAsStep(params.item->getSetup(), stepName(type, *channel), [&] {
        if (sensorTidOf(params.item) != type.tid) channel->changeSensorType(type.tid);
        if (const RCPtr<SetupItem> sensor = unshareSensor(*params.item)) write(type, params, *sensor);
    });
}

RCPtr<SetupItem> apply(InputModifierChain chain, const Type& type, Params params) {
    const SetupChannel* const channel = channelOfItem(params.item);
    if (!channel) return params.item;
    return runAsStep(params.item->getSetup(), stepName(type, *channel), [&] {
        const std::vector<InputModifierChain::Stage> stages = chain.stages();
        const auto place = std::ranges::find(stages, params.item) - stages.begin();
        const bool isOwned = place < std::ssize(stages) && chain.unshare();
        if (isOwned) params.item = chain.stages()[place];
        apply(type, params);
        return params.item;
    });
}

String describe(const RCPtr<SetupItem>& filter) {
    const Params params(filter);
    const Type* const type = typeOf(params);
    if (!type) {
        return channelOfItem(filter) ? channelBaseName(*filter) : translate("Unknown");
    }
    if (type->tid != TID_TIMEOUT_SSR) return type->name();
    return translate("Timeout: %0ms => %1")
        .arg(params.timeout.timeout.value())
        .arg(params.timeout.fallbackValue.value());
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
    return {text, type ? type->name() : text};
}

} // namespace ChannelFilter
