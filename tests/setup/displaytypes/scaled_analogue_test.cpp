/*
 * Checks the table of scaled analogues that each display type offers: its length and last entry,
 * the firmware an entry needs, and the link between the marshalling lights and their logic
 * channels.
 */
#include "setup/displaytypes/scaled_analogue.h"

#include <set>

#include <gtest/gtest.h>

#include "setup/store/ids.h"

TEST(ScaledAnalogue, EveryDisplayHasItsOwnInTheirOrder) {
    const struct {
        uint16_t type;
        size_t count;
        const char* last;
    } cases[] = {
        {DISPLAY_JW6, 26, "Lowside Fault"},
        {DISPLAY_WZN_700, 37, "CPU Temperature Lifetime Max"},
        {DISPLAY_WZN_700GT, 38, "Millisecond Counter"},
        {DISPLAY_WZN_510, 53, "LED Colour M3R"},
        {DISPLAY_QHW_43, 8, "Analogue_2"},
    };
    for (const auto& [type, count, last] : cases) {
        const std::vector<ScaledAnalogue> analogues = scaledAnaloguesOf(type);
        EXPECT_EQ(analogues.size(), count);
        EXPECT_EQ(analogues.back().name, last);
        // Raw and real values form pairs by position, so both lists need the same length.
        for (const ScaledAnalogue& each : analogues)
            EXPECT_EQ(each.function_raws.size(), each.function_reals.size()) << each.name;
    }
    EXPECT_TRUE(scaledAnaloguesOf(DISPLAY_JW24).empty());
}

TEST(ScaledAnalogue, SomeNeedNewerFirmware) {
    // Takes the last entry, which the test above pins as the Millisecond Counter.
    const ScaledAnalogue counter = scaledAnaloguesOf(DISPLAY_WZN_700GT).back();
    EXPECT_FALSE(counter.gate.isAvailable("01.32"));
    EXPECT_TRUE(counter.gate.isAvailable("01.33"));
    EXPECT_TRUE(scaledAnaloguesOf(DISPLAY_WZN_700GT).front().gate.isAvailable("00.01"));
}

TEST(ScaledAnalogue, MarshallingLightsHaveABitAndALogicChannelEach) {
    std::set<std::string> names;
    uint32_t bits = 0;
    for (const ScaledAnalogue& each : scaledAnaloguesOf(DISPLAY_WZN_510)) {
        names.insert(each.name);
        // Added rather than combined with OR, because a bit used twice would then change the sum.
        // Eighteen different bits from bit 0 up give 2^18 - 1 = 0x3FFFF.
        bits += each.bitMask;
    }
    EXPECT_EQ(bits, 0x3FFFFu);
    const std::vector<PredefinedLogic> logic = predefinedLogicOf(DISPLAY_WZN_510);
    EXPECT_EQ(logic.size(), 18u);
    EXPECT_EQ(logic.front().name, "Marshall LED Logic L1 R");
    // A logic channel finds its input by name, so the name must be among the analogues of the same
    // display.
    for (const PredefinedLogic& each : logic) EXPECT_TRUE(names.contains(each.input)) << each.input;
}
