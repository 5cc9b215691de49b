/*
 * Checks the way from recorded bytes to tagged numbers: a RawLayout says which bits of a sample
 * form the value, convertGeneric() or convertBlock() fills the block's cells from its raw bytes,
 * and a sensor then reduces, scales and looks up the result. Small cases are written out with
 * their bytes. Bit extraction and half floats are compared with what Python's canmatrix and numpy
 * compute, read from the output of a script.
 */
#include "logdata/channels/sample_block.h"

#include <cmath>

#include <gtest/gtest.h>

#include "ecu/model/test_definition.h"
#include "logdata/channels/log_channel_info.h"
#include "logdata/channels/sensor_conversion.h"
#include "logdata/python_output.h"
#include "setup/store/ids.h"

using namespace qtr;
using quor::TaggedNumber;
using Tag = TaggedNumber::Tag;

namespace {

RawLayout layoutOf(RawType type, uint32_t size, ValueLayout value = {}) {
    return {value, type, size};
}

// The bytes replace raw after resize(), so a test can pass fewer than the count calls for, or none
// and fill them in later.
SampleBlock blockOf(const RawLayout& layout, std::vector<uint8_t> bytes, size_t count = 1) {
    SampleBlock block;
    block.layout.append(layout, nullptr, true);
    block.resize(count, false);
    block.raw = std::move(bytes);
    return block;
}

// Comparing tag and payload makes the number's type count, and lets a NaN equal one with the same
// bits.
std::pair<Tag, uint64_t> partsOf(const TaggedNumber& number) {
    return {number.tag, number.payload};
}

/// Makes a sensor whose scaling changes neither the values nor their types.
LogSensorInfo plainSensor(bool isSigned, int8_t gain = LogSensorInfo::noGain, uint64_t mask = 0) {
    LogSensorInfo sensor;
    sensor.isSigned = isSigned;
    sensor.gain = gain;
    sensor.bitmask = mask;
    // Integer coefficients keep integers as they are, whereas the default scaling turns a raw 100
    // into the double 100.0.
    sensor.scaling = {int64_t(1), 0, 0, 1};
    return sensor;
}

} // namespace

TEST(RawSamples, AreDecodedByTheirLayout) {
    using enum Arithmetic;
    // A mask also moves the value down to its lowest bit before the shift: 0xF5FF & 0x0F00 gives
    // 5, and a shift of 1 makes it 10. Negative shifts go right, and a shift of 300 leaves 0. Byte
    // select 0x05 puts the two recorded bytes at places 0 and 2, hence 0x340012. Nine bytes do not
    // fit a number and give an empty one.
    const std::tuple<RawLayout, std::vector<uint8_t>, TaggedNumber> cases[] = {
        {layoutOf(Tag::UInt16, 2), {0x34, 0x12}, uint16_t(0x1234)},
        {layoutOf(Tag::UInt16, 2, {.endian = Endian::Big}), {0x34, 0x12}, uint16_t(0x3412)},
        {layoutOf(Tag::UInt16, 2, {.bitstart = 4, .bitlength = 12, .arithmetic = Signed}),
         {0xF0, 0xFF},
         int16_t(-1)},
        {layoutOf(Tag::UInt16, 2, {.bitmask = 0x0F00, .bitshift = 1}), {0xFF, 0xF5}, uint16_t(10)},
        {layoutOf(Tag::UInt16, 2, {.bitshift = -4}), {0x34, 0x12}, uint16_t(0x123)},
        {layoutOf(Tag::UInt16, 2, {.bitshift = 300}), {0x34, 0x12}, uint16_t(0)},
        {layoutOf(Tag::Int8, 1), {0xFF}, int8_t(-1)},
        {layoutOf(Tag::Int24, 3), {0xFF, 0xFF, 0xFF}, -1},
        {layoutOf(Tag::UInt24, 3), {0xFF, 0xFF, 0xFF}, 0xFFFFFFu},
        {layoutOf(Tag::Int64, 8, {.arithmetic = Signed}), {1, 0, 0, 0, 0, 0, 0, 0x80}, INT64_MIN + 1},
        {layoutOf(Tag::Float, 4), {0, 0, 0xC0, 0x3F}, 1.5f},
        {layoutOf(packedRawType(3), 3, {.arithmetic = Floating}), {0, 0, 0}, TaggedNumber::quietNaN()},
        {layoutOf(packedRawType(2), 2, {.byteSelect = 0x05}), {0x12, 0x34}, uint64_t(0x340012)},
        {layoutOf(recordRawType, 4, {.recordOffset = 1, .byteCount = 2}), {1, 2, 3, 4}, uint64_t(0x0302)},
        {layoutOf(recordRawType, 9, {.byteCount = 9}), std::vector<uint8_t>(9, 1), {}},
        {layoutOf(Tag::Double, 8), std::vector<uint8_t>(8, 1), {}}};
    for (const auto& [layout, bytes, expected] : cases) {
        SampleBlock block = blockOf(layout, bytes);
        block.convertGeneric();
        EXPECT_EQ(partsOf(block.cells[0]), partsOf(expected)) << testing::PrintToString(bytes);
    }
}

