/*
 * Checks how values, ranges and texts of channels are computed from simulated inputs. Setting a
 * value walks from the channel back through its conversions to the input item and stores a raw
 * number there. Reading walks forward from that number, so other channels on the same input see
 * the change too. The tests connect items, simulate a value at one end and compare the raw input
 * or the value at the other end. They also cover what can't be simulated: loops, formulas and some
 * inputs, which yield empty values or refuse the new one.
 */
#include "setup/channels/channel_values.h"

#include <limits>

#include <gtest/gtest.h>

#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_setup.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/maths_channel.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_lists.h"
#include "setup/sensors/sensor_value_names.h"
#include "support/new_setup.h"

using quor::RCPtr;
using quor::Variant;

namespace {

class ChannelValuesTest : public testing::Test, protected ChannelSetup {
  protected:
    // Writes the reference directly instead of using setSource of the channel. The number selects
    // the input, as logic channels have more than one.
    void connect(Channel& channel, const RCPtr<SetupItem>& source, uint16_t number = RID_INPUT) {
        const SetupUndoScope scope(*setup, "Connect");
        channel.item()->setReference(number, source);
    }
    template <typename Number>
    void set(const RCPtr<SetupItem>& item, uint16_t vid, Number value) {
        const SetupUndoScope scope(*setup, "Change");
        item->insertValueT<Number>(vid, value);
    }
    // Reads and writes go through the display channel, so they include the conversion to display
    // units if there is one.
    static Variant valueOf(Channel& channel) { return getCurrentValue(*channel.displayChannel()); }
    static void simulate(Channel& channel, const Variant& value) {
        setCurrentValue(*channel.displayChannel(), value);
    }
    static void expectRange(const ValueRange& range, double low, double high) {
        EXPECT_EQ(range.low.toDouble(), low);
        EXPECT_EQ(range.high.toDouble(), high);
    }

    const RCPtr<SetupItem> input = addItem(TID_A2D, "Input");
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    // The scalar that Oil starts with. It has to be declared after oil, and it doesn't follow a
    // later change of the sensor type; use oil.sensorItem() then.
    const RCPtr<SetupItem> sensor = oil.sensorItem();
};

} // namespace

// Before anything is simulated the value is empty, not zero. Then 40 is traced back to the input
// as (40 - 10) / 0.1 = 300.
TEST_F(ChannelValuesTest, ValuesReadBackThroughAllConversions) {
    connect(oil, input);
    EXPECT_TRUE(valueOf(oil).isEmpty());
    set<double>(sensor, VID_MULTIPLIER, 0.1);
    set<double>(sensor, VID_OFFSET, 10);
    simulate(oil, 40);
    EXPECT_EQ(input->getChannel()->simulatedInput(), Variant(int64_t{300}));
    EXPECT_DOUBLE_EQ(valueOf(oil).toDouble(), 40);

    // The value is converted to other units and back, and by a table.
    oil.setSensorUnits({"bar", "pressure"});
    oil.overrideDisplayUnits({"kPa", "pressure"});
    UnifiedChannel& limit = add(ChannelKind::FunctionTable, "Limit");
    limit.setInputUnits({"bar", "pressure"});
    limit.setUnitsMode(ChannelUnitsMode::PassThrough);
    // The table reads Oil as displayed, in kPa, but takes bar, so a conversion stage has to stand
    // between them.
    connect(limit, oil.displayChannel()->item());
    ASSERT_TRUE(InputModifierChain(limit.item(), RID_INPUT).conversionStage());
    // The new table hands 30 on unchanged. That is 30 bar or 3000 kPa at Oil, and (30 - 10) / 0.1
    // = 200 at the input.
    simulate(limit, 30);
    EXPECT_EQ(input->getChannel()->simulatedInput(), Variant(int64_t{200}));
    EXPECT_NEAR(valueOf(limit).toDouble(), 30, 1e-9);
    EXPECT_NEAR(valueOf(oil).toDouble(), 3000, 1e-9);
}

