/*
 * Checks the conversion between raw and physical numbers, and the ranges that follow from it. Most
 * tests add options or arrays with a given scaling and compare the results with numbers worked out
 * by hand; the first one instead sends every raw number of 16 bits there and back. The fixture
 * gives each test a fresh definition and calibration, so options and written bytes don't carry
 * over. User scalars, source tables, enumerations and adjustments are then put on top of the plain
 * scaling.
 */
#include "ecu/model/value_conversion.h"

#include <gtest/gtest.h>

#include "ecu/model/array_object.h"
#include "ecu/model/test_definition.h"
#include "setup/sensors/function_table.h"

using namespace quorcom;
using enum TaggedNumber::Tag;

namespace {

class ValueConversions : public testing::Test, protected TestDefinition {};

std::shared_ptr<FunctionTable> tableOf(std::vector<FunctionTable::Point> points) {
    auto table = std::make_shared<FunctionTable>();
    table->points = std::move(points);
    // The ranges have to be updated once the points are in place, as they were assigned directly.
    table->updateRanges();
    return table;
}

std::pair<double, double> endsOf(const ValueRange& range) {
    return {range.minimum.toDouble(), range.maximum.toDouble()};
}

/// A user scalar that converts each cell differently: it multiplies by the cell's first index plus 1, and
/// subtracts the second one.
class ScalarOfCells : public UserScalar {
  public:
    explicit ScalarOfCells(Qin& qin) : UserScalar(&qin) {
        setSettings({.fraction = true, .rangeFromType = false});
        setActive(true);
    }
    TaggedNumber convertForward(const TaggedNumber& value, const Dimensions& cell,
                                const ICalibration*) const override {
        // Needs a cell with two indexes. For cell {1, 1}, the value -255 becomes -255 * 2 - 1 =
        // -511.
        return value.toDouble() * (cell[0] + 1) - cell[1];
    }
};

} // namespace

TEST_F(ValueConversions, BringEveryRawValueOf16BitsBack) {
    using enum ConversionKind;
    // The types of the constants matter as much as their values: a scale and offset that are both
    // doubles give `LinearDouble`, while a float or an integer among them gives `LinearTagged`.
    // The same goes for reciprocals, where 6e7 and 60000000 lead to different kinds.
    const std::pair<ConversionKind, Scaling> kinds[] = {
        {Identity, {}},
        {IdentityDenominator, {.denominator = 3.0}},
        {LinearDouble, {.scale = -0.1, .offset = 40.0}},
        {LinearTagged, {.scale = 0.3f, .offset = -7}},
        {LinearTagged, {.scale = -3, .offset = -7}},
        {LinearDenominator, {.scale = 5.0, .offset = 1, .denominator = 9}},
        {ReciprocalDouble, {.scale = 6e7, .offset = 0.5, .reciprocal = true}},
        {ReciprocalTagged, {.scale = 60000000, .offset = 0.5, .reciprocal = true}},
        {ThroughFunctionTable, {.functionTable = tableOf({{-32768, 9.0}, {100, 1.5}, {65535, -70.0}})}},
        {ThroughDependency, {}},
    };
    const UserScalar& scalar = addUserScalar("psi", 0.145, 3);
    for (auto [kind, scaling] : kinds)
        for (const bool isSigned : {false, true}) {
            ArrayObject object(qin, {0, 2}, {1});
            // Without fractions, many raw numbers would share one rounded physical number and
            // couldn't be told apart on the way back.
            scaling.fraction = true;
            object.setScaling(scaling);
            object.setSigned(isSigned);
            object.isConvertedByInput = kind == ThroughDependency;
            // Every object gets an input, but only the flag above makes it count; the check of the
            // kind proves that the others ignore it.
            object.axes[0].input = &addOption(isSigned ? Int32 : UInt32, {.scale = 0.01, .fraction = true});
            EXPECT_EQ(ValueConversion::kindOf(object, nullptr), kind);
            // Index -1 stands for no user scalar, so each kind is tried alone and then with psi on
            // top.
            for (const int index : {-1, scalar.index()}) {
                object.setUserScalarIndex(index);
                for (int raw = isSigned ? -32768 : 0, end = raw + 65536; raw < end; ++raw)
                    if (object.toRaw(object.toPhysical(raw, {}, nullptr), {}, nullptr) != raw)
                        FAIL() << "kind " << int(kind) << ", scalar " << index << ", raw " << raw;
            }
        }
}