TEST(RawSamples, BeyondTheBytesAreNone) {
    // Records are 10 bytes long and the value takes bytes 6 to 9 of each. Record 1 ends at byte
    // 19, but record 2 would need bytes 26 to 29 of 25, so its cell is empty.
    SampleBlock block = blockOf(layoutOf(recordRawType, 10, {.recordOffset = 6, .byteCount = 4}),
                                std::vector<uint8_t>(25), 3);
    block.convertGeneric();
    EXPECT_EQ(block.cells[1].tag, Tag::UInt64);
    EXPECT_EQ(block.cells[2].tag, Tag::None);
    EXPECT_EQ(block.fetch(2).tag, Tag::None);
    EXPECT_TRUE(
        blockOf(layoutOf(2, 2, {.bitstart = 70, .bitlength = 4, .arithmetic = Arithmetic::Signed}), {})
            .layout.hasError);
}

TEST(RawSamples, TakeTheirLayoutFromFiles) {
    RawLayout layout;
    layout.setByteSelect(0xF0);
    // Four selected bits make a size of 4. The derived swizzle numbers the recorded bytes 0 to 3
    // in its upper half and has FF for the bytes not selected; a swizzle passed explicitly is kept
    // as it is.
    EXPECT_EQ(layout, layoutOf(0x8004, 4, {.swizzle = 0x03020100FFFFFFFF, .byteSelect = 0xF0}));
    layout.setByteSelect(0, 77);
    EXPECT_EQ(layout, layoutOf(0x8004, 4, {.swizzle = 77}));
    EXPECT_FALSE(layout.valueType());
    for (const uint8_t code : {3, 2, 1, 0}) {
        layout.setValueType(code);
        // Code 4 is ignored, so the code set just before stays in force.
        layout.setValueType(4);
        EXPECT_EQ(layout.valueType(), code);
    }
    EXPECT_EQ(layout.bitlength, 32);
    // A bit length that is already set survives setValueType().
    layout.bitlength = 16;
    layout.setValueType(2);
    EXPECT_EQ(layout.bitlength, 16);
}