// The last argument of setCurrentValue limits the write to some bits, in addition to the mask of
// the sensor. 0x3C and 0x0F have 0x0C in common, so 0xF00 becomes 0xF0C and the other bits stay.
// The value read is masked but not shifted down.
TEST_F(ChannelValuesTest, MasksChangeTheirBitsAlone) {
    connect(oil, input);
    set<uint16_t>(sensor, VID_BITMASK, 0x3C);
    SetupChannel& source = *input->getChannel();
    source.setSimulatedInput(uint64_t{0xF00});
    setCurrentValue(*oil.setupChannel(), 0xFF, 0x0F);
    EXPECT_EQ(source.simulatedInput().toUInt64(), 0xF0Cu);
    EXPECT_EQ(valueOf(oil).toUInt64(), 0xCu);
    setCurrentValue(*oil.setupChannel(), 0xFF, 0xF00);
    EXPECT_EQ(source.simulatedInput().toUInt64(), 0xF0Cu) << "no bit is in both masks";
}

// Requests that the signal can't hold are moved into its range instead of being cut off bit by
// bit. Under the mask 0xFF, 300 becomes 255, while cutting would give 44. A mask of 0 stands for
// no mask.
TEST_F(ChannelValuesTest, TheNearestPossibleValueIsSimulated) {
    const RCPtr<SetupItem> source = addItem(TID_SOURCE, "Source");
    set<uint8_t>(source, VID_CAN_DBC_START_BIT, 0);
    set<uint8_t>(source, VID_CAN_DBC_DATA_TYPE, 1);
    connect(oil, source);
    const struct {
        uint8_t length;
        uint16_t mask;
        double multiplier, offset;
        int value, nearest;
    } cases[] = {
        {8, 0, 1, 0, 300, 255}, {8, 0, 1, 0, -60, 0}, {1, 0, 1, 0, 100, 1},  {1, 0, 1, 0, 0, 0},
        {1, 0, 5, 0, 2, 5},     {1, 0, 1, 4, 4, 4},   {1, 0, -1, 1, 100, 1}, {1, 0, -1, 1, 0, 0},
        {8, 1, 1, 0, 100, 1},   {8, 1, 1, 0, 0, 0},   {8, 1, 1, 0, -3, 0},   {16, 0xFF, 1, 0, 300, 255},
    };
    for (const auto& [length, mask, multiplier, offset, value, nearest] : cases) {
        set<uint8_t>(source, VID_CAN_DBC_LENGTH, length);
        set<uint16_t>(sensor, VID_BITMASK, mask);
        set<double>(sensor, VID_MULTIPLIER, multiplier);
        set<double>(sensor, VID_OFFSET, offset);
        simulate(oil, value);
        EXPECT_EQ(valueOf(oil).toDouble(), nearest) << value << " in " << +length << " bits under " << mask;
    }
}

// The number needs all 64 bits, more than the 53 that a double holds exactly. A detour through
// double on the way in or out would change its last digits.
TEST_F(ChannelValuesTest, AllBitsOfLongSignalsAreKept) {
    const RCPtr<SetupItem> source = addItem(TID_SOURCE, "Source");
    set<uint8_t>(source, VID_CAN_DBC_DATA_TYPE, 1);
    connect(oil, source);
    constexpr uint64_t value = 0xFEDCBA9876543211;
    simulate(oil, value);
    EXPECT_EQ(valueOf(oil).toUInt64(), value);
}

// Both conditions read the same input: the first holds below 10, the second above 5. The values 3,
// 7 and 12 thus cover first alone, both, and second alone. With None the second condition is
// ignored.
TEST_F(ChannelValuesTest, LogicJoinsItsConditions) {
    UnifiedChannel& logic = add(ChannelKind::Logic, "Logic");
    connect(logic, input, 1);
    connect(logic, input, 2);
    const RCPtr<SetupItem> conditions = logic.sensorItem();
    {
        const SetupUndoScope scope(*setup, "Add");
        appendLogicCondition(conditions.get());
    }
    const RCPtr<SetupItem> first = conditions->itemAt(TID_GROUP, 0),
                           second = conditions->itemAt(TID_GROUP, 1);
    set<double>(first, VID_DOUBLE, 10);
    set<Comparator>(second, VID_COMPARATOR, Comparator::Greater);
    set<double>(second, VID_DOUBLE, 5);
    // Without an input value the result is empty rather than false.
    EXPECT_TRUE(valueOf(logic).isEmpty());

    const struct {
        LogicOperator logic;
        bool at3, at7, at12; // the result below both limits, between them, and above both
    } cases[] = {
        {LogicOperator::None, true, true, false}, {LogicOperator::And, false, true, false},
        {LogicOperator::Or, true, true, true},    {LogicOperator::Nor, false, false, false},
        {LogicOperator::Xor, true, false, true},  {LogicOperator::Not, false, false, true},
    };
    for (const auto& each : cases) {
        // The operator that joins the two conditions is stored in the first one.
        set<LogicOperator>(first, VID_LOGIC, each.logic);
        const std::pair<int, bool> expected[] = {{3, each.at3}, {7, each.at7}, {12, each.at12}};
        for (const auto& [value, result] : expected) {
            simulate(*input->getChannel()->unifiedChannel(), value);
            EXPECT_EQ(valueOf(logic), Variant(result)) << int(each.logic) << " at " << value;
        }
    }
}

