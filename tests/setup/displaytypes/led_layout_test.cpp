/*
 * Checks the LED layouts of display types: the order in which rules list the LEDs, the bits the
 * LEDs take in a CAN frame, and the layout made from a mere count of LEDs. The lists in a layout
 * hold positions in its items, so checkLedLayout has to refuse any position that has no item. The
 * refusal cases each start from a fresh valid layout and break one list.
 */
#include "setup/displaytypes/led_layout.h"

#include <functional>

#include <gtest/gtest.h>

#include "framework/base/exception.h"

namespace {

// Looks each entry of ruleEditable up in items, so the names come in the order of the rule list,
// not of the items.
std::vector<std::string> ruleNames(const LedLayout& layout) {
    std::vector<std::string> names;
    for (const uint8_t index : layout.ruleEditable) names.push_back(layout.items[index].name.text().toUtf8());
    return names;
}

} // namespace

TEST(LedLayout, RulesListTheLedsAsTheyStandOnTheDisplay) {
    EXPECT_EQ(
        ruleNames(*ledLayoutOf(DISPLAY_WZN_700GT)),
        (std::vector<std::string>{"L1", "L2",  "L3",  "S1",  "S2",  "S3",  "S4",  "S5", "S6", "S7", "S8",
                                  "S9", "S10", "S11", "S12", "S13", "S14", "S15", "R1", "R2", "R3"}));
    const LedLayout wheel = *ledLayoutOf(DISPLAY_HFRW_43);
    EXPECT_EQ(wheel.items.back().channel, "LED.RY3");
    EXPECT_EQ(wheel.items.back().number, 24);
}

TEST(LedLayout, LedsOnTheCanBusShareNoBit) {
    const LedLayout layout = *ledLayoutOf(DISPLAY_WZN_700);
    uint64_t used = 0;
    for (const auto& bits : {layout.colourBits, layout.flashBits}) {
        for (const auto& [led, position] : bits) {
            EXPECT_EQ(position.frame, quor::CanId::standard(0x410));
            // A count of 3 at offset 56, for example, gives 7 << 56, which covers bits 56 to 58.
            const uint64_t mask = ((uint64_t{1} << position.count) - 1) << position.offset;
            EXPECT_EQ(used & mask, 0u) << led;
            used |= mask;
        }
    }
    // Bits 0 to 62 are all taken, so besides not overlapping the LEDs leave no gap below bit 63.
    EXPECT_EQ(used, (uint64_t{1} << 63) - 1);
    EXPECT_EQ(layout.colourBits.at(14).offset, 56);
    EXPECT_EQ(layout.flashBits.at(14).offset, 59);
    EXPECT_EQ(layout.colourBits.at(17).offset, 62);
}

TEST(LedLayout, LedsWithoutADisplayAreCounted) {
    EXPECT_TRUE(genericLedLayout(0).items.empty());
    const LedLayout layout = genericLedLayout(255);
    EXPECT_EQ(layout.items.back().name.text(), "LED 255");
    // Names count from 1 and indices from 0, so the last of 255 LEDs has index 254.
    EXPECT_EQ(layout.ruleEditable.back(), 254);
    EXPECT_NO_THROW(checkLedLayout(layout));
}

TEST(LedLayout, ListsThatNameMissingLedsAreRefused) {
    const struct {
        std::function<void(LedLayout&)> spoil;
        const char* message;
    } cases[] = {
        {[](LedLayout& layout) { layout.items[2].index = 7; }, "LED at position 2 has the index 7"},
        {[](LedLayout& layout) { layout.grid_editable = {10}; }, "LED grid editable index out of range 10"},
        {[](LedLayout& layout) { layout.ruleEditable = {11}; }, "LED rule editable index out of range 11"},
        {[](LedLayout& layout) { layout.shift_lights = {0, 12}; }, "LED shift light index out of range 12"},
        {[](LedLayout& layout) { layout.trigger_items = {10}; }, "LED trigger index out of range 10"},
    };
    for (const auto& [spoil, message] : cases) {
        // Ten LEDs have the indices 0 to 9, which makes 10 the first that must be refused.
        LedLayout layout = genericLedLayout(10);
        spoil(layout);
        try {
            checkLedLayout(layout);
            // Without this a layout that is wrongly accepted would pass unnoticed, as the
            // comparison below runs only after a throw.
            ADD_FAILURE() << message;
        } catch (const quor::Exception& error) {
            EXPECT_EQ(error.message(), message);
        }
    }
}
