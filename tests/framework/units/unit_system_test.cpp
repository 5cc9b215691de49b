/*
 * Checks how a UnitSystem merges the user's units into the program's own. Tests pass a small
 * UnitsModel to setUserUnits, then compare effective(), the merged result, with user(), the user's
 * part. The changed signal counts updates, so a listener has to be connected before the call it is
 * to count.
 */
#include "framework/units/unit_system.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/units/built_in_units.h"

using namespace quor;
using namespace quor::units;

namespace {

/// A unit as it is read if only its relation to kPa is given.
Unit megapascal() {
    // A scaling of 0 stands for a factor not known yet. setUserUnits derives it from the relation:
    // 0.001 to kPa times 0.001 from Pa to kPa gives 1e-6.
    Unit unit("Megapascal", "MPa(mine)", 0);
    unit.relativeTo = "kPa";
    unit.relativeScaling = {0.001, 0};
    return unit;
}

UnitsModel userUnits(const char* quantity, const Unit& unit, bool override = false) {
    UnitsModel units;
    units.addQuantity(quantity, "").addUnit(unit);
    // With override set, the quantity replaces the program's quantity of that id; otherwise its
    // units join that quantity.
    units.rows()[0]->override = override;
    return units;
}

} // namespace

TEST(UnitSystem, AddsUserUnitsBehindTheProgramsOwn) {
    UnitSystem system;
    int changes = 0;
    system.changed.connect([&] { ++changes; });
    system.setUserUnits(userUnits("pressure", megapascal()));
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(system.findQuantity("pressure")->units.back().id.toText(), "pressure:MPa(mine)");
    EXPECT_EQ(system.findQuantity("pressure")->rowCount(), 18);
    // Converting back divides by the factor: 1 / 1e-6 = 1,000,000 Pa.
    EXPECT_DOUBLE_EQ(system.convert({"MPa(mine)", "pressure"}, {"Pa", "pressure"})->apply(1), 1'000'000);
    for (const UnitsModel* units : {&system.effective(), &system.user()})
        EXPECT_DOUBLE_EQ(units->findUnit({"MPa(mine)"})->scaling.m, 1e-6);

    // Each call starts from the defaults again, so an empty model removes the user's units.
    system.setUserUnits({});
    EXPECT_FALSE(system.findUnit({"MPa(mine)"}));
    EXPECT_EQ(system.effective().rowCount(), builtInUnits().rowCount());
}

TEST(UnitSystem, ReplacesAQuantityThatOverrides) {
    UnitSystem system;
    system.setUserUnits(userUnits("pressure", Unit("Bar", "bar", 1), true));
    EXPECT_EQ(system.effective().rows().back()->id, "pressure");
    EXPECT_EQ(system.findQuantity("pressure")->rowCount(), 1);

    // If a quantity has no root unit, nothing can be converted.
    system.setUserUnits(userUnits("pressure", Unit("Bar", "bar", 2), true));
    // With a factor of 2, no unit has factor 1. The quantity drops out of the effective units, but
    // user() keeps it.
    EXPECT_FALSE(system.findQuantity("pressure"));
    EXPECT_TRUE(system.user().findQuantity("pressure"));
}

TEST(UnitSystem, KeepsTheFactorOfAUserUnitWhoseIdIsTaken) {
    Unit unit = megapascal();
    unit.id.unit = "MPa";
    // The same number as in the program's megapascal, but relative to another unit.
    unit.relativeScaling.m = 1e-6;
    UnitSystem system;
    system.setUserUnits(userUnits("pressure", unit));
    EXPECT_EQ(system.user().findUnit({"MPa"})->relativeScaling.m, 1e-6);
    // 1e-6 relative to kPa is 1e-6 * 1e-3 = 1e-9 relative to Pa.
    EXPECT_DOUBLE_EQ(system.user().findUnit({"MPa"})->scaling.m, 1e-9);
}

TEST(UnitSystem, StaysAsItWasWhenUserUnitsAreWrong) {
    UnitSystem system;
    system.setUserUnits(userUnits("pressure", megapascal()));
    int changes = 0;
    system.changed.connect([&] { ++changes; });
    Unit orphan = megapascal();
    orphan.relativeTo = "nothing";
    // The failed call must leave both models as they were and send no signal.
    EXPECT_THROW(system.setUserUnits(userUnits("pressure", orphan)), Exception);
    EXPECT_EQ(changes, 0);
    EXPECT_EQ(system.findUnit({"MPa(mine)"})->relativeTo, "kPa");
    EXPECT_EQ(system.user().findUnit({"MPa(mine)"})->relativeTo, "kPa");
}

TEST(UnitSystem, ShowsAPredefinedQuantityWithTheNextUserUnits) {
    UnitSystem system;
    UnitQuantity torqueRate("torque_rate", "Torque Rate");
    torqueRate.addUnit(Unit("Newton Metres / Second", "N.m/s", 1));
    system.addPredefinedQuantity(torqueRate);
    EXPECT_TRUE(system.findDefaultQuantity("torque_rate"));
    EXPECT_FALSE(system.findQuantity("torque_rate"));
    // A predefined quantity joins the defaults at once, but the effective units only when they are
    // next built.
    system.setUserUnits({});
    EXPECT_TRUE(system.findUnit({"N.m/s"}));
    EXPECT_FALSE(UnitSystem().findDefaultQuantity("torque_rate"));
    try {
        system.addPredefinedQuantity(torqueRate);
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.message(),
                  "Can't add predefined quantity (torque_rate) - a default quantity of that "
                  "type already exists.");
    }
}

TEST(UnitSystem, TellsTheSameListenersWhenItIsCopied) {
    UnitSystem system;
    int changes = 0;
    system.changed.connect([&] { ++changes; });
    UnitSystem copy = system;
    // The copy shares the listeners but not the units.
    copy.setUserUnits(userUnits("pressure", megapascal()));
    EXPECT_EQ(changes, 1);
    EXPECT_FALSE(system.findUnit({"MPa(mine)"}));
}

TEST(UnitSystem, DerivesScalingsInAQuantityOfTheUsersOwn) {
    Unit lap("Lap", "lap", 1), stint("Stint", "stint", 0);
    lap.relativeScaling = {0, 0}; // as it is read
    stint.relativeTo = "lap";
    stint.relativeScaling = {0.05, 0};
    // stint comes before the unit it depends on, so the result must not rest on list order. The
    // zero relative scaling of lap must not replace its factor 1.
    UnitsModel user = userUnits("distance_raced", stint);
    user.rows()[0]->addUnit(lap);
    UnitSystem system;
    system.setUserUnits(user);
    EXPECT_DOUBLE_EQ(system.findUnit({"stint"})->scaling.m, 0.05);
}
