/*
 * Presents the stored values of one LED condition as properties under headings. ConditionRows
 * builds accessors that read and write the condition item directly, so there is no second copy to
 * keep in step. The current form edits logic and LED states as a whole and adds the pattern; the
 * legacy form spells out two comparisons and the operator between them as single values.
 */
#include "features/leds/led_condition_properties.h"

#include "features/leds/led_channel_policy.h"
#include "features/leds/led_range.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_editor.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"

using quor::translate;

namespace {

/// Adds properties of a condition under one heading.
class ConditionRows {
  public:
    // Label and description are given untranslated, as add() translates them; the name is passed
    // on as it is.
    struct Texts {
        const char* name;
        const char* label;
        const char* description;
        int options = 0;
    };
    using Added = quor::RCPtr<quor::Property>;

    // `set` is only referred to and must outlive this object. The properties may outlive it, since
    // their accessors hold the item themselves.
    ConditionRows(Properties& set, quor::RCPtr<SetupItem> condition, const char* name, const char* label)
        : set(set), item(std::move(condition)), heading{translate(label), name, {}} {}

    template <class Value, class Policy>
    Added add(const Texts& texts, quor::PropertyAccessor<Value> accessor, const Policy& policy) {
        // Replaces the accessor's own check, so that a property that is still held after the
        // removal of the condition counts as dead.
        accessor.isAlive = [item = item] { return item->isValid(); };
        const quor::PropertyDescription description(texts.name, translate(texts.label),
                                                    translate(texts.description), texts.options);
        return set.addAccessorProperty(std::move(accessor), policy,
                                       std::make_shared<PropInfo>(description, heading));
    }

    template <class Value, class Policy>
    Added addValue(const Texts& texts, uint16_t vid, Value fallback, const Policy& policy) {
        // The getter returns `fallback` while the item has no value for `vid`. `item = item`
        // copies the pointer into the lambdas; using the member directly would capture `this`,
        // which is gone once the rows are defined.
        return add(
            texts,
            quor::functionAccessor([=, item = item] { return item->getValueOr<Value>(vid, fallback); },
                                   [=, item = item](Value value) { item->insertValueT<Value>(vid, value); }),
            policy);
    }

    /// Adds a number in the units of a channel.
    Added addNumber(const Texts& texts, uint16_t vid, uint16_t reference) {
        quor::RealPropertyPolicy number;
        // The kind comes from the channel at `reference`, so the number follows the channel it is
        // compared with or interpolated over. "Value A" passes 1, the reference of "Channel A".
        number.kind = limitKindGetter(item, reference);
        const auto get = [=, item = item] { return item->getValueOr<double>(vid, 0); };
        const auto put = [=, item = item](double value) { item->insertValueT<double>(vid, value); };
        return add(texts, quor::functionAccessor(get, put), number);
    }
    Added addChoice(const Texts& texts, uint16_t vid, const quor::ChoicePolicy<uint8_t>& choices) {
        // An item without a stored choice shows the default of the policy, so that default must
        // match what a missing value means to the rule.
        return addValue(texts, vid, choices.defaultValue, choices);
    }
    Added addChannel(const Texts& texts, uint16_t reference) {
        // This policy, unlike a plain channel policy, keeps the name of a channel that the setup
        // lacks.
        return add(texts, referenceAccessor(item, reference), LEDChannelPolicy(item, reference));
    }