// Logic and Oil read one source, so simulating Oil also switches the condition of the message. The
// untouched condition of Hot holds at -7 but not at 5, where the notification has no value.
TEST_F(ChannelValuesTest, NotificationsShowTheirValue) {
    UnifiedChannel& logic = add(ChannelKind::Logic, "Hot");
    UnifiedChannel& notification = add(ChannelKind::Notification, "Message");
    const RCPtr<SetupItem> source = addItem(TID_SOURCE, "Source");
    connect(logic, source);
    connect(oil, source);
    {
        const SetupUndoScope scope(*setup, "Write");
        const RCPtr<SetupItem> message = notification.sensorItem()->itemAt(TID_GROUP, 0);
        message->setUtf8(VID_VARSTR, "Oil @ C @");
        message->setUtf8(VID_FORMAT, "9.9");
        const RCPtr<SetupItem> links = notification.item()->itemAt(TID_GROUP, 0);
        links->setReference(RID_MESSAGE_CONDITION, logic.item());
        links->setReference(RID_INPUT, oil.item());
    }
    simulate(oil, 5);
    EXPECT_TRUE(valueOf(notification).isEmpty());
    simulate(oil, -7);
    // The first @ is replaced by the value in the given format, with one decimal. A further @
    // stays as text.
    EXPECT_EQ(valueOf(notification).toString(), "Oil -7.0 C @");
}

// Following the inputs of these two would never end. The loop has to be noticed in reading,
// writing, ranges and counts alike, and gives empty results instead of an endless recursion.
TEST_F(ChannelValuesTest, ChannelsThatReadOneAnotherHaveNoValue) {
    UnifiedChannel& fuel = add(ChannelKind::Scalar, "Fuel");
    connect(oil, fuel.item());
    connect(fuel, oil.item());
    simulate(oil, 5);
    EXPECT_TRUE(valueOf(oil).isEmpty());
    EXPECT_TRUE(getValueRange(*oil.setupChannel()).low.isEmpty());
    EXPECT_EQ(getValueCount(*oil.setupChannel()), 0u);
    EXPECT_FALSE(isSimulatable(*oil.setupChannel()));
}

TEST_F(ChannelValuesTest, SignalsSpanWhatTheirBitsCanHold) {
    const RCPtr<SetupItem> source = addItem(TID_SOURCE, "Source");
    set<uint8_t>(source, VID_CAN_DBC_START_BIT, 0);
    // Lengths start at 1, because for 0 the shifts below would be by 64 bits, which C++ leaves
    // undefined.
    for (uint8_t length = 1; length <= 64; ++length) {
        set<uint8_t>(source, VID_CAN_DBC_LENGTH, length);
        set<uint8_t>(source, VID_CAN_DBC_DATA_TYPE, 1);
        const ValueRange range = inputRawRange(source);
        EXPECT_EQ(range.low.toUInt64(), 0u);
        // Shifting the widest limits gives those of a shorter signal: 8 bits span 0 to 255 with
        // data type 1, and -128 to 127 with data type 0. A single signed bit spans -1 to 0.
        EXPECT_EQ(range.high.toUInt64(), std::numeric_limits<uint64_t>::max() >> (64 - length));
        set<uint8_t>(source, VID_CAN_DBC_DATA_TYPE, 0);
        const ValueRange signedRange = inputRawRange(source);
        EXPECT_EQ(signedRange.low.toInt64(), std::numeric_limits<int64_t>::min() >> (64 - length));
        EXPECT_EQ(signedRange.high.toInt64(), std::numeric_limits<int64_t>::max() >> (64 - length));
    }
    // Data type 2 has no limits that follow from its length.
    set<uint8_t>(source, VID_CAN_DBC_DATA_TYPE, 2);
    expectRange(inputRawRange(source), -std::numeric_limits<double>::infinity(),
                std::numeric_limits<double>::infinity());
}

