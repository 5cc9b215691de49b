/*
 * Checks that identifier numbers and their names convert both ways within each family. Unknown
 * numbers give an empty name and unknown names give no number.
 */
#include "setup/store/ids.h"

#include <gtest/gtest.h>

TEST(Ids, ReadBackFromTheirNames) {
    const struct {
        IdFamily family;
        uint16_t number;
        std::string_view name;
    } cases[] = {
        {IdFamily::TID, TID_OUTPUT, "OUTPUT"},
        {IdFamily::VID, VID_NAME, "NAME"},
        {IdFamily::VID, VID_CRC_XOROUT_64, "CRC_XOROUT_64"},
        {IdFamily::RID, RID_INPUT, "INPUT"},
        {IdFamily::EQUIP, EQUIP_JW24, "JW24"},
        {IdFamily::GAUGE, GAUGE_ROUND_TACHO, "ROUND_TACHO"},
        {IdFamily::DISPLAY, DISPLAY_KLX_JW7, "KLX JW7"},
        {IdFamily::DISPLAY, DISPLAY_UNKNOWN, "UNKNOWN"},
        {IdFamily::PAGE, PAGE_NO_CAN_RX_SCREEN, "No CAN Rx Screen"},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(idName(each.family, each.number), each.name);
        EXPECT_EQ(findId(each.family, each.name), each.number);
    }
    EXPECT_EQ(idName(IdFamily::TID, 65000), "");
    // The case of a name matters.
    EXPECT_EQ(findId(IdFamily::TID, "output"), std::nullopt);
    // "NAME" exists, but as a VID; the search stays within the given family.
    EXPECT_EQ(findId(IdFamily::TID, "NAME"), std::nullopt);
}

// Some numbers have two names. Writing must always choose the same one, here the first, while
// files with either name stay readable.
TEST(Ids, OfTwoNamesTheFirstIsWrittenAndBothAreRead) {
    EXPECT_EQ(idName(IdFamily::VID, 1040), "OUTPUT_TYPE");
    EXPECT_EQ(findId(IdFamily::VID, "OUTPUT_TYPE"), 1040);
    EXPECT_EQ(findId(IdFamily::VID, "OUTPUT"), 1040);
    EXPECT_EQ(idName(IdFamily::TID, 227), "TIMEOUT_SSR");
    EXPECT_EQ(findId(IdFamily::TID, "APP_ACCESS"), 227);
}
