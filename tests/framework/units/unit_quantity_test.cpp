/*
 * Checks how a quantity keeps its units, shows them as model rows, picks its root and converts
 * between them. A scaling tells how many of a unit make one root unit, so kPa has 0.001 beside Pa.
 * Units may instead be given relative to another one; conversion then follows that chain, until
 * resolveRelativeUnits fills in the absolute scaling. The last tests cover unknown factors,
 * circles and missing units.
 */
#include "framework/units/unit_quantity.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/models/model_events.h"
#include "support/thrown_message.h"

using namespace quor;
using namespace quor::units;
using testing::ElementsAre;

namespace {

/// A unit as it is read from a text that gives only its relation to another one.
Unit relativeUnit(const char* id, const char* base, double m) {
    // The factor 0 means that the absolute scaling isn't known yet.
    Unit unit(id, id, 0);
    unit.relativeTo = base;
    unit.relativeScaling = {m, 0};
    unit.fromUserFile = true;
    return unit;
}

UnitQuantity pressure(std::initializer_list<Unit> others = {}) {
    UnitQuantity quantity("pressure", "Pressure");
    quantity.addUnit(Unit("Pascal", "Pa", 1));
    quantity.addUnit(Unit("Kilopascal", "kPa", 0.001));
    for (const Unit& unit : others) quantity.addUnit(unit);
    return quantity;
}

// Both ids must exist in the quantity, since the results of the lookups are dereferenced
// unchecked.
std::optional<UnitScaling> conversion(const UnitQuantity& quantity, const char* from, const char* to) {
    return quantity.conversion(*quantity.findUnitById(from), *quantity.findUnitById(to));
}

} // namespace

TEST(UnitQuantity, OwnsTheUnitsThatItIsGiven) {
    UnitQuantity quantity("pressure", "");
    Unit bar("Bar", "bar", 1e-5);
    // The quantity replaces this foreign name with its own when the unit is added, but leaves the
    // empty id of a unit without one alone.
    bar.id.quantity = "speed";
    ModelEvents events(quantity);
    quantity.addUnit(bar);
    quantity.addUnit(Unit("None", "", 1));
    quantity.addUnit(bar);
    EXPECT_EQ(quantity.units[0].id.toText(), "pressure:bar");
    EXPECT_EQ(quantity.units[1].id, UnitID());
    // Discards the events of adding, so that the next take shows only those of the removal.
    events.take();

    // The unit still names speed as its quantity and is found all the same. Only the first of the
    // two equal units goes, as the lookup at the end shows.
    EXPECT_TRUE(quantity.removeUnit(bar));
    EXPECT_THAT(events.take(), ElementsAre("removed : 0-0", "changed"));
    EXPECT_FALSE(quantity.removeUnit(Unit("Bar", "Bar", 1)));
    // Two rows are left, so 2 is just past the end; like -1 it is ignored.
    quantity.eraseUnit(2);
    quantity.eraseUnit(-1);
    EXPECT_EQ(quantity.rowCount(), 2);
    EXPECT_TRUE(quantity.findUnitById("bar"));
}

TEST(UnitQuantity, ShowsItsUnitsAsRows) {
    const UnitQuantity quantity = pressure({relativeUnit("mine", "kPa", 2)});
    EXPECT_EQ(quantity.getText(ModelIndex(1, 0)), "Kilopascal [kPa]");
    EXPECT_EQ(quantity.getText(ModelIndex(1, 0), ValueRole::SecondText), "pressure:kPa");
    EXPECT_EQ(quantity.getText(ModelIndex(1, 0), ValueRole::Name), "kPa");
    // Rows 0 to 2 exist; an index past them or an invalid one gives an empty text.
    EXPECT_EQ(quantity.getText(ModelIndex(3, 0)), "");
    EXPECT_EQ(quantity.getText(ModelIndex()), "");
    EXPECT_EQ(quantity.getValue(ModelIndex(1, 0), ValueRole::Icon).toString(), "units");
    EXPECT_EQ(quantity.getValue(ModelIndex(2, 0), ValueRole::Icon).toString(), "units-user");
    EXPECT_EQ(quantity.rowCount(ModelIndex(1, 0)), 0);
}

TEST(UnitQuantity, HasAnOwnUnitAsRootBeforeAUsers) {
    UnitQuantity quantity("force", "");
    EXPECT_FALSE(quantity.rootUnit());
    // All three have the factor 1, so only fromUserFile and the order decide: N is the first that
    // isn't a user's.
    for (const char* id : {"mine", "N", "W.s/m"}) quantity.addUnit(Unit(id, id, 1));
    quantity.units[0].fromUserFile = true;
    EXPECT_EQ(quantity.rootUnit()->name, "N");
    // With only the user's unit left, that one becomes the root.
    quantity.units.resize(1);
    EXPECT_EQ(quantity.rootUnit()->name, "mine");
}