  private:
    Properties& set;
    const quor::RCPtr<SetupItem> item;
    const PropCategory heading;
};

/// Makes choices whose codes are the positions of the labels.
template <class Enum>
quor::ChoicePolicy<uint8_t> countedChoices(std::initializer_list<const char*> labels, Enum usual) {
    quor::ChoiceList<uint8_t> choices;
    // The size before the insertion is the code: "None" gets 0, "Interpolate" 1 and "Bit Pattern"
    // 2. The codes are stored in setups, so labels must stay in the order of the enum, and a new
    // one belongs at the end.
    for (const char* const label : labels) choices.emplace_back(translate(label), uint8_t(choices.size()));
    return quor::ChoicePolicy<uint8_t>(std::move(choices), uint8_t(usual));
}

quor::ChoicePolicy<uint8_t> rangeModeChoices(LEDRangeMode usual) {
    // The order of the labels must match the values of LEDRangeMode, from 0 for "Inclusive" to 3
    // for "Inset (half)". The callers take `usual` from a default LEDRange, so the default is
    // defined in one place.
    return countedChoices({"Inclusive", "Exclusive", "Inset", "Inset (half)"}, usual);
}

// Mode, direction and channel can be edited in every mode, while the bounds, their modes and the
// breakpoints depend on interpolation.
void definePatternProperties(Properties& set, const quor::RCPtr<SetupItem>& condition) {
    ConditionRows rows(set, condition, "pattern", "Pattern");
    rows.addChoice({"pattern_mode", "Pattern Mode", "LED pattern mode"}, VID_INTERPOLATE,
                   countedChoices({"None", "Interpolate", "Bit Pattern"}, LEDPatternMode::None));
    rows.addValue({"right_to_left", "Right to Left", ""}, VID_DIRECTION, false, quor::BoolPropertyPolicy());
    rows.addChannel({"interpolation_channel", "Channel", "Channel to use for LED pattern interpolation"},
                    ledPatternReference);

    // The breakpoints are computed from the condition and their accessor has no setter, so the
    // policy must be read-only.
    quor::LongStringPropertyPolicy lines;
    lines.isReadOnly = true;
    lines.showsToolTip = true;
    const ConditionRows::Added ofRange[] = {
        rows.addNumber({"from", "From", "Starting value for interpolation of LED pattern"}, VID_MIN,
                       ledPatternReference),
        rows.addNumber({"to", "To", "Ending value for interpolation of LED pattern"}, VID_MAX,
                       ledPatternReference),
        rows.addChoice({"from_mode", "From Mode", "Method of interpreting minimum bound for interpolation"},
                       VID_RANGE_MODE_MIN, rangeModeChoices(LEDRange().fromMode)),
        rows.addChoice({"to_mode", "To Mode", "Method of interpreting maximum bound for interpolation"},
                       VID_RANGE_MODE_MAX, rangeModeChoices(LEDRange().toMode)),
        rows.add({"breakpoints_info", "Breakpoints Info",
                  "Read-only information about LED breakpoints for this condition"},
                 quor::functionAccessor([condition] { return breakpointsText(*condition); }), lines)};
    // The mode is read from the condition whenever the function is called, not once when the
    // properties are defined. With "Bit Pattern", for example, these five are disabled but keep
    // their stored values.
    for (const ConditionRows::Added& property : ofRange)
        property->setEnabledWhen(
            [condition] { return patternModeOf(*condition) == LEDPatternMode::Interpolate; });
}

} // namespace

void defineConditionProperties(Properties& set, const quor::RCPtr<SetupItem>& condition,
                               const OpenStatesCallback& openStates) {
    // For the two properties whose value is a whole part of one condition, not a single number or
    // choice that several conditions could share.
    constexpr int ofOneCondition = quor::PropertyDescription::singleItemOnly;
    // The value is the condition item itself. The setter does nothing, because edits change the
    // terms inside the item and never replace it.
    ConditionRows(set, condition, "logic", "Condition")
        .add({"", "", "Logic term(s), evaluated top to bottom, with no operator precedence.", ofOneCondition},
             quor::functionAccessor([condition] { return condition; }, [](const auto&) {}),
             LEDRuleLogicPropertyPolicy());
    // One object supplies both the accessor and the policy, so both work on the same condition.
    const LEDStatesPropertyPolicy states(condition, openStates);
    ConditionRows(set, condition, "colours", "LEDs / Colours")
        .add({"leds", "", "LED States for this condition", ofOneCondition}, states.accessor(), states);
    definePatternProperties(set, condition);
}

void defineLegacyConditionProperties(Properties& set, const quor::RCPtr<SetupItem>& condition) {
    // Both comparisons offer the same operators, with codes 0 to 6.
    const quor::ChoicePolicy<uint8_t> comparators = ledComparatorChoices({0, 1, 2, 3, 4, 5, 6});
    // References 1 and 2 tie the halves together: each number takes its units from the channel
    // with the same reference. A value added here needs the reference of its own channel, or it is
    // shown in the wrong units.
    ConditionRows rows(set, condition, "logic", "Condition");
    rows.addChannel({"channel_a", "Channel A", "Channel to compare with Value A"}, 1);
    rows.addChoice({"comparator_a", "Comparator A", "Comparison operator"}, VID_COMPARATOR, comparators);
    rows.addNumber({"value_a", "Value A", "Value to compare with Channel A"}, VID_DOUBLE, 1);
    rows.addChoice({"logic", "Logic", "Logical operator to combine comparators"}, VID_LOGIC,
                   ledLogicChoices());
    rows.addChannel({"channel_b", "Channel B", "Channel to compare with Value B"}, 2);
    rows.addChoice({"comparator_b", "Comparator B", "Comparison operator"}, VID_COMPARATOR2, comparators);
    rows.addNumber({"value_b", "Value B", "Value to compare with Channel B"}, VID_DOUBLE2, 2);
}