TEST_F(ValueConversions, ComputeInTheTypesOfTheirNumbers) {
    // An untouched or integer scaling keeps the integer type, so 7 / 2 gives 3, while an offset of
    // -0.0 is enough to make 7 a double. Without fractions, halves round away from zero: -25 * 0.5
    // = -12.5 becomes -13. The number just below 0.5 must give 0, which adding 0.5 and cutting off
    // would miss. A reciprocal adds its offset to the raw number, so 8 - 8 = 0 leaves no result.
    const struct {
        TaggedNumber::Tag type;
        Scaling scaling;
        TaggedNumber raw, physical;
    } cases[] = {
        {UInt8, {}, 7, uint8_t(7)},
        {UInt8, {.scale = 1, .denominator = 0}, 7, uint8_t(7)},
        {UInt8, {.offset = -0.0}, 7, 7.0},
        {UInt8, {.denominator = 2}, 7, uint8_t(3)},
        {UInt8, {.denominator = 2.0, .fraction = true}, 7, 3.5},
        {UInt8, {.scale = 0.5f, .offset = 1.0f, .fraction = true}, 3, 2.5},
        {Int8, {.scale = 0.5}, -25, -13.0},
        {Int8, {.scale = 0.1}, -4, 0.0},
        {Double, {}, 0.49999999999999994, 0.0},
        {Float, {}, 1.5, 2.0f},
        {UInt8, {.scale = 1000.0, .reciprocal = true}, 0, {}},
        {UInt8, {.scale = 1000, .offset = -8, .reciprocal = true}, 8, {}},
    };
    for (const auto& each : cases) {
        const TaggedNumber physical = addOption(each.type, each.scaling).toPhysical(each.raw, {}, nullptr);
        // Tag and payload are compared apart, because `==` also holds between numbers of different
        // types.
        EXPECT_EQ(physical.tag, each.physical.tag) << &each - cases;
        EXPECT_EQ(physical.payload, each.physical.payload) << &each - cases;
    }
    // The field has 12 bits, the highest being the sign: 3000 - 4096 = -1096. A whole number such
    // as the Float below is held at its limit instead.
    EXPECT_EQ(addOption(Int16, {}, 0x0FFF).toRaw(3000, {}, nullptr), -1096) << "a bit field wraps";
    EXPECT_EQ(addOption(Float).toRaw(1e40, {}, nullptr), TaggedNumber::highest(Float));
}

TEST_F(ValueConversions, RefuseWhatHasNoRawNumber) {
    Option& reciprocal = addOption(UInt8, {.scale = 1000.0, .reciprocal = true});
    // No raw number makes 1000 / raw zero. The next two lack a number to write and a scale to
    // divide by.
    EXPECT_FALSE(reciprocal.writePhysical(0, {}, keepState, nullptr));
    EXPECT_FALSE(addOption(UInt8, {.scale = 2.0}).writePhysical({}, {}, keepState, nullptr));
    EXPECT_FALSE(addOption(Int8, {.scale = 0, .offset = 1}).writePhysical(5, {}, keepState, nullptr));
    // Must follow the refusals directly: it proves that none of them stored a byte.
    EXPECT_TRUE(calibration.memory.empty());
    reciprocal.setUserScalarIndex(addUserScalar("shifted", 1, 32).index());
    // The scalar alone would turn 0 into 32, but it must not make a number out of a missing one.
    EXPECT_EQ(reciprocal.toPhysical(0, {}, nullptr).tag, None);
    // The quotient 2^63 doesn't fit into Int64, and some processors trap on this division. Only
    // the type of the result is checked.
    EXPECT_EQ(addOption(Int64, {.scale = -1, .offset = 0}).toRaw(INT64_MIN, {}, nullptr).tag, Int64)
        << "the division doesn't trap";
}

TEST_F(ValueConversions, AlignRawNumbersWithThoseOfTheirSource) {
    ArrayObject table(qin, {0, 1}, {8});
    table.isConvertedByInput = true;
    // As long as the axis has no input, there is nothing to convert by, in either direction.
    EXPECT_EQ(table.toPhysical(1, {}, nullptr).tag, None);
    EXPECT_EQ(table.toRaw(1, {}, nullptr).tag, None);
    table.axes[0].input = &addOption(UInt16);
    // The table has one byte and its source two, so raw numbers move by 8 bits: 0x12 becomes
    // 0x1200, and 0x1234 comes back as 0x12.
    EXPECT_EQ(table.toPhysical(0x12, {}, nullptr), 0x1200);
    EXPECT_EQ(table.toRaw(0x1234, {}, nullptr), 0x12);
    table.setStorage({.dataRef = {0, 2}, .isSigned = true});
    table.axes[0].input = &addOption(Int8);
    // Now the source is the narrower one. The shift rounds down, so -128 gives -1, where a
    // division by 256 would give 0.
    EXPECT_EQ(table.toPhysical(-128, {}, nullptr), -1);
    EXPECT_EQ(table.toRaw(-1, {}, nullptr), -256);
}

