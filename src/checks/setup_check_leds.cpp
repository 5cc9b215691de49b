/*
 * Reports LEDs that stay dark and LED rules that can't show what they are meant to. `run` checks
 * the rules of the whole setup each time, and those of gauges while the gauges are due.
 * `checkRules` serves both owners: it compares the rules with each other in `checkHidden`, then
 * tests each on its own. `checkMissingRules` and `checkSingleLeds` exclude each other, as the
 * first needs a rule-based LED setup and the second one that isn't. Rules are compared by bit
 * masks of their LEDs, while messages list names.
 */
#include "checks/setup_check_leds.h"

#include <algorithm>

#include "checks/channel_graph.h"
#include "checks/contradictions.h"
#include "features/leds/led_logic_terms.h"
#include "features/leds/led_program_builder.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_mask.h"
#include "features/leds/led_setup.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"

using quor::translate;

namespace {

/// Returns the names of LEDs that should only flash, but have no flash rate.
quor::StringList ledsWithoutFlashRate(SetupItem& rule) {
    const LedLayout layout = ledLayoutFor(rule);
    // The set merges an LED that lacks a rate in several conditions. An LED with a flash colour,
    // no fill colour and a rate of 0 is collected. With a fill colour it would still be lit, so it
    // isn't.
    std::set<uint16_t> leds;
    for (const auto& condition : rule.getGroup(TID_CONDITION)->items())
        for (const auto& state : condition->getGroup(TID_STATE)->items())
            if (state->getInteger(VID_FLASH_COLOUR) && !state->getInteger(VID_FILL_COLOUR) &&
                !state->getInteger(VID_MILLISECS))
                leds.insert(state->getValueOr<uint16_t>(VID_IDNUM, 0));
    quor::StringList names;
    // Going through the layout instead of the set lists the names in the layout's order, and drops
    // numbers that rules can't edit.
    for (const uint8_t led : layout.ruleEditable)
        if (leds.contains(led)) names.push_back(layout.items[led].name.text());
    return names;
}

/// True if the rule's group has no screens. The first group always applies to all screens.
bool standsOnNoScreen(const SetupItem& rule) {
    const quor::RCPtr<SetupItem> group = rule.getParent();
    return group->indexInGroup() > 0 && screensOfGroup(*group).empty();
}

// One unconditional condition is enough. An absent result of `evaluatedTerms` differs from an
// empty list: only the empty list means that no term restricts the condition. A condition whose
// pattern channel is lost doesn't count either.
bool isAlwaysActive(SetupItem& rule) {
    return std::ranges::any_of(rule.getGroup(TID_CONDITION)->items(), [](const auto& condition) {
        const auto terms = evaluatedTerms(readLogicTerms(*condition));
        return terms && terms->empty() && !lostPatternChannel(*condition);
    });
}

/// Finds a term that can never be true. Returns its channel with the range of values, or an empty text.
quor::String findIdleTerm(SetupItem& rule) {
    for (const auto& condition : rule.getGroup(TID_CONDITION)->items())
        for (const LogicTerm& term : readLogicTerms(*condition)) {
            SetupChannel* const channel = term.channel ? term.channel->getChannel() : nullptr;
            // A term can only be judged against a known channel, a limit and a comparator. Others
            // are skipped, not reported.
            if (!channel || !term.limit || term.comparator == Comparator{}) continue;
            // The term's own test is passed along, so that the result agrees with how the term is
            // evaluated. A term "above 120" on a channel that ranges from 0 to 100 gives a range,
            // and the search ends with this first find.
            const quor::String range =
                rangeThatNeverMeets(*channel, *term.limit, [&](double value) { return term.isMet(value); });
            if (!range.empty()) return translate("%0 (%1)").arg(channel->displayName()).arg(range);
        }
    return {};
}

/// True if a rule has LEDs, but no condition gives any of them a colour.
bool hasNoColours(SetupItem& rule) {
    // Rules with an empty mask are left to the separate warning in `checkRules`. A rule without
    // conditions counts as having no colours, as `none_of` is true for an empty list.
    return !hasEmptyMask(rule) &&
           std::ranges::none_of(rule.getGroup(TID_CONDITION)->items(), [](const auto& condition) {
               return std::ranges::any_of(condition->getGroup(TID_STATE)->items(), [](const auto& state) {
                   return state->getInteger(VID_FILL_COLOUR) || state->getInteger(VID_FLASH_COLOUR);
               });
           });
}

/// True if the rule may exist to turn off the LEDs of another rule.
bool standsAboveOthers(const SetupItem& rule, const std::vector<quor::RCPtr<SetupItem>>& rules) {
    // A missing mask counts as 0 and shares no LED. Masks 0b0110 and 0b0011 share 0b0010, so the
    // rule stands above the other if its priority is at least as high. Equal priorities count too.
    const auto ledsOf = [](const SetupItem& each) { return each.getValueOr<uint64_t>(VID_BITMASK_64, 0); };
    return std::ranges::any_of(rules, [&](const auto& other) {
        return other.get() != &rule && (ledsOf(*other) & ledsOf(rule)) &&
               other->getInteger(VID_PRIORITY) <= rule.getInteger(VID_PRIORITY);
    });
}

/// True if `other` is active on all screens on which `rule` is active.
bool isOnAllScreensOf(const SetupItem& rule, const SetupItem& other) {
    const quor::RCPtr<SetupItem> group = rule.getParent(), otherGroup = other.getParent();
    // The first group applies to all screens, so a rule in it covers any other rule.
    if (group == otherGroup || otherGroup->indexInGroup() == 0) return true;
    const ScreenIds others = screensOfGroup(*otherGroup);
    if (others.contains(PAGE_ALL_SCREENS)) return true;
    // A rule in the first group needs all screens, which a list of single ones isn't taken to
    // cover. Otherwise `others` must contain the whole group: {1, 2, 3} covers {2, 3}, but {1, 2}
    // doesn't. A group without screens is covered by any list.
    return group->indexInGroup() > 0 && std::ranges::includes(others, screensOfGroup(*group));
}

/// Returns the LEDs that a rule always lights.
uint64_t ledsAlwaysLit(SetupItem& rule) {
    if (!isAlwaysActive(rule)) return 0;
    // Any of the conditions may be the one that applies, so only LEDs lit by all of them remain.
    // With mask 0b111 and conditions that light 0b011 and 0b110, the result is 0b010. A condition
    // with a pattern clears everything, as its LEDs aren't lit steadily.
    auto leds = rule.getValueOr<uint64_t>(VID_BITMASK_64, 0);
    for (const auto& condition : rule.getGroup(TID_CONDITION)->items())
        leds &= patternModeOf(*condition) == LEDPatternMode::None ? litLeds(*condition) : 0;
    return leds;
}

// The counterpart of `ledsAlwaysLit`: it unites the conditions instead of intersecting them, so
// 0b011 and 0b110 give 0b111. LEDs outside the rule's mask are removed at the end, even if they
// have a colour.
uint64_t ledsEverLit(SetupItem& rule) {
    uint64_t leds = 0;
    for (const auto& condition : rule.getGroup(TID_CONDITION)->items()) leds |= litLeds(*condition);
    return leds & rule.getValueOr<uint64_t>(VID_BITMASK_64, 0);
}

/// Returns the names of LEDs that are configured one by one, and have a channel but no colour.
quor::StringList drivenLedsWithoutColour(const LEDSetup& leds) {
    const LedLayout& layout = leds.layout();
    quor::StringList names;
    // An empty list means that there is nothing to report, which also holds for layouts where a
    // missing colour choice doesn't leave an LED dark.
    if (layout.isMonochrome || layout.hasCanChannels || layout.defaultColour) return names;
    const quor::RCPtr<SetupItem> gauge = leds.ledGauge();
    for (const uint8_t index : layout.grid_editable) {
        const DisplayLED& led = layout.items.at(index);
        if (led.role != DisplayLED::Role::Single || led.fixedColour) continue;
        // The index in the layout is also the position of the LED's item in the gauge. An LED
        // without an item is skipped. A missing colour value is read as 0, and so counts as dark
        // only if `offColour` is 0.
        const quor::RCPtr<SetupItem> item = gauge->itemAt(TID_GROUP, index);
        if (item && gauge->getReference(LEDSetup::driveReference(led)) &&
            item->getValueOr<uint16_t>(layout.colourVid, 0) == layout.offColour)
            names.push_back(led.name.text());
    }
    return names;
}

/// Returns the numbers of the LED gauge's references to the channels that light an LED.
std::set<uint16_t> channelReferencesOf(const LedLayout& layout, const DisplayLED& led) {
    std::set<uint16_t> references{LEDSetup::driveReference(led)};
    // A base of 0 stands for no flash channels. With a base of 40, the LED with index 3 uses
    // reference 43. The set keeps a number once if both references are equal.
    if (layout.flashReferenceBase) references.insert(uint16_t(layout.flashReferenceBase + led.index));
    return references;
}

} // namespace

