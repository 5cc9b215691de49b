/*
 * Checks the lookups, conversions, events and copies of UnitsModel, mostly on the table from
 * builtInUnits(). findUnit is the strict search for stored ids, while lookupUnit also takes
 * aliases and abbreviations as users type them. A UnitID is built as unit, quantity and an
 * optional third part, whereas its text puts the quantity first, as in "pressure:kPa".
 */
#include "framework/units/units_model.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/models/model_events.h"
#include "framework/units/built_in_units.h"

using namespace quor;
using namespace quor::units;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A missing unit gives "none", because the unitless unit already has the empty text.
std::string idOf(const Unit* unit) {
    return unit ? unit->id.toText().toUtf8() : "none";
}

} // namespace

TEST(UnitsModel, FindsWhatIsStoredAndWhatUsersType) {
    const struct {
        const char* text;
        const char* found;
        const char* lookedUp;
    } cases[] = {
        {"pressure:kPa", "pressure:kPa", "pressure:kPa"},
        {"pressure:kpa", "none", "pressure:kPa"}, // an alias
        {"pressure:Kilopascal", "none", "none"},
        {"speed:kPa", "none", "none"},
        {"velocity:km/h", "none", "none"},
        {"kPa", "pressure:kPa", "pressure:kPa"},
        {"Kilopascal", "pressure:kPa", "pressure:kPa"},
        {"kilopascal", "none", "none"},
        {"RPM", "none", "angular_speed:rpm"},
        {"°C", "none", "temperature:C"},
        {"deg", "angle:deg", "angle:deg"},
        {"Hz", "angular_speed:Hz", "angular_speed:Hz"}, // four quantities have it
        {"%", "fraction:%", "fraction:%"},
        {"", "", ""}, // the unitless unit
    };
    // A text with a quantity matches only inside it, and not by the unit's name:
    // "pressure:Kilopascal" fails where "Kilopascal" succeeds. Names are compared with case. For
    // "Hz", which several quantities have, both searches take angular_speed.
    for (const auto& each : cases) {
        const UnitID id = UnitID::fromText(each.text);
        EXPECT_EQ(idOf(builtInUnits().findUnit(id)), each.found) << each.text;
        EXPECT_EQ(idOf(builtInUnits().lookupUnit(id)), each.lookedUp) << each.text;
    }
}

TEST(UnitsModel, TakesTypedTextsForAbbreviationsFirst) {
    UnitsModel units;
    // The third argument is the id, the second the abbreviation. So "x" is an id in the first
    // quantity and an abbreviation in the second; lookupUnit prefers the abbreviation although its
    // quantity comes later.
    units.addQuantity("first", "").addUnit(Unit("Name", "a", "x", 1));
    units.addQuantity("second", "").addUnit(Unit("Name", "x", "b", 1));
    EXPECT_EQ(idOf(units.findUnit({"x"})), "first:x");
    EXPECT_EQ(idOf(units.lookupUnit({"x"})), "second:b");
}

TEST(UnitsModel, GivesIdsTheFormInWhichTheyAreStored) {
    const UnitsModel& units = builtInUnits();
    EXPECT_EQ(units.canonicalize({"kph"}), (UnitID{"km/h", "speed"}));
    // canonicalize keeps the third part, while canonicalUnitId drops it.
    EXPECT_EQ(units.canonicalize({"kph", "speed", "x"}), (UnitID{"km/h", "speed", "x"}));
    EXPECT_EQ(units.canonicalUnitId({"kph", "speed", "x"}), (UnitID{"km/h", "speed"}));
    // Unknown ids come back unchanged from both methods, here even with their third part, and
    // their unit text serves as the abbreviation.
    for (const UnitID& unknown : {UnitID{"furlong", "distance", "x"}, UnitID{"furlong"}}) {
        EXPECT_EQ(units.canonicalize(unknown), unknown);
        EXPECT_EQ(units.canonicalUnitId(unknown), unknown);
        EXPECT_EQ(units.abbreviationOf(unknown), "furlong");
    }
    EXPECT_EQ(units.abbreviationOf({"C", "temperature"}), "°C");
    EXPECT_EQ(units.abbreviationOf({"kph", "speed"}), "km/h");
}

