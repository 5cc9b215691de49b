/*
 * Checks that a unit id splits into unit, quantity and a third part, and that joining them gives
 * the same text again.
 */
#include "framework/units/unit_id.h"

#include <gtest/gtest.h>

using quor::units::UnitID;

TEST(UnitID, IsReadFromItsTextAndWrittenBack) {
    const struct {
        const char* text;
        UnitID id;
    } cases[] = {
        {"", {"", "", ""}},
        {"kPa", {"kPa", "", ""}},
        {"pressure:kPa", {"kPa", "pressure", ""}},
        {"pressure:", {"", "pressure", ""}},
        {":kPa:gauge", {"kPa", "", "gauge"}},
        {"pressure:kPa:a:b", {"kPa", "pressure", "a:b"}},
        {" pressure : kPa", {" kPa", " pressure ", ""}},
    };
    // Without a colon the text is the unit; otherwise the quantity comes first. Only the first two
    // colons split, so a:b stays whole, and spaces are kept.
    for (const auto& each : cases) {
        EXPECT_EQ(UnitID::fromText(each.text), each.id) << each.text;
        EXPECT_EQ(each.id.toText(), each.text);
    }
    // This stands outside the table because it isn't written back alike: the id has no quantity,
    // so its text is kPa.
    EXPECT_EQ(UnitID::fromText(":kPa"), UnitID{"kPa"});
}

TEST(UnitID, DiffersInEachOfItsTexts) {
    const UnitID id{"kPa", "pressure", "x"};
    for (const UnitID& other :
         {UnitID{"kpa", "pressure", "x"}, UnitID{"kPa", "Pressure", "x"}, UnitID{"kPa", "pressure", ""}})
        EXPECT_NE(id, other);
}
