/*
 * Creates sensor items in an empty session and checks their names and first values, the helpers
 * that judge a sensor or its mask, and how logic conditions are chained. The last test needs no
 * store: it converts operator and modifier values to text and back. GoogleTest makes a new fixture
 * for each SensorItems test, so names given in one test can't collide with those of another.
 */
#include "setup/sensors/sensor_items.h"

#include <gtest/gtest.h>

#include "setup/sensors/sensor_lists.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/session.h"

namespace {

class SensorItems : public testing::Test {
  protected:
    // The session must be declared before setupItem, whose initialiser takes its root.
    Velmora5::Session session;
    SetupItemAdaptor setupItem = session.root();
};

} // namespace

TEST_F(SensorItems, HaveNamesOfTheirOwnAndFirstValues) {
    createSensor(setupItem, "Speed", TID_SCALAR);
    createSensor(setupItem, "Speed", TID_SCALAR);
    const SetupItemAdaptor third = createSensor(setupItem, "Speed", TID_SCALAR);
    // The third sensor gets "Speed1", so the suffix isn't the count of sensors with that name.
    EXPECT_EQ(third.getString(VID_NAME), "Speed1");
    EXPECT_EQ(third.getValueTP<uint8_t>(VID_AUTO), 1);
    EXPECT_EQ(third.getValueTP<double>(VID_MULTIPLIER), 1);
    const SetupItemAdaptor maths = createSensor(setupItem, "Speed", TID_MATHS);
    // The scalars named "Speed" don't matter here: a name has to be unique only among sensors of
    // the same type.
    EXPECT_EQ(maths.getString(VID_NAME), "Speed");
    EXPECT_FALSE(maths.hasValue(VID_AUTO));
    EXPECT_EQ(ensureIdentityScalar(setupItem), ensureIdentityScalar(setupItem));
    EXPECT_TRUE(isIdentityScalar(ensureIdentityScalar(setupItem)));
}

TEST_F(SensorItems, AreTransparentWhenTheyChangeNoValue) {
    SetupItemAdaptor scalar = createSensor(setupItem, "a", TID_SCALAR);
    EXPECT_TRUE(isUnitsTransparentSensor(scalar));
    scalar.insertValueT<uint8_t>(VID_GAIN, 11);
    EXPECT_FALSE(isUnitsTransparentSensor(scalar));
    // A stored 0 counts like a missing value; the item needn't lose its VID_GAIN to be transparent
    // again.
    scalar.insertValueT<uint8_t>(VID_GAIN, 0);
    EXPECT_TRUE(isUnitsTransparentSensor(scalar));
    scalar.insertValueT<uint8_t>(VID_RECIPROCAL, 1);
    EXPECT_FALSE(isUnitsTransparentSensor(scalar));

    SetupItemAdaptor table = createSensor(setupItem, "a", TID_FUNCTION);
    EXPECT_TRUE(isUnitsTransparentSensor(table));
    table.insertValueT<uint8_t>(VID_INTERPOLATE, 0);
    EXPECT_FALSE(isUnitsTransparentSensor(table));
    // Brings back the transparent state, so that the pair added next is the sole reason for the
    // second refusal.
    table.deleteValue(VID_INTERPOLATE);
    table.appendItem(TID_FT_IOPAIR).insertValueT<double>(VID_FTI_DOUBLE, 0);
    EXPECT_FALSE(isUnitsTransparentSensor(table));

    EXPECT_TRUE(isUnitsTransparentSensor(createSensor(setupItem, "a", TID_AVERAGE)));
    EXPECT_FALSE(isUnitsTransparentSensor({}));
}

TEST_F(SensorItems, TakeTheWidestMaskThatIsSet) {
    SetupItemAdaptor mask = createSensor(setupItem, "a", TID_BITMASK);
    mask.insertValueT<uint16_t>(VID_BITMASK, 1);
    mask.insertValueT<uint32_t>(VID_LONG_BITMASK, 2);
    // The 64-bit mask is present but 0, which counts as not set. The 32-bit mask 2 is then taken
    // before the 16-bit mask 1.
    mask.insertValueT<uint64_t>(VID_BITMASK_64, 0);
    EXPECT_EQ(getSensorBitmask(mask), 2u);
}

TEST_F(SensorItems, JoinNewConditionsByAnd) {
    SetupItemAdaptor logic = createSensor(setupItem, "a", TID_ALARM);
    appendLogicCondition(logic);
    EXPECT_EQ(logic.getGroupItem(0).getValueTP<LogicOperator>(VID_LOGIC), LogicOperator::None);
    // The last condition has nothing to be joined to and holds None. Appending another turns the
    // None of its predecessor into And.
    appendLogicCondition(logic);
    EXPECT_EQ(logic.getGroupItem(0).getValueTP<LogicOperator>(VID_LOGIC), LogicOperator::And);
    EXPECT_EQ(logic.getGroupItem(1).getValueTP<LogicOperator>(VID_LOGIC), LogicOperator::None);
}

TEST(SensorValueNames, AreReadWhateverTheirCase) {
    EXPECT_EQ(comparatorFromText(" lessEQUAL\n"), Comparator::LessEqual);
    EXPECT_EQ(comparatorFromText(" >= "), Comparator::GreaterEqual);
    EXPECT_EQ(comparatorFromText("bigger"), std::nullopt);
    EXPECT_EQ(comparatorToText(Comparator(9)), "unknown");
    EXPECT_EQ(rollingModifierFromText(" AVG "), RollingModifier::Average);
    EXPECT_EQ(rollingModifierFromText("mean"), std::nullopt);
    EXPECT_EQ(resetTriggerToText(FilterResetTrigger(9)), "");
    EXPECT_EQ(comparisonOperatorSymbol(Comparator::NotEqual), "<>");
    EXPECT_EQ(comparisonOperatorName(Comparator(0)), "");
    // 261 & 0xFF is 5, the value of NOT. The next value, 6, has no description and gives an empty
    // text.
    EXPECT_EQ(logicOperatorName(LogicOperator(261 & 0xFF)), "NOT");
    EXPECT_EQ(logicOperatorDescription(LogicOperator(6)), "");
}
