/*
 * Exercises the conversion between raw and physical numbers, together with the stepping, limits,
 * view ranges, decimals and pin kinds that build on it. Each test adds options to the definition
 * held by its fixture, changes their settings step by step and checks the outcome after each
 * change, so later expectations depend on the state that earlier statements left. User scalars,
 * enumerations and calibration data feed into the same conversions, and several tests check that
 * results follow when one of these changes or disappears.
 */
#include "ecu/model/com_type.h"

#include <gtest/gtest.h>

#include "ecu/model/test_definition.h"

using namespace quorcom;
using enum TaggedNumber::Tag;

namespace {

class ComTypes : public testing::Test, protected TestDefinition {
  protected:
    static double physical(const MetaObject& object, int raw, const ICalibration* calibration = nullptr) {
        return object.toPhysical(raw, {}, calibration).toDouble();
    }
    /// Makes the user scalar multiply by the value of the option.
    static void follow(UserScalar& scalar, const Option& option) {
        scalar.setSettings({.scale = {1, option.index(), 1.0}, .fraction = true});
    }
};

} // namespace

TEST_F(ComTypes, FollowTheirUserScalar) {
    Option& pressure = addOption(UInt8, {.scale = 0.5});
    pressure.units = {"kPa"};
    UserScalar& scalar = addUserScalar("Pressure", 0.25);
    scalar.units = {"mine"};
    // 5 * 0.5 is 2.5, which becomes 3 because the scaling lacks the fraction flag.
    EXPECT_EQ(physical(pressure, 5), 3);
    pressure.setUserScalarIndex(scalar.index());
    // The option's own 2.5 enters the scalar unrounded: 2.5 * 0.25 is 0.625, while rounding to 3
    // first would give 0.75.
    EXPECT_EQ(physical(pressure, 5), 0.625);
    EXPECT_EQ(pressure.displayUnits(nullptr), "mine");
    scalar.setActive(false);
    EXPECT_EQ(physical(pressure, 5), 3);
    EXPECT_EQ(pressure.displayUnits(nullptr), "kPa");
    {
        UserScalar own;
        own.setSettings({.scale = {-3.0}, .fraction = true});
        // A scalar set by pointer has an effect only while it is active; then 2.5 * -3 gives -7.5.
        // The clone does not take the pointer over and still yields 3.
        pressure.setUserScalar(&own);
        EXPECT_EQ(physical(pressure, 5), 3);
        own.setActive(true);
        EXPECT_EQ(physical(pressure, 5), -7.5);
        EXPECT_FALSE(pressure.isIncreasing(nullptr));
        EXPECT_EQ(physical(*pressure.clone(), 5), 3);
    }
    // The scalar has gone out of scope here, so the option must no longer refer to it.
    EXPECT_EQ(physical(pressure, 5), 3);
    scalar.setActive(true);
    qin.deleteItems(ItemKind::UserScalar);
    EXPECT_EQ(physical(pressure, 5), 3);
}

TEST_F(ComTypes, TakeTheNearestNumberThroughAWholeFactor) {
    Option& value = addOption(UInt8);
    UserScalar& scalar = addUserScalar("Whole", 1);
    scalar.setSettings({.scale = {4}, .offset = {10}});
    value.setUserScalarIndex(scalar.index());
    // Raw is (entered - 10) / 4, rounded and then limited to 0..255: 21 gives 2.75 and so 3, and
    // 2000 gives 497.5 and so 255. For 6 the unsigned subtraction must not wrap around; the result
    // is 0.
    for (const auto& [entered, raw] : {std::pair(6U, 0), {21U, 3}, {22U, 3}, {25U, 4}, {2000U, 255}})
        EXPECT_EQ(value.toRaw(entered, {}, nullptr), raw) << entered;
}

TEST_F(ComTypes, TellCalibrationsApartThatShareAnAddressAndACounter) {
    Option &value = addOption(UInt8), &factor = addOption(UInt8);
    UserScalar& scalar = addUserScalar("Factor", 1);
    follow(scalar, factor);
    value.setUserScalarIndex(scalar.index());
    std::optional<MemoryCalibration> other;
    for (const uint8_t times : {2, 3}) {
        // emplace builds the second calibration in the storage of the first. A factor remembered
        // by address alone would give 20 instead of 30 in the second round.
        other.emplace(qin).put(0x1010, {times});
        EXPECT_EQ(physical(value, 10, &*other), 10 * times);
        EXPECT_EQ(value.defaultViewRange(&*other).maximum, 255 * times);
    }
    factor.writeRaw(4, {}, keepState, &*other);
    EXPECT_EQ(value.defaultViewRange(&*other).maximum, 255 * 4);
}