TEST_F(ValueConversions, TakeAnAdjustmentIntoAccount) {
    ArrayObject table(qin, {0, 1}, {8});
    // The adjustment is added to the raw number before it is converted, and the sum may leave the
    // byte: 200 + 300 = 500.
    EXPECT_EQ(table.conversionFor(nullptr).toPhysical(table, 200, 300, {}, nullptr), 500);
    EXPECT_EQ(table.conversionFor(nullptr).toRaw(table, 500.0, 300, {}, nullptr), 200);
    // 100 - 300 is held at 0, the lowest number of the byte, even though the operand is unsigned.
    EXPECT_EQ(table.conversionFor(nullptr).toRaw(table, 100U, 300, {}, nullptr), 0);
    enumerate(table, {});
    // With an enumeration, even an empty one, the sum wraps within its byte to 244.
    EXPECT_EQ(table.conversionFor(nullptr).toPhysical(table, 200, 300, {}, nullptr), 500 - 256);
}

TEST_F(ValueConversions, KnowAllThatAnObjectCanHold) {
    // A negative scale swaps the ends: -128 * -2 = 256. A mask counts in place, so 0x70 reaches
    // 112, and one wider than the storage changes nothing. A function table may have its extreme
    // at an inner point, here -3. Reciprocals leave out the raw number that would divide by zero
    // and look at its neighbours: with offset -2.5, raw 2 and 3 give 100 / -0.5 = -200 and 100 /
    // 0.5 = 200. Under the mask 0xF0 the smallest divisor is 16, so 480 / 16 = 30.
    const struct {
        TaggedNumber::Tag type;
        Scaling scaling;
        uint64_t mask;
        double minimum, maximum;
    } cases[] = {
        {UInt8, {.scale = 0.5, .offset = -40.0, .fraction = true}, 0, -40, 87.5},
        {Int8, {.scale = -2.0}, 0, -254, 256},
        {Int16, {}, 0x0FFF, -2048, 2047},
        {Int16, {}, 0xFFFFFFFF, -32768, 32767},
        {UInt8, {.scale = -1.0}, 0x70, -112, 0},
        {Float, {.scale = 3.0}, 0, -1e10, 1e10},
        {UInt8, {.functionTable = tableOf({{0, 5.0}, {9, -3.0}, {20, 1.0}})}, 0, -3, 5},
        {UInt8, {.scale = 510.0, .reciprocal = true}, 0, 2, 510},
        {UInt8, {.scale = -510.0, .reciprocal = true}, 0, -510, -2},
        {Int8, {.scale = 100.0, .reciprocal = true}, 0, -100, 100},
        {UInt8, {.scale = 100.0, .offset = -2.5, .reciprocal = true}, 0, -200, 200},
        {UInt8, {.scale = 520.0, .offset = 5.0, .reciprocal = true}, 0, 2, 104},
        {UInt8, {.scale = 480.0, .reciprocal = true}, 0xF0, 2, 30},
    };
    for (const auto& each : cases)
        EXPECT_EQ(endsOf(addOption(each.type, each.scaling, each.mask).range({}, false, nullptr)),
                  std::pair(each.minimum, each.maximum))
            << &each - cases;

    Option& listed = addOption(UInt8);
    // The entries are neither sorted nor within the byte: the lowest is 3, and the end of High is
    // cut from 256 to 255.
    enumerate(listed, {{"B", 7}, {"A", 3}, {"High", 200, 256}});
    for (const bool holdsRawValues : {false, true}) {
        qin.fromA2l = holdsRawValues;
        EXPECT_EQ(endsOf(listed.range({}, false, nullptr)), std::pair(3.0, 255.0));
    }
}

TEST_F(ValueConversions, JoinTheRangesOfCellsThatDiffer) {
    ArrayObject map(qin, {0, 1}, {3, 4});
    map.setScaling({.scale = -1.0});
    const ScalarOfCells scalar(qin);
    map.setUserScalar(&scalar);
    // Raw 255 gives -255 * 2 - 1 = -511, and raw 0 gives -1.
    EXPECT_EQ(endsOf(map.range({1, 1}, false, nullptr)), std::pair(-511.0, -1.0));
    // The ends come from different cells: -255 * 3 - 3 = -768 from the last one, 0 from the first.
    EXPECT_EQ(endsOf(map.range({}, false, nullptr)), std::pair(-768.0, 0.0));
    // The view range is in raw numbers: 20 gives -20 * 3 - 3 = -63 in the last cell, and 10 gives
    // -10 in the first.
    map.viewRange = {10, 20};
    EXPECT_EQ(endsOf(map.defaultViewRange(nullptr)), std::pair(-63.0, -10.0));
    // An axis with no used points still counts as one column, so the second index stays 0: -255 *
    // 3 = -765.
    map.axes[1].used = 0;
    EXPECT_EQ(map.physicalMinimum(nullptr), -765);
}
