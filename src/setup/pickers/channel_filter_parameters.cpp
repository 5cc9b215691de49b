/*
 * Turns the settings of one kind of filter into properties that an editor can show. The kind's tid
 * selects the fields of Params, and Definition wraps each field in an accessor, pairs it with a
 * policy and adds the result to the given Properties. Accessors and callbacks refer to the
 * caller's Params instead of copying it, so that a change of one setting is seen by the others.
 */
#include "setup/pickers/channel_filter_parameters.h"

#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "setup/pickers/input_channel_property.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"

using quor::translate;

namespace ChannelFilter {

namespace {

// Accepts 0 to 65535, as the periods are stored in 16 bits.
const quor::BoundedIntPolicy anyPeriod = quor::BoundedIntPolicy::fullRange<uint16_t>();

quor::ChoicePolicy<FilterResetTrigger> resetTriggers() {
    using enum FilterResetTrigger;
    quor::ChoicePolicy<FilterResetTrigger>::Choices choices;
    // The triggers are listed by hand, in the order of the choices. A trigger added to the enum
    // can't be chosen until it is added here too.
    for (const FilterResetTrigger trigger : {RisingEdge, FallingEdge, LevelOn, LevelOff, AnyEdge})
        choices.emplace_back(filterResetTriggerName(trigger), trigger);
    return quor::ChoicePolicy(std::move(choices), RisingEdge);
}

quor::ChoicePolicy<Comparator> comparators() {
    quor::ChoicePolicy<Comparator>::Choices choices;
    // Follows the table of operators, so a new entry there becomes a choice without a change here.
    for (const ComparisonOperatorInfo& info : comparisonOperators())
        choices.emplace_back(comparisonOperatorSymbol(info.code), info.code);
    return quor::ChoicePolicy(std::move(choices), Comparator::Greater);
}

// Adds properties through overloads that all end in the one taking an accessor. It keeps only
// references, and is needed just while defineProperties() runs, as the properties themselves don't
// refer to it.
class Definition {
  public:
    Definition(Setup& setup, Properties& properties) : setup(setup), properties(properties) {}

    template <class T, class Policy>
    void add(const char* helpKey, quor::PropertyAccessor<T> accessor, Policy policy) {
        const auto info = makePropInfo({translate("Parameters"), "parameters", {}}, quor::helpId(helpKey));
        // The policy is a parameter passed by value, so the style is set on a copy. The shared
        // anyPeriod and the number policy, which is used for both limits, stay unchanged. The
        // style must be set before the property is made from the policy.
        policy.editorStyle = properties.editorStyle;
        properties.addProperty(info, quor::makeAccessorProperty(std::move(accessor), info, policy));
    }
    // Both functions hold a reference to the parameter, so Params must stay at the same address as
    // long as the property exists.
    template <uint16_t vid, class T, class Stored, class Policy>
    void add(const char* helpKey, VidProperty<vid, T, Stored>& parameter, Policy policy) {
        add(helpKey,
            quor::functionAccessor([&parameter] { return parameter.value(); },
                                   [&parameter](const T& value) { parameter.assign(value); }),
            std::move(policy));
    }
    void add(const char* helpKey, quor::RCPtr<SetupItem>& channel) {
        add(helpKey, channelAccessor(channel), InputChannelPolicy(setup));
    }

  private:
    Setup& setup;
    Properties& properties;
};

} // namespace

void defineProperties(const Type& type, Params& params, Properties& properties) {
    quor::RealPropertyPolicy number, compared;
    number.kind = [&params] { return numberKind(params); };
    // Decided at each call and not once, so it follows the choice of the error source. With a
    // source chosen, the comparison value has the kind of that channel's limits, otherwise the
    // kind of the filter's own numbers.
    compared.kind = [&params] {
        return params.errorInput ? limitKind(params.errorInput) : numberKind(params);
    };
    Definition definition(params.item->getSetup(), properties);
    // The fields used here must belong to the tid. The order of the calls is the order in which
    // the properties are added.
    switch (type.tid) {
        case TID_MIN:
        case TID_MAX:
        case TID_AVERAGE:
            definition.add("filter/filterResetTrigger", params.reset.resetTrigger, resetTriggers());
            definition.add("filter/filterResetSource", params.resetSource);
            break;
        case TID_LIMIT_FILTER:
            definition.add("filter/valueLimitMin", params.limit.minimum, number);
            definition.add("filter/valueLimitMax", params.limit.maximum, number);
            break;
        case TID_RATE_FILTER:
            definition.add("filter/rateLimitRate", params.rateReject.rate, number);
            break;
        case TID_TIME_FILTER_SSR:
            definition.add("filter/timeUpdatePeriodMs", params.rolling.updatePeriod, anyPeriod);
            // Several kinds share this sensor and differ in their modifier. Hold gets the update
            // period alone, the others get the rolling period as well.
            if (type.modifier != RollingModifier::Hold)
                definition.add("filter/timeRollingPeriodMs", params.rolling.rollingPeriod, anyPeriod);
            break;
        case TID_TIMEOUT_SSR:
            definition.add("filter/filterTimeoutValue", params.timeout.fallbackValue, number);
            definition.add("filter/filterTimeoutMillisec", params.timeout.timeout, anyPeriod);
            break;
        case TID_VALUE_OUT_OF_RANGE:
            definition.add("filter/filterComparisonValue", params.errorText.value, compared);
            definition.add("filter/filterComparator", params.errorText.comparator, comparators());
            definition.add("filter/filterErrorText", params.errorText.errorText,
                           quor::StringPropertyPolicy());
            definition.add("filter/filterErrorSource", params.errorInput);
            break;
        // A kind without a case gets no properties, which isn't treated as an error.
        default:
            break;
    }
}

} // namespace ChannelFilter
