/*
 * Checks how the scaling of a channel, called a sensor here, is saved to and loaded from items of
 * a setup store, and how it is made from an ECU parameter. The fixture owns a session; tests add
 * items of some kind below its root, fill them directly or through save, and load them into a new
 * sensor. Further tests carry a stored formula with its references into a channel's script and
 * narrow a parameter to single bytes or bits.
 */
#include "logdata/channels/log_sensor_info.h"

#include <gtest/gtest.h>

#include "ecu/model/parameter.h"
#include "ecu/model/test_definition.h"
#include "logdata/channels/log_channel_info.h"
#include "logdata/channels/stored_maths.h"
#include "maths/math_errors.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"

using namespace qtr;
using quor::TaggedNumber;
using Kind = LogSensorInfo::Kind;

namespace {

class LogSensors : public testing::Test {
  protected:
    SetupItemAdaptor add(uint16_t tid) { return SetupItemAdaptor(session.root()).appendItem(tid); }
    // A null result means that load refused the item, so tests can check success and content
    // through one pointer.
    static quor::RCPtr<LogSensorInfo> loaded(const SetupItemAdaptor& item) {
        const quor::RCPtr sensor = new LogSensorInfo;
        return sensor->load(item) ? sensor : nullptr;
    }

    // Owns the store in which the items of a test live, so they must not be used beyond it.
    Velmora5::Session session;
};

} // namespace

TEST_F(LogSensors, OfEveryKindReadBackAsTheyWereSaved) {
    // The sensor is filled with the data of every kind at once. Reading back then shows that an
    // item keeps the common values and, of the special ones, those of its own kind.
    for (const uint16_t tid : {TID_SCALAR, TID_RATIONAL, TID_FUNCTION, TID_FUNCTION_STRING, TID_BITMASK,
                               TID_INTEGRATE, TID_INTEGRATOR, TID_BIT_STRING, TID_COMSTR, TID_MATHS}) {
        LogSensorInfo sensor;
        sensor.tid = tid;
        sensor.name = "Öl";
        sensor.comment = "left";
        sensor.units = {"kPa", "pressure"};
        sensor.format = "#.##";
        sensor.maximum = 9;
        // Needs more than 32 bits, so a mask cut to a narrower value would be noticed.
        sensor.bitmask = 0x1000000F0;
        // Set as unsigned and then made signed, which changes the type itself: it comes back as
        // Int32.
        sensor.dataType = TaggedNumber::UInt32;
        sensor.setSigned(true);
        sensor.hasByteOrder = true;
        sensor.scaling = {2.0, 3.0, tid == TID_RATIONAL ? 4.0 : 0.0, 1.0};
        sensor.functionTable.points = {{1, 2.0}, {3, 9.0}};
        sensor.functionTable.updateRanges();
        sensor.functionString.entries = {{1, {}, "one"}};
        sensor.bitString.items = {{0, 4, "four"}};
        sensor.count = 12;
        sensor.mathFunction = "$0 * 2";
        const SetupItemAdaptor item = add(tid);
        sensor.save(item);

        const auto back = loaded(item);
        ASSERT_TRUE(back) << tid;
        EXPECT_EQ(std::tie(back->name, back->comment, back->units, back->maximum, back->bitmask,
                           back->hasByteOrder),
                  std::tie(sensor.name, sensor.comment, sensor.units, sensor.maximum, sensor.bitmask,
                           sensor.hasByteOrder));
        EXPECT_EQ(back->dataType, TaggedNumber::Int32);
        EXPECT_EQ(back->scaling.evaluate(1.0), sensor.scaling.evaluate(1.0));
        EXPECT_EQ(back->formatter->format(1.0), "1.00");
        EXPECT_EQ(back->functionTable.points.size(), tid == TID_FUNCTION ? 2u : 0u);
        EXPECT_EQ(back->functionString.entries.size(), size_t(tid == TID_FUNCTION_STRING));
        EXPECT_EQ(back->bitString.items.size(), size_t(tid == TID_BIT_STRING));
        EXPECT_EQ(back->count, tid == TID_COMSTR ? 12 : 0);
        EXPECT_EQ(back->mathFunction, tid == TID_MATHS ? "$0 * 2" : "");
        // The bookmark taken while loading leads to the item in the store. A clone is not tied to
        // that item and has -1.
        EXPECT_EQ(VM5_getBookmark(session.handle(), back->bookmark.number), item.storeItem());
        EXPECT_EQ(back->clone()->bookmark.number, -1);

        // Saving a default sensor over a filled item has to remove the old values, or they would
        // return at the next load.
        LogSensorInfo().save(item);
        for (const uint16_t vid : {VID_COMMENT, VID_UNITS, VID_FORMAT, VID_BITMASK, VID_LONG_BITMASK,
                                   VID_BITMASK_64, VID_LITTLE_ENDIAN, VID_DATA_TYPE})
            EXPECT_FALSE(item.hasValue(vid)) << vid;
    }
}

