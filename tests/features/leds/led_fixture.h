/*
 * Builds a setup with three channels for the tests of LEDs, and offers short ways to fill it and
 * read it back. Rules come first, as states and patterns are added to the condition of a rule. The
 * helpers that write here open an undo scope of their own, so tests can call them directly. Items
 * are looked up in the setup on each call, so the results follow its present state.
 */
#pragma once

#include <gmock/gmock.h>

#include "features/leds/led_rule_items.h"
#include "features/leds/led_rule_logic_model.h"
#include "features/leds/led_rule_mask.h"
#include "features/leds/led_setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"

/// A setup for a display with LEDs, and three channels.
struct LedFixture : NewSetup {
    using Item = quor::RCPtr<SetupItem>;

    // The comma operator runs plugInLedSetup() before the base class makes the setup, and then
    // passes on displayType alone.
    explicit LedFixture(uint16_t displayType = DISPLAY_JW6, PlugIns plugIns = {})
        : NewSetup((plugInLedSetup(), displayType), plugIns) {}

    const Item rpm = addChannel(*setup, ChannelKind::Scalar, "RPM");
    // Summaries tell this channel by its name, Cog.
    const Item gear = addChannel(*setup, ChannelKind::Scalar, "Cog");
    const Item oil = addChannel(*setup, ChannelKind::Scalar, "Oil");

    LEDSetup& leds() const { return setup->part<LEDSetup>(); }
    Item group(uint32_t index = 0) const { return info->itemAt(TID_LED_GROUP, index); }
    Item rule(const char* name) const { return info->findUtf8(TID_LED_RULE, VID_NAME, name); }
    Item conditionOf(const char* name, uint32_t index = 0) const {
        return rule(name)->itemAt(TID_CONDITION, index);
    }
    /// Adds a rule, and returns its condition.
    Item newRule(const quor::String& name, uint32_t groupIndex = 0) const {
        return addLedRule(*group(groupIndex), name)->itemAt(TID_CONDITION, 0);
    }
    quor::String lastStep() const { return history.getText({int(history.position()), 0}); }

    // The type_identity_t keeps Value from being deduced, so each call has to name the stored
    // type. Otherwise a literal such as 5 would be stored as an int.
    template <class Value>
    void put(const Item& item, uint16_t vid, std::type_identity_t<Value> value) const {
        const SetupUndoScope scope(*setup, "Put");
        item->insertValueT<Value>(vid, value);
    }

    Item light(const Item& condition, uint16_t led, uint16_t colour, uint16_t flash = 0,
               uint16_t rate = 0) const {
        // Spans the put() calls below, each of which opens a scope as well.
        const SetupUndoScope scope(*setup, "Light");
        const Item state = condition->appendItem(TID_STATE);
        put<uint16_t>(state, VID_IDNUM, led);
        put<uint16_t>(state, VID_FILL_COLOUR, colour);
        put<uint16_t>(state, VID_FLASH_COLOUR, flash);
        put<uint16_t>(state, VID_MILLISECS, rate);
        const Item rule = condition->getParent();
        // The rule's mask has to name the LED in addition to the state. Combining it with the old
        // mask keeps the LEDs that were lit before, and even a state with colour 0 sets its bit.
        put<uint64_t>(rule, VID_BITMASK_64, rule->getInteger(VID_BITMASK_64) | ledBit(led));
        return state;
    }

    // Writes mode, range and channel together, so a further call leaves nothing of the earlier
    // pattern except its direction. Without limits, the range goes back to 0 to 100.
    void setPattern(const Item& condition, LEDPatternMode mode, const Item& channel, double from = 0,
                    double to = 100) const {
        const SetupUndoScope scope(*setup, "Pattern");
        put<LEDPatternMode>(condition, VID_INTERPOLATE, mode);
        put<double>(condition, VID_MIN, from);
        put<double>(condition, VID_MAX, to);
        condition->setReference(ledPatternReference, channel);
    }

    Item page(uint16_t id) const {
        // A page that exists is returned as it is, so repeated calls with one number don't add a
        // second page.
        if (const Item found = getPageItem(*setup, id)) return found;
        const SetupUndoScope scope(*setup, "Page");
        const Item made = info->appendItem(TID_SCREEN_PAGES);
        put<uint16_t>(made, VID_IDNUM, id);
        return made;
    }

    /// Adds on-screen LEDs to page 1, and returns the group of their rules.
    Item addOnScreenLeds(uint8_t count) const {
        const SetupUndoScope scope(*setup, "Gauge");
        // Makes page 1 if needed. Each call adds a gauge of its own, with a separate group of
        // rules.
        const Item gauge = page(1)->appendItem(TID_GAUGE);
        put<uint16_t>(gauge, VID_GAUGE, GAUGE_ONSCREEN_LED);
        put<uint8_t>(gauge, VID_SEGMENT, count);
        return gauge->appendItem(TID_LED_GROUP);
    }

    /// Returns a text such as "Group[Rule,Rule]Group[]".
    std::string outline() const {
        std::string text;
        for (const Item& each : info->getGroup(TID_LED_GROUP)->items()) {
            std::string rules;
            // The comma goes before each rule but the first, and rules keep their stored order, so
            // the text also shows when one has been moved.
            for (const Item& inner : each->getGroup(TID_LED_RULE)->items())
                rules += (rules.empty() ? "" : ",") + inner->getUtf8String(VID_NAME);
            text += each->getUtf8String(VID_NAME) + "[" + rules + "]";
        }
        return text;
    }
};