void SetupCheckLeds::run() {
    const Item info = model.getSetup().getInfoItem();
    checkRules(*info);
    checkMissingRules(*info);
    checkSingleLeds();
    for (const Item& page : info->getGroup(TID_SCREEN_PAGES)->items())
        for (const Item& gauge : dueItems(page->findGroup(TID_GAUGE)))
            inspect(gauge, [&] { checkRules(*gauge); });
}

/// Reports rules that are never visible, as others with a higher priority always light the same LEDs.
void SetupCheckLeds::checkHidden(const std::vector<Item>& rules, const Item& gauge) {
    std::vector<std::pair<Item, uint64_t>> constant;
    for (const Item& rule : rules)
        if (const uint64_t leds = ledsAlwaysLit(*rule)) constant.emplace_back(rule, leds);
    for (const Item& rule : rules) {
        uint64_t hidden = 0;
        // Without constantly lit rules nothing can be hidden, so the LEDs aren't even computed and
        // `own` stays 0, which also prevents the warning below.
        const uint64_t own = constant.empty() ? 0 : ledsEverLit(*rule);
        quor::StringList names;
        // Collects the LEDs that higher rules take away. For `own` 0b0111, a rule that always
        // lights 0b0011 is named, one with 0b0001 is skipped as it adds nothing, and one with
        // 0b0100 completes the cover.
        for (const auto& [above, leds] : constant) {
            // The priority must be strictly higher, which also keeps a rule from hiding itself.
            // Each hiding rule must cover all screens of this one. Two rules that only do so
            // together aren't counted.
            if (above->getInteger(VID_PRIORITY) <= rule->getInteger(VID_PRIORITY) ||
                !(own & leds & ~hidden) || !isOnAllScreensOf(*rule, *above))
                continue;
            hidden |= leds;
            names.push_back(above->getString(VID_NAME));
        }
        // A rule that lights nothing by itself isn't called hidden. Otherwise the warning needs
        // each of its LEDs to be covered: a single free one is enough to be seen.
        if (own && !(own & ~hidden))
            model.addWarning(
                translate("LED rule '%0' is never seen, as its LEDs belong to rules that are always "
                          "active and have a higher priority: %1")
                    .arg(rule->getString(VID_NAME))
                    .arg(quor::join(names, ", ")),
                gauge ? gauge : rule, false);
    }
}