TEST_F(LogSensors, LetTheDataTypeOverruleGainAndSign) {
    struct Case {
        int8_t gain;
        TaggedNumber::Tag type;
        std::tuple<int, int, bool> sizeGainAndSign;
    };
    // Without a data type the gain decides the size: 0 means two bytes and 3 means one. A data
    // type sets size and sign itself and replaces a gain that does not suit it, so UInt16 turns 3
    // into 0 and Int32 turns 0 into 10, while UInt32 keeps 3.
    for (const Case& each : {Case{0, {}, {2, 0, false}},
                             {3, {}, {1, 3, false}},
                             {3, TaggedNumber::UInt16, {2, 0, false}},
                             {0, TaggedNumber::Int32, {4, 10, true}},
                             {3, TaggedNumber::UInt32, {4, 3, false}}}) {
        SetupItemAdaptor item = add(TID_SCALAR);
        item.insertValueT<int8_t>(VID_GAIN, each.gain);
        // An empty type stands for an item without that value, not for one with a zero in it.
        if (each.type) item.insertValueT<uint8_t>(VID_DATA_TYPE, quor::toRawDataType(each.type));
        const auto sensor = loaded(item);
        EXPECT_EQ(std::tuple(sensor->sampleSize, int(sensor->gain), sensor->isSigned), each.sizeGainAndSign);
    }
    LogSensorInfo floating;
    floating.dataType = TaggedNumber::Double;
    // Floating-point types have no unsigned form, so the request is ignored.
    floating.setSigned(true);
    EXPECT_FALSE(floating.isSigned);
}

TEST_F(LogSensors, TakeTheWidestMask) {
    for (const uint16_t tid : {TID_BITMASK, TID_SCALAR}) {
        // One item collects the masks in turn, and the widest one present wins over the others.
        SetupItemAdaptor item = add(tid);
        item.insertValueT<uint16_t>(VID_BITMASK, 0xF0);
        // The 16-bit mask counts in a bitmask item alone; a scalar ignores it but accepts the
        // wider ones.
        EXPECT_EQ(loaded(item)->bitmask, tid == TID_BITMASK ? 0xF0u : 0u);
        item.insertValueT<uint32_t>(VID_LONG_BITMASK, 0xFF0);
        EXPECT_EQ(loaded(item)->bitmask, 0xFF0u);
        item.insertValueT<uint64_t>(VID_BITMASK_64, 0xFFF0);
        EXPECT_EQ(loaded(item)->bitmask, 0xFFF0u);
    }
}

TEST_F(LogSensors, MayStandInAnItemOfAnotherKind) {
    SetupItemAdaptor item = add(TID_GROUP);
    // A group is no sensor until VID_SCALING_TYPE names the kind it stands for.
    EXPECT_FALSE(loaded(item));
    item.insertValueT<uint16_t>(VID_SCALING_TYPE, TID_FUNCTION);
    FunctionTable{.points = {{1, 2}}}.save(item);
    EXPECT_EQ(loaded(item)->functionTable.points.size(), 1u);
    // A child item of that kind takes precedence over the points stored in the group itself, hence
    // two points instead of one.
    FunctionTable{.points = {{1, 2}, {3, 4}}}.save(item.appendItem(TID_FUNCTION));
    EXPECT_EQ(loaded(item)->functionTable.points.size(), 2u);
    EXPECT_EQ(loaded(item)->groupIndex, -1);

    // Comes first so that the next item of the same kind has the index 1.
    add(TID_RATIONAL);
    item = add(TID_RATIONAL);
    // An unknown scaling type is ignored when the item's own kind already says what it is.
    item.insertValueT<uint16_t>(VID_SCALING_TYPE, 252);
    EXPECT_EQ(loaded(item)->kind(), Kind::Rational);
    EXPECT_EQ(loaded(item)->groupIndex, 1);
}

