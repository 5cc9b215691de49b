/*
 * Checks how a ChannelScaling turns raw numbers into channel values and back, by bit selection, by
 * multiplier and offset, or by a function table. The helpers build scalings that differ from the
 * default in one respect, so a failure points at one kind of conversion. The table test needs a
 * session with a real sensor item, because that scaling is built from the item.
 */
#include "setup/channels/channel_scaling.h"

#include <cmath>

#include <gtest/gtest.h>

#include "setup/sensors/sensor_items.h"
#include "setup/store/session.h"

namespace {

ChannelScaling bits(uint8_t gainCode, bool isSigned) {
    ChannelScaling scaling;
    scaling.gainCode = gainCode;
    scaling.isSigned = isSigned;
    return scaling;
}

ChannelScaling linear(double multiplier, double offset, bool isReciprocal = false) {
    ChannelScaling scaling;
    scaling.multiplier = multiplier;
    scaling.offset = offset;
    scaling.isReciprocal = isReciprocal;
    return scaling;
}

} // namespace

// A default scaling changes nothing. Gain code 3 takes eight bits from bit 2 up, so 0x3FC gives
// 255, or -1 if signed. A reciprocal divides the multiplier by the raw number before it adds the
// offset: 2 / 4 + 1 = 1.5.
TEST(ChannelScaling, ConvertsThereAndBack) {
    const struct {
        ChannelScaling scaling;
        double raw;
        double value;
    } cases[] = {
        {{}, 12.5, 12.5},
        {bits(0, true), 65535, -1},
        {bits(0, false), 65535, 65535},
        {bits(3, false), 0x3FC, 255},
        {bits(3, true), 0x3FC, -1},
        {bits(9, false), 0xFF00, 255},
        {linear(2, 10), 10, 30},
        {linear(0.1, 0), 300, 30},
        {linear(2, 1, true), 4, 1.5},
    };
    for (const auto& each : cases) {
        EXPECT_DOUBLE_EQ(each.scaling.rawToValue(each.raw), each.value) << each.raw;
        EXPECT_NEAR(each.scaling.valueToRaw(each.value), each.raw, 1e-9) << each.value;
    }
}

TEST(ChannelScaling, NumbersBeyondTheBitsBecomeTheNearest) {
    const struct {
        ChannelScaling scaling;
        double value, nearest;
    } cases[] = {
        {bits(0, true), 40000, 32767},  {bits(0, true), -40000, -32768}, {bits(0, false), -1, 0},
        {bits(0, false), 70000, 65535}, {bits(3, true), 200, 127},       {bits(3, false), 300, 255},
    };
    for (const auto& [scaling, value, nearest] : cases)
        EXPECT_EQ(scaling.rawToValue(scaling.valueToRaw(value)), nearest) << value;
}

// A reciprocal of zero gives 0, without the offset. Backwards, a multiplier of zero leaves just
// the offset to subtract: 5 - 1 = 4.
TEST(ChannelScaling, NothingIsDividedByZero) {
    EXPECT_EQ(linear(2, 1, true).rawToValue(0), 0);
    EXPECT_EQ(linear(2, 1, true).valueToRaw(1), 0);
    EXPECT_EQ(linear(0, 1).valueToRaw(5), 4);
}

TEST(ChannelScaling, AFunctionTableTakesTheMultipliersPlace) {
    Velmora5::Session session;
    SetupItemAdaptor table = createSensor(session.root(), "Table", TID_FUNCTION);
    table.getItem(TID_FT_IOPAIR, 1).insertValueT<double>(VID_FTO_DOUBLE, 50);
    // The multiplier of 3 must have no effect: the table halves its input, so 40 gives 20 and not
    // 120.
    table.insertValueT<double>(VID_MULTIPLIER, 3);
    ChannelScaling scaling(table);
    EXPECT_EQ(scaling.rawToValue(40), 20);
    EXPECT_EQ(scaling.valueToRaw(20), 40);
    scaling.functionTable->errorText = "Broken";
    EXPECT_TRUE(std::isnan(scaling.rawToValue(101)));
}