TEST(UnitQuantity, ConvertsRelativeUnitsBeforeAndAfterTheyAreResolved) {
    // GPa stands before MPa, to which it is relative.
    UnitQuantity quantity = pressure({relativeUnit("GPa", "MPa", 0.001), relativeUnit("MPa", "kPa", 0.001)});
    // The first pass converts along the chain, the second with the absolute factors, and both must
    // agree.
    for (const bool isResolved : {false, true}) {
        EXPECT_DOUBLE_EQ(conversion(quantity, "MPa", "Pa")->m, 1e6) << isResolved;
        EXPECT_DOUBLE_EQ(conversion(quantity, "MPa", "kPa")->m, 1000) << isResolved;
        EXPECT_DOUBLE_EQ(conversion(quantity, "kPa", "GPa")->m, 1e-6) << isResolved;
        EXPECT_DOUBLE_EQ(conversion(quantity, "GPa", "MPa")->m, 1000) << isResolved;
        EXPECT_TRUE(conversion(quantity, "MPa", "MPa")->isIdentity()) << isResolved;
        // Stands last in the loop because it switches the state for the next pass. It returns
        // whether anything was resolved, so the second call gives false.
        EXPECT_EQ(quantity.resolveRelativeUnits(), !isResolved);
    }
    EXPECT_DOUBLE_EQ(quantity.findUnitById("MPa")->scaling.m, 1e-6);
    // The factors along the chain multiply: 0.001 for kPa, 0.001 for MPa and 0.001 for GPa.
    EXPECT_DOUBLE_EQ(quantity.findUnitById("GPa")->scaling.m, 1e-9);
}

TEST(UnitQuantity, DerivesTheRelationOfAUnitThatWasGivenAbsolutely) {
    UnitQuantity quantity("temperature", "");
    quantity.addUnit(Unit("Celsius", "C", 1));
    quantity.addUnit(Unit("Fahrenheit", "F", 1.8, 32));
    Unit rankine("Rankine", "R", 1.8, 491.67);
    rankine.relativeTo = "F";
    // A zero factor marks the relation as unknown although the absolute scaling is given, so R and
    // F don't convert until it is derived.
    rankine.relativeScaling = {0, 0};
    quantity.addUnit(rankine);
    EXPECT_FALSE(conversion(quantity, "R", "F"));
    EXPECT_TRUE(quantity.resolveRelativeUnits());
    EXPECT_DOUBLE_EQ(quantity.units[2].relativeScaling.m, 1);
    // The difference of the two offsets at the same factor: 491.67 - 32.
    EXPECT_DOUBLE_EQ(quantity.units[2].relativeScaling.c, 459.67);
    EXPECT_NEAR(conversion(quantity, "R", "C")->apply(491.67), 0, 1e-12);
}

TEST(UnitQuantity, DoesNotConvertWithoutAFactor) {
    // One unit lacks its absolute factor, the other its relative one; dividing by either zero on
    // the way back would give infinity.
    const UnitQuantity quantity = pressure({Unit("Unknown", "x", 0), relativeUnit("y", "kPa", 0)});
    for (const char* id : {"x", "y"}) {
        EXPECT_FALSE(conversion(quantity, id, "kPa")) << id;
        EXPECT_FALSE(conversion(quantity, "kPa", id)) << id;
    }
}

TEST(UnitQuantity, SaysWhatIsWrongWithRelativeUnits) {
    UnitQuantity circle = pressure({relativeUnit("a", "b", 2), relativeUnit("b", "a", 0.5)});
    // The chain from a leads to b and back to a, without reaching a unit of known scaling.
    EXPECT_EQ(messageThrownBy([&] { conversion(circle, "a", "kPa"); }),
              "UnitGraph::pathConversion: Infinite loop detected converting pressure:a to pressure:kPa");
    // Between the two, one step is enough, so the circle does no harm: one b is two a.
    EXPECT_EQ(conversion(circle, "a", "b")->m, 0.5);
    // True doesn't mean that all units have a scaling now; a is still unknown.
    EXPECT_TRUE(circle.resolveRelativeUnits());
    EXPECT_FALSE(circle.findUnitById("a")->scaling.isKnown());

    const UnitQuantity orphan = pressure({relativeUnit("a", "b", 2)});
    const std::string notFound =
        "UnitGraph: Relative unit 'pressure:b' not found for quantity 'pressure' (\"Pressure\")";
    EXPECT_EQ(messageThrownBy([&] { orphan.checkRelativeUnits(); }), notFound);
    EXPECT_EQ(messageThrownBy([&] { conversion(orphan, "a", "kPa"); }), notFound);
    // A missing base stops only the units that depend on it.
    EXPECT_EQ(conversion(orphan, "Pa", "kPa")->m, 0.001);

    UnitQuantity rootless("boost", "");
    rootless.addUnit(relativeUnit("a", "b", 2));
    // The unit b is missing here as well, but the missing root is reported first. With an empty
    // name, the id stands in the message instead.
    EXPECT_EQ(messageThrownBy([&] { rootless.checkRelativeUnits(); }),
              "UnitGraph: Root (identity scaled) unit not defined for quantity 'boost' (\"boost\")");
    EXPECT_FALSE(rootless.resolveRelativeUnits());
}