TEST_F(LogSensors, WriteOutStoredFormulas) {
    SetupItemAdaptor maths = add(TID_MATHS), channel = add(TID_OUTPUT);
    ASSERT_TRUE(setMathScript(maths, "sqrt($1) * 3.6"));
    EXPECT_EQ(loaded(maths)->mathFunction, "sqrt($1) * 3.6");

    maths.setString(VID_NAME, "Formula");
    // Reversed on purpose: the channel's info gets them in order as 0 and 10, while its sensor
    // keeps the stored minimum of 10.
    maths.insertValueT<double>(VID_MIN, 10);
    maths.insertValueT<double>(VID_MAX, 0);
    channel.setString(VID_NAME, "Root");
    // The channel finds its formula through this reference, and the formula's $1 stands for the
    // channel's reference 1, set on the next line.
    channel.createReference(RID_SENSOR, VID_NAME, maths);
    channel.setReferenceByText(1, TID_OUTPUT, VID_NAME, "Driver's");
    LogChannelInfo info;
    configureMathsChannel(channel, info);
    EXPECT_EQ(info.name, "Root");
    // The input is written as a quoted channel name, with its apostrophe escaped so that it does
    // not end the name early.
    EXPECT_EQ(info.script, "sqrt('Driver\\'s') * 3.6");
    EXPECT_TRUE(info.hasOwnData && !info.hasRawLayout && !info.autoRange);
    EXPECT_EQ(std::tuple(info.minimum, info.maximum, info.sensor()->minimum), std::tuple(0, 10, 10));
    EXPECT_THROW(applyTo({.entries = {MathOperatorEntry::input(0), {DisplayOperator(3)}}}, info),
                 MathVMException);

    // Plain text is not the stored form of a formula, and load then refuses the whole sensor.
    maths.setString(VID_LONG_VARSTR, "$1");
    EXPECT_FALSE(loaded(maths));
    EXPECT_TRUE(Velmora5::setString(maths.storeItem(), VID_LONG_VARSTR, ""));
    EXPECT_TRUE(loaded(maths));
}

TEST_F(LogSensors, DescribeAnEcusParameters) {
    quorcom::Parameter speed(nullptr, "Speed");
    speed.setStorage({.dataRef = {0x100, 2}, .isSigned = true, .endianMode = quor::ByteOrder::Big});
    speed.setScaling({.scale = 2.0, .offset = 1.0});
    // Size and sign together give Int16.
    const LogSensorInfo whole(speed);
    EXPECT_EQ(std::tuple(whole.name, whole.kind(), whole.dataType, whole.maximum),
              std::tuple("Speed", Kind::Scalar, TaggedNumber::Int16, 65535.0));
    EXPECT_EQ(LogSensorInfo({0x100, 2}, speed).gain, 0);
    // In big-endian order the byte at 0x101 is the low one, so its value needs no extra weight.
    EXPECT_EQ(LogSensorInfo({0x101, 1}, speed).gain, 1);
    const LogSensorInfo highByte({0x100, 1}, speed);
    EXPECT_EQ(highByte.gain, 9);
    // The high byte counts 256 times, so a raw 1, which the parameter's scaling turns into 2 * 1 +
    // 1 = 3, gives 768.
    EXPECT_EQ(highByte.scaling.evaluate(1), TaggedNumber(256 * 3));

    // The shift of -2 moves the mask up to 0xF0 * 4 = 0x3C0. The scaling makes up for it with a
    // quarter: 3 / 4 = 0.75. The sensor is then rational, no longer scalar.
    speed.setStorage({.dataRef = {0x100, 2}, .bitMask = 0xF0, .bitShift = -2});
    const LogSensorInfo shifted({0x100, 2}, speed);
    EXPECT_EQ(shifted.bitmask, 0x3C0u);
    EXPECT_EQ(shifted.scaling.evaluate(1), TaggedNumber(0.75));
    EXPECT_EQ(shifted.kind(), Kind::Rational);
}