void SetupCheckLeds::checkRules(SetupItem& owner) {
    const std::vector<Item> rules = ledRulesInUse(owner);
    const Item gauge = owner.getTid() == TID_GAUGE ? Item(&owner) : nullptr;
    checkHidden(rules, gauge);
    for (const Item& rule : rules) {
        const quor::String name = rule->getString(VID_NAME);
        // Messages on a gauge's rules lead to the gauge, those on the setup's rules to the rule
        // itself.
        const Item place = owner.getTid() == TID_GAUGE ? Item(&owner) : rule;
        for (const quor::String& channel : lostChannelsOf(*rule))
            model.addError(translate("LED rule '%0': Missing channel '%1'").arg(name).arg(channel), place,
                           false);
        if (const quor::String idle = findIdleTerm(*rule); !idle.empty())
            model.addWarning(
                translate("LED rule '%0': A term of its logic is never true for any possible value of %1.")
                    .arg(name)
                    .arg(idle),
                place, false);
        // Unlike the idle term above, each term may be possible alone here, but not together with
        // the others, such as "above 6000" and "below 3000" on one channel.
        for (const Item& condition : rule->getGroup(TID_CONDITION)->items())
            if (const Item channel = findContradiction(readLogicTerms(*condition)))
                model.addWarning(
                    translate("LED rule '%0': A condition is never true: no value of '%1' meets all "
                              "terms that are joined by AND.")
                        .arg(name)
                        .arg(itemDisplayName(*channel)),
                    place, false);
        const auto warn = [&](const char* text, const quor::StringList& leds) {
            if (!leds.empty())
                model.addWarning(translate(text).arg(name).arg(quor::join(leds, ", ")), place, false);
        };
        const quor::StringList undriven = undrivenLeds(*rule);
        warn("LED rule '%0': LEDs with colours stay dark, as they aren't in its LED mask: %1", undriven);
        // If LEDs with colours lie outside an empty mask, the warning above already names them, so
        // this one would report the same cause twice.
        if (undriven.empty() && hasEmptyMask(*rule))
            model.addWarning(
                translate("LED rule '%0': Its LED mask is empty, so that it lights nothing.").arg(name),
                place, false);
        // A rule without colours is accepted if it shares LEDs with a rule that it can cover, as
        // darkening them is then an effect.
        if (hasNoColours(*rule) && !standsAboveOthers(*rule, rules))
            model.addWarning(
                translate("LED rule '%0': Its LEDs have no colour, so that it lights nothing.").arg(name),
                place, false);
        if (standsOnNoScreen(*rule))
            model.addWarning(
                translate("LED rule '%0': Its group has no screens, so that it lights nothing.").arg(name),
                place, false);
        warn("LED rule '%0': LEDs stay dark, as no channel was chosen for their colour: %1",
             ledsWithoutColourChannel(*rule));
        warn("LED rule '%0': LEDs with a flash colour stay dark, as their flash rate is Off: %1",
             ledsWithoutFlashRate(*rule));
    }
}