TEST_F(ComTypes, EndWhereUserScalarsLeadInACircle) {
    Option &value = addOption(UInt8), &choice = addOption(UInt8);
    UserScalar &first = addUserScalar("First", 2), &second = addUserScalar("Second", 3);
    first.setReference(second.index());
    EXPECT_THROW(second.setReference(first.index()), RecursiveUserScalarException);
    enumerate(choice, {{"None", 0}, {"first", 1}});
    // Closes the circle by a route that setSettings accepts: the units option reads 1, whose entry
    // "first" names the scalar "First" regardless of case.
    second.setSettings({.scale = {3.0}, .dynamicUnitsOptionIndex = choice.index()});
    calibration.put(0x1010, {1});
    ASSERT_EQ(second.referencedScalar(nullptr), &first);
    value.setUserScalarIndex(first.index());
    // Each scalar counts once before the circle is cut: 1 * 2 * 3 is 6, and 12 converts back to 2.
    EXPECT_EQ(physical(value, 1), 6);
    EXPECT_EQ(value.toRaw(12.0, {}, nullptr), 2);

    follow(first, value);
    calibration.put(0x1000, {1});
    EXPECT_GT(physical(value, 1), 0) << "an option that scales itself";

    // Scalar 2 + link follows the option added in the same round, and that option uses scalar 3 +
    // link, which only the next round creates. The last option points to an index without a
    // scalar.
    for (int link = 0; link < 20000; ++link) {
        Option& option = addOption(UInt8);
        option.setUserScalarIndex(3 + link);
        follow(addUserScalar({}, 1), option);
    }
    EXPECT_EQ(qin.at<UserScalar>(2)->convertForward(1, {}, nullptr), 1) << "a long way without a circle";
}

TEST_F(ComTypes, StepToTheNextValueThatDiffers) {
    // Without the fraction flag, steps count distinct rounded values, and they end at the type's
    // limits: 255 * 0.1 rounds to 26. At 1e-6 the next distinct value is some 500000 raw counts
    // away and the value stays. The reciprocal case passes over raw 0, going from 10 / -1 to 10 /
    // 1.
    const struct {
        TaggedNumber::Tag type;
        Scaling scaling;
        double value;
        int steps;
        double stepped;
    } cases[] = {
        {UInt8, {.scale = 0.1}, 5, 3, 8},
        {UInt8, {.scale = 0.1}, 5, -9, 0},
        {UInt8, {.scale = 0.1}, 25, 9, 26},
        {UInt8, {.scale = 0.1}, 99, 1, 26},
        {UInt8, {.scale = 0.25, .fraction = true}, 5, -3, 4.25},
        {UInt8, {.scale = -2.0}, -4, -9, 0},
        {UInt32, {.scale = 1e-6}, 5, 1, 5},
        {Bool, {}, 0, 1, 1},
        {Int8, {.scale = 10.0, .reciprocal = true}, -10, 1, 10},
    };
    for (const auto& each : cases)
        EXPECT_EQ(addOption(each.type, each.scaling).step(each.value, each.steps, {}, nullptr), each.stepped)
            << &each - cases;

    const Option& period = addOption(UInt8, {.scale = 12.0, .reciprocal = true, .fraction = true});
    // From raw 1 to raw 2 the value falls from 12 / 1 to 12 / 2, hence -6.
    EXPECT_EQ(period.resolution(1, {}, nullptr), -6);
    for (const int raw : {0, 9, 255})
        EXPECT_EQ(addOption(UInt8, {.scale = 0.25, .fraction = true}).resolution(raw, {}, nullptr), 0.25);
}