// The range starts from the raw input and passes through the same conversions as a value. One
// SetupChannel is used throughout, so its range has to follow the edits.
TEST_F(ChannelValuesTest, RangesFollowTheConversions) {
    set<uint16_t>(input, VID_IDNUM, 5);
    connect(oil, input);
    SetupChannel& channel = *oil.setupChannel();
    expectRange(getValueRange(channel), 0, 65535);
    EXPECT_EQ(getValueCount(channel), 65536u);
    set<double>(sensor, VID_MULTIPLIER, -2);
    // A negative multiplier swaps the ends: 65535 * -2 = -131070 becomes the low one. Signed,
    // -32768 to 32767 turns into -65534 to 65536.
    expectRange(getValueRange(channel), -131070, 0);
    set<uint8_t>(sensor, VID_SIGNED, 1);
    expectRange(getValueRange(channel), -65534, 65536);
    oil.changeSensorType(TID_LIMIT_FILTER);
    set<double>(oil.sensorItem(), VID_MIN, 0);
    set<double>(oil.sensorItem(), VID_MAX, 100);
    expectRange(getValueRange(channel), 0, 100);
    set<uint16_t>(input, VID_IDNUM, 1005);
    EXPECT_EQ(getValueCount(channel), 2u);
    // A new table without an input spans what its own pairs give.
    expectRange(getValueRange(*add(ChannelKind::FunctionTable, "Table").setupChannel()), 0, 100);
}

// Period is the raw number plus an offset, and Oil is 7200 divided by it. With offset 1, Period
// runs from 1 to 65536, so Oil stays between 7200 / 65536 and 7200. When zero is at one end of
// Period, Oil is unbounded on that side. With offset -1 zero lies inside, so both ends are
// infinite.
TEST_F(ChannelValuesTest, AReciprocalHasNoEndWhereItsInputCanBeZero) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    set<uint16_t>(input, VID_IDNUM, 5);
    UnifiedChannel& period = add(ChannelKind::Scalar, "Period");
    connect(period, input);
    connect(oil, period.item());
    set<uint8_t>(sensor, VID_RECIPROCAL, 1);
    set<double>(sensor, VID_MULTIPLIER, 7200);
    const auto isAbove = [](double limit) { return [limit](double value) { return value > limit; }; };
    for (const auto& [offset, low, high] : {std::tuple(0.0, 0.0, infinity),
                                            {1.0, 7200.0 / 65536, 7200.0},
                                            {-65535.0, -infinity, 0.0},
                                            {-1.0, -infinity, infinity}}) {
        set<double>(unshareSensor(*period.item()), VID_OFFSET, offset);
        expectRange(getValueRange(*oil.setupChannel()), low, high);
        // Asks for the values that are never above 8000. If Oil has no upper end there is no such
        // guarantee and the range is empty. Otherwise its highest value is 7200 or 0, so a range
        // is left.
        EXPECT_EQ(rangeThatNeverMeets(*oil.setupChannel(), 8000, isAbove(8000)).empty(), high == infinity);
    }
}

// Signed sensors have to reach equally far below and above zero. The tolerance is a thousandth of
// the highest value, so 0.003 for 3 and 2 for 2000.
TEST(MotionSensors, MeasureBothWays) {
    for (const uint16_t display : {DISPLAY_JW6, DISPLAY_WZN_700}) {
        const NewSetup s(display);
        for (const auto& [name, highest] : {std::pair("Accel Y", 3), {"Gyro Z", 2000}}) {
            const ValueRange range = getValueRange(*s.channels.findByName(name)->setupChannel());
            EXPECT_NEAR(range.low.toDouble(), -highest, 0.001 * highest) << name;
            EXPECT_NEAR(range.high.toDouble(), highest, 0.001 * highest) << name;
        }
    }
}