/// Reports LEDs that are dark, as the setup uses rules but has none.
void SetupCheckLeds::checkMissingRules(SetupItem& info) {
    const std::shared_ptr<LEDSetup> leds = model.getSetup().findPart<LEDSetup>();
    // The gauge is null if there is no LED setup, if it doesn't use rules or if it has no LED
    // gauge, so one test handles all three.
    const Item gauge = leds && leds->isRuleBased() ? leds->ledGauge() : nullptr;
    if (!gauge || !ledRulesInUse(info).empty()) return;
    quor::StringList dark;
    // An LED is listed once, even if it has both a channel for its colour and one for flashing.
    for (const DisplayLED& led : leds->layout().items)
        if (std::ranges::any_of(channelReferencesOf(leds->layout(), led),
                                [&](uint16_t reference) { return bool(gauge->getReference(reference)); }))
            dark.push_back(led.name.text());
    if (!dark.empty())
        model.addWarning(translate("LEDs with a channel stay dark, as \"Use Rule Based Setup\" is ticked and "
                                   "there are no rules: %0")
                             .arg(quor::join(dark, ", ")),
                         gauge, false);
}

void SetupCheckLeds::checkSingleLeds() {
    const std::shared_ptr<LEDSetup> leds = model.getSetup().findPart<LEDSetup>();
    const Item gauge = leds && !leds->isRuleBased() ? leds->ledGauge() : nullptr;
    if (!gauge) return;
    const quor::StringList dark = drivenLedsWithoutColour(*leds);
    for (const DisplayLED& led : leds->layout().items) {
        const quor::String& name = led.name.text();
        // Both references are tested separately, so an LED can give two errors if its drive and
        // flash channels are lost.
        for (const uint16_t reference : channelReferencesOf(leds->layout(), led)) {
            if (const std::optional<LostChannel> lost = findLostChannel(*gauge, reference))
                model.addError(translate("LED '%0': Missing channel '%1'")
                                   .arg(name)
                                   .arg(withoutProgramEndings(lost->name)),
                               gauge, false);
        }
    }
    // `offColour` is the value that `drivenLedsWithoutColour` compared with, and here also the
    // index of the colour's name.
    if (!dark.empty())
        model.addWarning(translate("LEDs with a channel stay dark, as their colour is %0: %1")
                             .arg(leds->layout().colours.at(leds->layout().offColour).name.text())
                             .arg(quor::join(dark, ", ")),
                         gauge, false);
    // The alarm channel itself exists here, but the input that it reads may be lost. So the search
    // starts from the channel instead of the gauge, and only for predefined channels.
    for (const uint8_t led : leds->layout().grid_editable)
        if (const Item channel = leds->ledAlarmChannel(led); channel && channel->isPredefined())
            if (const std::optional<LostChannel> lost = findLostChannel(*channel, RID_INPUT))
                // The list shows equal messages only once.
                model.addError(
                    translate("Shift lights: Missing channel '%0'").arg(withoutProgramEndings(lost->name)),
                    gauge, false);
}
