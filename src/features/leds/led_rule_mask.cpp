/*
 * Compares the LEDs that a rule's conditions light with those in the rule's mask, and finds lit
 * LEDs that lack a channel for their colour. Sets of LEDs are 64-bit numbers with one bit for each
 * LED, so they are joined and compared with bit operations. They become names only at the end.
 */
#include "features/leds/led_rule_mask.h"

#include "features/leds/led_rule_items.h"
#include "setup/displaytypes/led_layout.h"
#include "setup/model/setup_group.h"
#include "setup/store/ids.h"

namespace {

uint64_t ledOf(const ValueInterface& state) {
    return ledBit(state.getValueOr<uint16_t>(VID_IDNUM, 0));
}

bool isLit(const SetupItem& state) {
    // A flash colour counts only together with a flash time; with 0 milliseconds the LED is lit by
    // its fill colour or not at all.
    return state.getInteger(VID_FILL_COLOUR) ||
           (state.getInteger(VID_FLASH_COLOUR) && state.getInteger(VID_MILLISECS));
}

uint64_t maskOf(const SetupItem& rule) {
    return rule.getValueOr<uint64_t>(VID_BITMASK_64, 0);
}

quor::StringList namesOf(uint64_t leds, const LedLayout& layout) {
    quor::StringList names;
    // The names follow the order of the layout's editable LEDs. Bits of other LEDs are dropped
    // without notice.
    for (const uint8_t led : layout.ruleEditable)
        if (leds & ledBit(led)) names.push_back(layout.items[led].name.text());
    return names;
}

} // namespace

uint64_t litLeds(SetupItem& condition) {
    uint64_t leds = 0;
    for (const quor::RCPtr<SetupItem>& state : condition.getGroup(TID_STATE)->items())
        if (isLit(*state)) leds |= ledOf(*state);
    return leds;
}

quor::StringList undrivenLeds(SetupItem& rule) {
    uint64_t leds = 0;
    for (const quor::RCPtr<SetupItem>& condition : rule.getGroup(TID_CONDITION)->items())
        leds |= litLeds(*condition);
    // Keeps the LEDs that are lit but not in the mask: lit 0110 and mask 0010 leave 0100.
    leds &= ~maskOf(rule);
    return leds ? namesOf(leds, ledLayoutFor(rule)) : quor::StringList();
}

bool hasEmptyMask(SetupItem& rule) {
    uint64_t leds = 0;
    // Bits outside the editable LEDs do not count, so a mask made up only of such bits is still
    // empty.
    for (const uint8_t led : ledLayoutFor(rule).ruleEditable) leds |= ledBit(led);
    return !(maskOf(rule) & leds);
}

quor::StringList ledsWithoutColourChannel(SetupItem& rule) {
    const LedLayout layout = ledLayoutFor(rule);
    uint64_t leds = 0;
    for (const quor::RCPtr<SetupItem>& condition : rule.getGroup(TID_CONDITION)->items())
        for (const quor::RCPtr<SetupItem>& state : condition->getGroup(TID_STATE)->items()) {
            const auto isFromChannel = [&](uint16_t vid) {
                return isChannelColour(layout, state->getValueOr<uint16_t>(vid, 0));
            };
            const bool flashes = state->getInteger(VID_MILLISECS) && isFromChannel(VID_FLASH_COLOUR);
            // One input reference serves both the fill and the flash colour, so a single check
            // covers them.
            if ((flashes || isFromChannel(VID_FILL_COLOUR)) && !state->hasReference(RID_INPUT))
                leds |= ledOf(*state);
        }
    return namesOf(leds, layout);
}