// Booleans are shown by name, numbers as digits, and an empty value as empty text. With a bit
// string sensor the entries name the values, and a number without an entry, such as 4, gives an
// empty text.
TEST_F(ChannelValuesTest, ValuesAreShownAsTheirChannelNamesThem) {
    EXPECT_EQ(formatChannelValue(*oil.setupChannel(), true), "On");
    EXPECT_EQ(formatChannelValue(*oil.setupChannel(), 2.5), "2.5");
    EXPECT_EQ(formatChannelValue(*oil.setupChannel(), Variant()), "");
    oil.changeSensorType(TID_BIT_STRING);
    const RCPtr<SetupItem> texts = oil.sensorItem();
    {
        const SetupUndoScope scope(*setup, "Write");
        const RCPtr<SetupItem> entry = texts->appendItem(TID_GROUP);
        entry->insertValueT<uint16_t>(VID_BITMASK, 3);
        entry->setUtf8(VID_VARSTR, "Third");
    }
    EXPECT_EQ(formatChannelValue(*oil.setupChannel(), 3), "Third");
    EXPECT_EQ(formatChannelValue(*oil.setupChannel(), 4), "");
}

// Inputs are numbered from 0 while the formula counts from $1, so input 0 is $1. With 10 and 30
// the formula gives 30 - 10 / 2 = 25, which Twice doubles to 50.
TEST_F(ChannelValuesTest, FormulasAreComputedAndTakeNoValue) {
    const RCPtr<SetupItem> other = addItem(TID_A2D, "Other");
    addChannelWithTID(*setup, TID_MATHS, "Power");
    UnifiedChannel& power = *channels.findByName("Power");
    MathsChannel(*power.item()).apply("$2 - $1 / 2");
    for (const auto& [number, source] : {std::pair(0u, input), {1u, other}})
        MathsChannel(*power.item()).setInput("$2 - $1 / 2", number, source);
    UnifiedChannel& twice = add(ChannelKind::Scalar, "Twice");
    connect(twice, power.item());
    set<double>(twice.sensorItem(), VID_MULTIPLIER, 2);
    simulate(*input->getChannel()->unifiedChannel(), 10);
    // One of the two inputs still has no value, so neither the formula nor the channel behind it
    // has one.
    EXPECT_TRUE(valueOf(twice).isEmpty());
    simulate(*other->getChannel()->unifiedChannel(), 30);
    EXPECT_EQ(valueOf(power).toDouble(), 25);
    EXPECT_EQ(valueOf(twice).toDouble(), 50);

    for (UnifiedChannel* const computed : {&power, &twice}) {
        // A formula can't be traced back to its inputs. Channels that compute or read one take no
        // value, and trying to set 99 must leave the input at 10.
        EXPECT_FALSE(takesValue(*computed->displayChannel()));
        simulate(*computed, 99);
    }
    EXPECT_EQ(input->getChannel()->simulatedInput().toInt(), 10);
    EXPECT_TRUE(getValueRange(*power.displayChannel()).low.isEmpty());
}

// A filter can be simulated through to its input, so 70 reads back unchanged. An input of 300 lies
// above the maximum and comes out as 100.
TEST_F(ChannelValuesTest, FiltersPassValuesWithinTheirLimits) {
    UnifiedChannel& limit = add(ChannelKind::Filter, "Limit");
    connect(limit, input);
    if (const SetupUndoScope scope(*setup, "Choose"); true) changeSensorType(*limit.item(), TID_LIMIT_FILTER);
    set<double>(limit.sensorItem(), VID_MAX, 100);
    EXPECT_TRUE(takesValue(*limit.displayChannel()));
    simulate(limit, 70);
    EXPECT_EQ(valueOf(limit).toDouble(), 70);
    simulate(*input->getChannel()->unifiedChannel(), 300);
    EXPECT_EQ(valueOf(limit).toDouble(), 100);
}

// Whether a value can be simulated depends on the item at the input and on its VID_IDNUM, not on
// the channel that reads it. The same source refuses with 17 and accepts with 3, which also sets
// the range.
TEST_F(ChannelValuesTest, OnlyInputsOfTheirOwnAreSimulated) {
    connect(oil, input);
    EXPECT_TRUE(isSimulatable(*oil.setupChannel()));
    const RCPtr<SetupItem> gps = addItem(TID_UBLOX_GPS_SOURCE, "GPS");
    set<uint16_t>(gps, VID_IDNUM, 17);
    connect(oil, gps);
    EXPECT_FALSE(isSimulatable(*oil.setupChannel()));
    set<uint16_t>(gps, VID_IDNUM, 3);
    EXPECT_TRUE(isSimulatable(*oil.setupChannel()));
    expectRange(getValueRange(*oil.setupChannel()), -100000, 100000);
}
