/*
 * Finds, names, creates and copies LED groups, rules and conditions, and reads the patterns of
 * conditions. Names are compared within one owner, for rules across all of its groups. The
 * functions that add items open an undo scope before their first change, so an item and its values
 * are undone together. The pattern functions tell the dialogs and summaries which LEDs a condition
 * uses, in which order, and which channels are lost.
 */
#include "features/leds/led_rule_items.h"

#include <algorithm>

#include "features/leds/led_logic_terms.h"
#include "framework/base/numbers.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

// Compares names exactly and the excepted item by identity, so an item can be checked against its
// own siblings. A null exception leaves nothing out.
bool isFreeAmong(const std::vector<RCPtr<SetupItem>>& items, const String& name, const SetupItem* except) {
    return std::ranges::none_of(items, [&](const RCPtr<SetupItem>& item) {
        return item.get() != except && item->getString(VID_NAME) == name;
    });
}

struct NumberedName {
    String base;
    std::optional<uint64_t> number;
};

/// Splits a name into its base and the number at its end.
NumberedName splitTrailingNumber(const String& name) {
    // Numbers of 18 digits stay below 10^18, far from the limit of 64 bits, so callers can count
    // up from them. In a longer run the leading digits stay in the base.
    constexpr size_t mostDigits = 18;
    const std::wstring_view text = name.view();
    // For "Brake12" the last other character is at 4, so 7 - 5 = 2 digits remain. If there is
    // none, npos + 1 wraps to 0 and the whole text counts as digits.
    const size_t digits = std::min(text.size() - (text.find_last_not_of(L"0123456789") + 1), mostDigits);
    return {name.Left(text.size() - digits), quor::stringToUInt64(name.Right(digits))};
}

} // namespace

LedLayout ledLayoutFor(SetupItem& item) {
    const RCPtr<SetupItem> gauge = item.findAncestorOfTid(TID_GAUGE);
    // An on-screen gauge brings its own number of LEDs, at least 1 even if 0 is stored. Other
    // items use the display's layout, which is empty for a display type without LEDs.
    if (gauge && gauge->getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_ONSCREEN_LED)
        return genericLedLayout(std::max<uint8_t>(1, gauge->getValueOr<uint8_t>(VID_SEGMENT, 1)));
    return item.getSetup().getDisplayType().leds.value_or(LedLayout());
}

// The code for direct drive counts only if the layout has that colour; otherwise an equal number
// is an ordinary colour.
bool isChannelColour(const LedLayout& layout, uint16_t code) {
    return (layout.has_direct_drive_colour && code == layout.direct_drive_colour) ||
           layout.rgb111DriveColour == code;
}

// ---- Groups and rules

RCPtr<SetupGroup> requireLedGroups(Setup& setup) {
    const RCPtr<SetupGroup> groups = setup.getInfoItem()->getGroup(TID_LED_GROUP);
    if (groups->count() == 0) throw quor::Exception(translate("All Screens LED group not found in setup."));
    return groups;
}

std::vector<RCPtr<SetupItem>> withoutRulesOfListedGroups(std::vector<RCPtr<SetupItem>> items) {
    // The items are all noted before any is erased, so a rule is found to be covered even if it
    // stands before its group. From group G, a rule of G and a rule of H, the first and last
    // remain.
    std::set<const SetupItem*> listed;
    for (const RCPtr<SetupItem>& item : items) listed.insert(item.get());
    std::erase_if(items,
                  [&](const RCPtr<SetupItem>& item) { return listed.contains(item->getParent().get()); });
    return items;
}

std::vector<RCPtr<SetupItem>> ledRulesOf(SetupItem& owner) {
    std::vector<RCPtr<SetupItem>> rules;
    for (const RCPtr<SetupItem>& group : owner.getGroup(TID_LED_GROUP)->items())
        std::ranges::move(group->getGroup(TID_LED_RULE)->items(), std::back_inserter(rules));
    return rules;
}

bool isGroupNameFree(SetupItem& owner, const String& name, const SetupItem* except) {
    return isFreeAmong(owner.getGroup(TID_LED_GROUP)->items(), name, except);
}

bool isRuleNameFree(SetupItem& owner, const String& name, const SetupItem* except) {
    return isFreeAmong(ledRulesOf(owner), name, except);
}

// Returns a free name unchanged. If "Brake" is taken, "Brake (1)" is tried next; "Brake (2)"
// continues with "Brake (3)" instead of gaining a second pair of brackets. The result isn't added
// to the taken names, so a caller that pastes several items has to do that.
String uniquePastedName(const std::set<String>& taken, const String& name) {
    String base = name;
    uint64_t counter = 1;
    if (name.view().ends_with(L')')) {
        // The closing bracket is cut off first, so that the number stands at the end. "Brake (x)"
        // has none there and is kept whole as the base, which leads to "Brake (x) (1)".
        const NumberedName inner = splitTrailingNumber(name.Left(name.length() - 1));
        if (inner.number && inner.base.view().ends_with(L'(')) {
            base = String::fromTrimmed(inner.base.Left(inner.base.length() - 1));
            counter = *inner.number;
        }
    }
    String unique = name;
    while (taken.contains(unique)) unique = base + " (" + quor::toString(counter++) + ")";
    return unique;
}