TEST(UnitsModel, KnowsWhichQuantitiesAUnitMayBelongTo) {
    const UnitsModel& units = builtInUnits();
    EXPECT_THAT(units.quantitiesOfUnit({"Hz"}),
                ElementsAre("angular_speed", "frequency", "heart_rate", "respiratory_rate"));
    EXPECT_THAT(units.quantitiesOfUnit({"Percent"}), ElementsAre("fraction", "rel_humidity"));
    // A quantity in the id is the answer by itself, without a check that it exists.
    EXPECT_THAT(units.quantitiesOfUnit({"Hz", "unheard of"}), ElementsAre("unheard of"));
    EXPECT_THAT(units.quantitiesOfUnit({"furlong"}), IsEmpty());
}

TEST(UnitsModel, ConvertsBetweenUnitsOfOneQuantity) {
    const struct {
        const char* from;
        const char* to;
        std::optional<UnitScaling> scaling;
    } cases[] = {
        {"temperature:C", "temperature:F", UnitScaling{1.8, 32}},
        {"temperature:F", "temperature:K", UnitScaling{1 / 1.8, 273.15 - 32 / 1.8}},
        {"speed:kph", "speed:Metres / Second", UnitScaling{1 / 3.6, 0}}, // stored texts may contain aliases
        {"unitless:", "unitless:", UnitScaling{}},
        {"temperature:C", "temperature_diff:dC", std::nullopt},
        {"temperature:C", "F", std::nullopt},
        {"C", "F", std::nullopt},
        {"", "", std::nullopt},
        {"temperature:C", "temperature:X", std::nullopt},
        {"warmth:C", "warmth:F", std::nullopt},
    };
    for (const auto& each : cases) {
        const auto scaling = builtInUnits().convert(UnitID::fromText(each.from), UnitID::fromText(each.to));
        // Both ids must name the same known quantity. "C" to "F" is refused for want of one, and a
        // temperature doesn't convert to a temperature difference.
        ASSERT_EQ(scaling.has_value(), each.scaling.has_value()) << each.from << " to " << each.to;
        // Refusals that were expected end here, as there is no scaling to read.
        if (!scaling) continue;
        EXPECT_DOUBLE_EQ(scaling->m, each.scaling->m) << each.from << " to " << each.to;
        EXPECT_DOUBLE_EQ(scaling->c, each.scaling->c) << each.from << " to " << each.to;
    }
    // The quantity is passed separately, so the ids can leave it out. -40 * 1.8 + 32 = -40.
    EXPECT_DOUBLE_EQ(builtInUnits().conversion("temperature", {"C"}, {"F"})->apply(-40), -40);
}

TEST(UnitsModel, ListsQuantitiesByName) {
    UnitsModel units;
    ModelEvents events(units);
    units.addQuantity("pressure", "Pressure");
    units.addQuantity("boost", "");
    // Each added quantity reports its row first and then a general change. Rows keep the order of
    // adding.
    EXPECT_THAT(events.take(), ElementsAre("inserted : 0-0", "changed", "inserted : 1-1", "changed"));
    EXPECT_EQ(units.getText(ModelIndex(0, 0)), "Pressure");
    EXPECT_EQ(units.getText(ModelIndex(1, 0), ValueRole::SecondText), "boost");
    EXPECT_EQ(units.getText(ModelIndex(0, 0), ValueRole::Name), "");
    EXPECT_EQ(units.indexOfQuantity("boost"), 1);
    // The search goes by id, not by the name shown.
    EXPECT_EQ(units.indexOfQuantity("Pressure"), -1);
}

TEST(UnitsModel, CopiesShareNothing) {
    UnitsModel units;
    units.addQuantity("pressure", "").addUnit(Unit("Pascal", "Pa", 1));
    ModelEvents events(units);
    UnitsModel copy = units;
    // If the copy shared its quantities, this would erase the unit from the original too.
    copy.findQuantity("pressure")->eraseUnit(0);
    copy.addQuantity("speed", "");
    EXPECT_TRUE(units.findUnit({"Pa"}));
    EXPECT_EQ(units.rowCount(), 1);

    const UnitQuantity* const kept = units.findQuantity("pressure");
    const UnitsModel& same = units;
    // This assigns the model to itself. It must keep its quantities, so that pointers such as kept
    // stay valid.
    units = same;
    EXPECT_EQ(units.findQuantity("pressure"), kept);
    units = copy;
    EXPECT_FALSE(units.findUnit({"Pa"}));
    // The assignment replaced the content without an event, and changes to the copy don't reach
    // the original's listeners.
    EXPECT_THAT(events.take(), IsEmpty());
}