TEST_F(ComTypes, ConvertAndStepTheValuesOfEnumerations) {
    Option& option = addOption(UInt8, {.scale = 10.0, .offset = -40.0});
    EXPECT_THROW(option.enumerationValueOf(1, nullptr), quor::InternalException);
    // These entries hold physical values, so with raw * 10 - 40 they lie at raw 0, 6 and 104.
    Enumeration& enumeration = enumerate(option, {{"Cold", -40}, {"Warm", 20}, {"Hot", 1000}});
    EXPECT_EQ(option.stepRaw(0, 2, {}, nullptr), 104);
    EXPECT_EQ(option.stepRaw(104, -9, {}, nullptr), 0);
    EXPECT_EQ(option.step(20, 7, {}, nullptr), 1000);

    qin.fromA2l = true;
    // In a definition from A2L the entries hold raw numbers instead: Warm is raw 6, which is still
    // 20 physically.
    enumeration.entries = {{"Cold", 0.0}, {"Warm", 6.0}};
    EXPECT_EQ(option.enumerationValueOf(uint8_t(6), nullptr).tag, Double);
    EXPECT_EQ(option.stepRaw(0, 1, {}, nullptr), 6);
    EXPECT_EQ(option.step(20.0, -1, {}, nullptr), -40);

    qin.fromA2l = false;
    option.setScaling({});
    // The low eight bits are kept, so -1 becomes 255 and is not limited to 0.
    EXPECT_EQ(option.rawOfEnumerationValue(int16_t(-1), nullptr), 255);
}

TEST_F(ComTypes, KeepTheirLimitsWithinWhatTheyCanHold) {
    Option& option = addOption(UInt8, {.offset = -40.0});
    const auto limits = [&] {
        const ValueRange range = option.range({}, true, nullptr);
        return std::pair(range.minimum.toDouble(), range.maximum.toDouble());
    };
    option.setMinimum(-100);
    option.setMaximum(900);
    EXPECT_EQ(limits(), std::pair(-40.0, 215.0));
    option.setMinimum(50);
    // 300 and -41 lie outside -40..215 on the wrong side for their limit, so both calls leave the
    // range as it was.
    option.setMinimum(300);
    option.setMaximum(-41);
    EXPECT_EQ(limits(), std::pair(50.0, 215.0));
    // A maximum below the minimum of 50 pulls the minimum down with it.
    option.setMaximum(10);
    EXPECT_EQ(limits(), std::pair(10.0, 10.0));

    // View ranges are raw numbers: -5 is limited to raw 0, which shows as -40, and 20 shows as
    // -20. An absent end takes the type's full range, not the maximum of 10 set above.
    option.viewRange = {-5, 100};
    EXPECT_EQ(option.defaultViewRange(nullptr).minimum, -40);
    option.viewRange = {20, {}};
    EXPECT_EQ(option.defaultViewRange(nullptr).minimum, -20);
    EXPECT_EQ(option.defaultViewRange(nullptr).maximum, 215);
}

TEST_F(ComTypes, ShowAsManyDecimalsAsTheirStepsNeed) {
    // Scales that three decimals can express exactly get just these digits. For others the span
    // decides: 255 * 0.0001 gets three decimals, 65535 * 0.0001 two, 255 * 0.0625 one and 65535 *
    // 0.39215 none.
    const struct {
        TaggedNumber::Tag type;
        double scale;
        int decimals;
    } cases[] = {{UInt8, 0.25, 2}, {UInt16, 0.125, 3},  {UInt8, 0.0001, 3},   {UInt16, 0.0001, 2},
                 {UInt8, 1, 0},    {UInt8, 0.39215, 1}, {UInt16, 0.39215, 0}, {UInt8, 0.0625, 1},
                 {Float, 1, 2},    {UInt8, 0, 3}};
    Option& option = addOption(UInt8);
    for (const auto& each : cases) {
        option.setStorage(addOption(each.type).storage());
        option.setScaling({.scale = each.scale, .fraction = true});
        EXPECT_EQ(option.decimals(nullptr), each.decimals) << each.scale;
    }
    option.setScaling({.scale = 0.25});
    EXPECT_EQ(option.decimals(nullptr), 0);
}

TEST_F(ComTypes, AskTheirAttributesForPinsBeforeTheExtension) {
    struct Extended : MemoryCalibration {
        using MemoryCalibration::MemoryCalibration;
        bool extensionNamesPin(PinKind, const ComType&) const override { return true; }
    } extended(qin);
    Option& option = addOption(UInt8);
    option.setAttribute("swt_in", "");
    option.setAttribute("a2d_in", "yes");
    EXPECT_TRUE(option.isPinKind(PinKind::A2dInput));
    EXPECT_FALSE(option.isPinKind(PinKind::OutputPin));
    qin.setCalibration(&extended);
    // Drops the answers found so far, so that the new calibration is asked about OutputPin. The
    // swt_in attribute still decides for SwitchInput, although the extension would say yes.
    option.resetPinKinds();
    EXPECT_TRUE(option.isPinKind(PinKind::OutputPin));
    EXPECT_FALSE(option.isPinKind(PinKind::SwitchInput));
}