// The script prints the signal's place, a mask of the recorded bytes, those bytes packed together,
// and the value modulo 2^64, which is the payload of a negative number too. A signal of 8 bits
// from bit 12 needs bytes 1 and 2, so its mask is 6.
TEST(RawSamples, OfCanSignalsAreThoseOfCanmatrix) {
    // For half of the frames, only the bytes that the signal needs were recorded.
    auto cases = pythonOutput(R"(
import canmatrix, random
random.seed(1)
for _ in range(6000):
    size, little, signed = random.randint(1, 64), random.randint(0, 1), random.randint(0, 1)
    signal = canmatrix.Signal("s", start_bit=random.randint(0, 64 - size), size=size, is_little_endian=bool(little), is_signed=bool(signed))
    data = random.randbytes(8)
    value = canmatrix.Frame("f", size=8, signals=[signal]).decode(data)["s"].raw_value
    kept = random.choice([range(8), range(signal.start_bit // 8, (signal.start_bit + size - 1) // 8 + 1)])
    print(size, little, signed, signal.get_startbit(bit_numbering=1, start_little=True), sum(1 << byte for byte in kept),
          int.from_bytes(bytes(data[byte] for byte in kept), "little"), value % 2 ** 64)
)");
    int count = 0;
    for (uint64_t size, isLittle, isSigned, start, kept, recorded, value;
         cases >> size >> isLittle >> isSigned >> start >> kept >> recorded >> value; ++count) {
        const auto message = std::make_shared<LogChannelInfo>(), signal = std::make_shared<LogChannelInfo>();
        message->layout.setByteSelect(uint8_t(kept));
        // The byte selection belongs to the message and the bit position to the signal;
        // rawSampleLayout() has to join the two.
        signal->attachSource(message);
        signal->layout.bitstart = uint8_t(start);
        signal->layout.bitlength = uint8_t(size);
        signal->layout.endian = isLittle ? Endian::Little : Endian::Big;
        signal->layout.setValueType(isSigned ? 0 : 1);
        SampleBlock block{signal->rawSampleLayout()};
        block.resize(1, false);
        // Copies just the selected bytes. They are the low bytes of the number, which come first
        // in memory on a little-endian machine.
        std::memcpy(block.raw.data(), &recorded, block.raw.size());
        signal->convertBlock(block);
        ASSERT_EQ(partsOf(block.cells[0]), std::pair(isSigned ? Tag::Int64 : Tag::UInt64, value)) << count;
    }
    // Without this count, a script that failed and printed nothing would pass.
    EXPECT_EQ(count, 6000);
}

TEST(RawSamples, OfHalfFloatsAreThoseOfNumpy) {
    auto expected = pythonOutput(R"(
import numpy
print(*numpy.arange(65536, dtype="u2").view("f2").astype("f4").view("u4"))
)");
    SampleBlock block = blockOf(layoutOf(Tag::UInt16, 2, {.arithmetic = Arithmetic::Floating}), {}, 65536);
    for (uint32_t bits = 0; bits < 65536; ++bits)
        block.raw.insert(block.raw.end(), {uint8_t(bits), uint8_t(bits >> 8)});
    convertBlock(LogSensorInfo(), block);
    for (const TaggedNumber& cell : block.cells) {
        uint32_t bits = 0;
        ASSERT_TRUE(expected >> bits);
        ASSERT_EQ(cell.tag, Tag::Float);
        // The bits of a NaN may differ from numpy's, so there it is enough that the cell is
        // invalid.
        ASSERT_TRUE(std::isnan(std::bit_cast<float>(bits)) ? cell.isInvalid() : cell.payload == bits) << bits;
    }
}

TEST(SensorConversion, ReducesRawSamples) {
    LogSensorInfo swapping = plainSensor(false);
    swapping.hasByteOrder = swapping.isLittleEndian = true;
    // A gain g shifts a two-byte sample right by g - 1 and keeps the low 8 bits: 0x0AB0 >> 2 is
    // 0x2AC, which leaves 0xAC, 172 unsigned or -84 signed. Gain 0 and one-byte samples change
    // nothing.
    const std::tuple<LogSensorInfo, std::vector<uint8_t>, int64_t> cases[] = {
        {plainSensor(false, 3), {0xB0, 0x0A}, 172},    {plainSensor(true, 3), {0xB0, 0xFA}, -84},
        {plainSensor(false, 0), {0xB0, 0xFA}, 0xFAB0}, {plainSensor(true), {0x80, 0xFF}, -128},
        {plainSensor(false, 3), {0xB0}, 0xB0},         {plainSensor(true, 0, 0x0FF0), {0x00, 0x0F}, 3840},
        {plainSensor(true), {1, 0, 0x80}, -8388607},   {swapping, {0x56, 0x34, 0x12}, 0x563412}};
    for (const auto& [sensor, bytes, expected] : cases) {
        SampleBlock block = blockOf(layoutOf(uint32_t(bytes.size()), uint32_t(bytes.size())), bytes);
        convertBlock(sensor, block);
        EXPECT_EQ(block.cells[0], TaggedNumber(expected));
    }
    for (const uint32_t size : {5, 6, 7}) {
        std::vector<uint8_t> bytes(2 * size);
        // The second sample gets 1 in its lowest byte and the sign bit in its highest, which is 1
        // - 2^39 for 5 bytes. Checking that one also proves the step between packed samples.
        bytes[size] = 1;
        bytes.back() = 0x80;
        SampleBlock block =
            blockOf(layoutOf(packedRawType(size), size, {.arithmetic = Arithmetic::Signed}), bytes, 2);
        convertBlock(plainSensor(true), block);
        const int64_t expected = 1 - (int64_t(1) << (8 * size - 1));
        EXPECT_EQ(block.cells[1], TaggedNumber(expected));
        EXPECT_EQ(valueFromRaw(plainSensor(true), uint64_t(expected) & lowBits(8 * size), size), expected);
        EXPECT_EQ(valueFromRaw(swapping, 0x1234, size), 0x1234);
    }
    // Here the top bit of the mask is the sign: 0x0F00 - 0x1000 = -256. convertBlock() gives 3840
    // for the same bytes and sensor above.
    EXPECT_EQ(valueFromRaw(plainSensor(true, 0, 0x0FF0), 0x0F00, 2), -256);
    EXPECT_EQ(valueFromRaw(plainSensor(false, 5), 0x1234, 2), 0x23);
    EXPECT_EQ(valueFromRaw(plainSensor(false), 0x12345, 2), 0x2345);
    EXPECT_EQ(valueFromRaw(plainSensor(false), 1, 9), 0);
}

TEST(SensorConversion, ScalesAndLooksUpAndGoesBack) {
    LogSensorInfo sensor;
    SampleBlock block = blockOf(layoutOf(Tag::UInt16, 2), {100, 0, 0, 0}, 2);
    convertBlock(sensor, block);
    EXPECT_EQ(partsOf(block.cells[0]), partsOf(100.0));
    // The block is converted again from the same raw bytes, so conversion must leave them intact.
    // 50 / 100 is 0.5, and 50 / 0 becomes infinity.
    sensor.scaling = quorcom::RationalFunction::reciprocal(50.0, 0.0);
    convertBlock(sensor, block);
    EXPECT_EQ(block.cells, (std::vector<TaggedNumber>{0.5, double(INFINITY)}));

    sensor.scaling = quorcom::RationalFunction::linear(2.0, 10.0);
    sensor.tid = TID_FUNCTION;
    sensor.functionTable.points = {{0.0, 0.0}, {1000.0, 10.0}};
    sensor.functionTable.updateRanges();
    sensor.gain = 3;
    // Gain 3 reduces 100 to 100 >> 2 = 25, scaling makes it 2 * 25 + 10 = 60, and the table maps
    // 60 to 0.6.
    convertBlock(sensor, block);
    EXPECT_DOUBLE_EQ(block.cells[0].toDouble(), 0.6);
    // The way back runs in reverse: 2.5 is 250 in the table, (250 - 10) / 2 = 120, and the gain
    // shifts that left by 2.
    EXPECT_EQ(rawFromValue(sensor, 2.5, 2), TaggedNumber(120 << 2));

    sensor = {};
    // The mask works on the bits of the float: 0xBFC0FFFF becomes 0xBFC00000, which is -1.5.
    sensor.bitmask = 0xFFFF0000;
    block = blockOf(layoutOf(Tag::Float, 4), {0xFF, 0xFF, 0xC0, 0xBF});
    convertBlock(sensor, block);
    EXPECT_EQ(block.cells[0], TaggedNumber(-1.5));
}

TEST(SensorConversion, MasksCellsWithTheSignOfTheMask) {
    // A fraction is cut off before masking. 0x1D & 0x0F is 0xD, whose top bit within the mask
    // makes it -3 for a signed sensor. An empty cell stays empty.
    const std::tuple<LogSensorInfo, TaggedNumber, TaggedNumber> cases[] = {
        {plainSensor(true, 0, 0xFF), 2.75, int64_t(2)},
        {plainSensor(true, 0, 0x0F), uint8_t(0x1D), int8_t(-3)},
        {plainSensor(false, 0, 0x0F), int16_t(-3), int16_t(13)},
        {plainSensor(false, 0, 0xFF), int16_t(-3), int16_t(-3)},
        {plainSensor(true, 0, 0xFF), {}, {}}};
    for (const auto& [sensor, cell, expected] : cases) {
        SampleBlock block = blockOf(layoutOf(Tag::UInt8, 1), {});
        // scaleBlock() starts from the cells, so the block needs no raw bytes.
        block.cells = {cell};
        scaleBlock(sensor, block);
        EXPECT_EQ(partsOf(block.cells[0]), partsOf(expected));
    }
}