// ---- New items

RCPtr<SetupItem> addLedGroup(Setup& setup, const String& name) {
    const SetupUndoScope scope(setup, translate("Add Group"));
    const RCPtr<SetupItem> group = setup.getInfoItem()->appendItem(TID_LED_GROUP);
    group->setString(VID_NAME, name);
    return group;
}

RCPtr<SetupItem> addLedRule(SetupItem& group, const String& name) {
    // This scope is opened first and encloses the one in addDefaultCondition(), so undoing removes
    // the rule together with its condition.
    const SetupUndoScope scope(group, translate("Add Rule"));
    const RCPtr<SetupItem> rule = group.appendItem(TID_LED_RULE);
    rule->setString(VID_NAME, name);
    addDefaultCondition(*rule);
    return rule;
}

RCPtr<SetupItem> addDefaultCondition(SetupItem& rule) {
    const SetupUndoScope scope(rule, translate("Add LED Rule Condition"));
    const RCPtr<SetupItem> condition = rule.appendItem(TID_CONDITION);
    // Just a comparison with 0 is written, with no channel, LED state or pattern.
    condition->insertValueT<Comparator>(VID_COMPARATOR, Comparator::NotEqual);
    condition->insertValueT<double>(VID_DOUBLE, 0);
    return condition;
}

RCPtr<SetupItem> duplicateCondition(SetupItem& condition) {
    const SetupUndoScope scope(condition, translate("Duplicate LED Rule Condition"));
    return condition.getGroup()->appendCopyOf(condition);
}

// Counts up until the name is free in all groups of the owner: "Shift 2" becomes "Shift 4" if
// "Shift 3" exists, and "Brake" becomes "Brake1".
RCPtr<SetupItem> duplicateLedRule(SetupItem& rule) {
    std::set<String> taken;
    for (const RCPtr<SetupItem>& other : ledRulesOf(*rule.getParent()->getParent()))
        taken.insert(other->getString(VID_NAME));
    const NumberedName name = splitTrailingNumber(rule.getString(VID_NAME));
    uint64_t number = name.number.value_or(0) + 1;
    while (taken.contains(name.base + quor::toString(number))) ++number;

    const SetupUndoScope scope(rule, translate("Duplicate LED Rule"));
    const RCPtr<SetupItem> copy = rule.getGroup()->appendCopyOf(rule);
    copy->setString(VID_NAME, name.base + quor::toString(number));
    // The copy of a predefined rule is an ordinary rule.
    copy->deleteValue(VID_PREDEFINED);
    return copy;
}

// ---- Patterns

LEDPatternMode patternModeOf(const ValueInterface& condition) {
    return condition.getValueOr<LEDPatternMode>(VID_INTERPOLATE, LEDPatternMode::None);
}

std::optional<LostChannel> lostPatternChannel(const SetupItem& condition) {
    const LEDPatternMode mode = patternModeOf(condition);
    // The channel matters only while a pattern uses it, so a lost reference under mode None isn't
    // reported.
    const bool hasPattern = mode == LEDPatternMode::Interpolate || mode == LEDPatternMode::BitPattern;
    return hasPattern ? findLostChannel(condition, ledPatternReference) : std::nullopt;
}

// Collects from the logic terms, the pattern and the LED states of each condition. The set keeps a
// channel that is lost in several places as one name.
std::set<String> lostChannelsOf(SetupItem& rule) {
    std::set<String> names;
    const auto add = [&](const std::optional<LostChannel>& lost) {
        if (lost) names.insert(lost->name);
    };
    for (const RCPtr<SetupItem>& condition : rule.getGroup(TID_CONDITION)->items()) {
        for (const LogicTerm& term : readLogicTerms(*condition)) add(term.lostChannel);
        add(lostPatternChannel(*condition));
        for (const RCPtr<SetupItem>& state : condition->getGroup(TID_STATE)->items())
            add(findLostChannel(*state, RID_INPUT));
    }
    return names;
}

std::vector<uint16_t> patternLeds(const ValueInterface& condition, size_t ledCount) {
    // The set sorts the LEDs and drops duplicates, whatever the order of the states. With 8 LEDs,
    // lit states for 5, 2 and 9 give 2, 5, or 5, 2 if the direction is reversed.
    std::set<uint16_t> lit;
    for (const SetupItemAdaptor state : SetupItemAdaptor(condition.storeItem()).childRange(TID_STATE)) {
        const std::optional<uint16_t> led = state.getValueTP<uint16_t>(VID_IDNUM);
        const bool isLit = state.getInteger(VID_FILL_COLOUR) || state.getInteger(VID_FLASH_COLOUR);
        // A state counts if its fill or flash colour isn't 0. Numbers outside the layout are
        // dropped, so callers can use the results as indices into it.
        if (led && *led < ledCount && isLit) lit.insert(*led);
    }
    if (condition.getBool(VID_DIRECTION, false)) return {lit.rbegin(), lit.rend()};
    return {lit.begin(), lit.end()};
}
