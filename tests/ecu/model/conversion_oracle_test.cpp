// Python creates random cases with their results. The model's results must be the same in every bit.

#include <sstream>

#include <gtest/gtest.h>

#include "ecu/model/test_definition.h"
#include "ecu/python.h"

using namespace quorcom;

namespace {

/// Prints for each case: type, order, mask, shift, memory, the number in it, another number, and the memory
/// after that one has been written.
constexpr const char* layoutCases = R"(
import random, struct
random.seed(1)
def ordered(memory, order):
    if order > 2: memory = bytes(memory[place ^ 1] for place in range(len(memory)))
    return memory[::-1] if order % 2 == 0 else memory
for _ in range(20000):
    size = random.choice([1, 2, 3, 4, 8])
    order = random.randint(1, 2 if size % 2 else 4)
    memory, other = random.randbytes(size), random.randbytes(size)
    mask = shift = 0
    if size >= 4 and random.random() < 0.2:
        tag, letter = 0x40 | size, '<f' if size == 4 else '<d'
        numbers = [random.uniform(-1, 1) * 10.0 ** random.randint(-30, 30) for _ in range(2)]
        memory, after = (ordered(struct.pack(letter, number), order) for number in numbers)
        old, new = (int.from_bytes(struct.pack(letter, number), 'little') for number in numbers)
    elif random.random() < 0.3:
        tag, after = size | random.choice([0, 0x80]), other
        old, new = (int.from_bytes(ordered(each, order), 'little', signed=tag > 0x80) for each in (memory, other))
    else:
        tag = size | random.choice([0, 0x80])
        place = random.randrange(8 * size)
        field = random.getrandbits(8 * size - place) | 1
        lowest = random.randint(0, 8 * size - field.bit_length())
        mask, shift = field << lowest, place - lowest
        whole, fresh = (int.from_bytes(ordered(each, order), 'little') for each in (memory, other))
        old, new = ((each >> place & field) << lowest for each in (whole, fresh))
        if tag > 0x80: old, new = (each - (each >> mask.bit_length() - 1 << mask.bit_length()) for each in (old, new))
        after = ordered((whole & ~(field << place) | fresh & field << place).to_bytes(size, 'little'), order)
    print(tag, order, mask, shift, int.from_bytes(memory, 'little'), old % 2**64, new % 2**64, int.from_bytes(after, 'little'))
)";

/// Prints for each case: reciprocal, fraction; then tag and payload of scale, offset, denominator, a raw
/// number, its physical value, another value and its raw number.
constexpr const char* conversionCases = R"(
import random
import numpy as np
random.seed(2)
np.seterr(all='ignore')
f32, f64, i64 = np.float32, np.float64, np.int64
def text(number, tag=0x84):
    if number is None: return '0 0'
    if type(number) is f64: return f'72 {number.view(np.uint64)}'
    if type(number) is f32: return f'68 {number.view(np.uint32)}'
    return f'{tag} {int(number) % 2**64}'
def term():
    kind = random.choice([f64, f64, f32, i64])
    return kind(random.choice([-1, 1]) * (random.randint(2, 99) if kind is i64 else random.uniform(0.01, 50)))
def alike(*numbers):
    return next((kind for kind in (f64, f32) if kind in map(type, numbers)), i64)
def apply(operation, left, right):
    kind = alike(left, right)
    if operation is np.divide and kind is i64: return (left - np.fmod(left, right)) // right
    return operation(left.astype(kind), right.astype(kind))
def rounded(number):
    whole = np.trunc(number)
    return type(number)(whole + np.sign(number) * (abs(number - whole) >= 0.5) + 0)
for _ in range(30000):
    tag = random.choice([1, 2, 3, 4, 8, 0x81, 0x82, 0x83, 0x84, 0x88, 0x44, 0x48])
    bits, floating = 8 * (tag & 15), {0x44: f32, 0x48: f64}.get(tag)
    low, high = (-2 ** (bits - 1), 2 ** (bits - 1) - 1) if tag & 0x80 else (0, 2 ** bits - 1)
    raw = floating(random.uniform(-1e6, 1e6)) if floating else (np.uint64 if tag == 8 else i64)(random.randint(low, high))
    scale, offset, denominator = term(), term(), random.choice([None, term()])
    reciprocal, fraction = random.random() < 0.25, random.random() < 0.7
    if reciprocal and type(offset) is i64 and not floating: offset = f64(offset + 0.5)
    value = f64(random.uniform(-1, 1) * 10.0 ** random.randint(-3, 22))
    doubles = i64 not in (type(scale), type(offset)) and (reciprocal or denominator is None)
    s, o = (f64(scale), f64(offset)) if doubles else (scale, offset)
    if reciprocal:
        physical, back = apply(np.divide, s, apply(np.add, raw, o)), s.astype(f64) / value - f64(o)
    else:
        physical, back = apply(np.multiply, s, raw), value - f64(o)
        if denominator is not None: physical, back = apply(np.divide, physical, denominator), back * f64(denominator)
        physical, back = apply(np.add, physical, o), back / f64(s)
    if not fraction and type(physical) is not i64: physical = rounded(physical)
    back = floating(back) if floating else min(max(int(rounded(back)), low), high)
    print(int(reciprocal), int(fraction), *map(text, (scale, offset, denominator)), text(raw, tag), text(physical), text(value), text(back, tag))
)";

// Takes one number as two decimal fields, tag first and payload second. Floating values travel as
// their bit pattern, so no digits are lost in the text: a double arrives as 72, which is 0x48,
// followed by its 64 bits as an integer. An absent denominator arrives as "0 0".
TaggedNumber nextNumber(std::istream& fields) {
    uint32_t tag = 0;
    uint64_t payload = 0;
    fields >> tag >> payload;
    return {payload, TaggedNumber::Tag(tag)};
}

// Makes comparisons strict. Comparing the numbers themselves would let equal values of different
// types pass, as other tests rely on when they compare a double with an int; the pair also tells
// 0.0 from -0.0.
std::pair<unsigned, uint64_t> bitsOf(const TaggedNumber& number) {
    return {number.tag, number.payload};
}

class ConversionOracle : public testing::Test, protected TestDefinition {};

} // namespace

// Each case puts given bytes into memory, reads them through the option's layout, writes a second
// number through the same layout and compares the whole memory again. The script seeds its
// generator, so a failing line comes up again in the next run.
TEST_F(ConversionOracle, PythonReadsAndWritesTheSameBytes) {
    Option& option = addOption(TaggedNumber::UInt8);
    const auto lines = linesOfPython(layoutCases);
    // Without this check a script that ended early would leave fewer cases, or none, and the loop
    // would pass.
    ASSERT_EQ(lines.size(), 20000U);
    for (const std::string& line : lines) {
        uint32_t tag = 0, order = 0;
        // Signed, since the script prints the field's place in memory minus its place in the mask.
        // A field at bit 2 of memory and bit 5 of the mask has shift -3.
        int16_t shift = 0;
        // Memory is printed as an integer whose lowest byte is the first one, whatever the byte
        // order under test: the bytes 01 02 arrive as 513.
        uint64_t mask = 0, before = 0, stored = 0, written = 0, after = 0;
        std::istringstream(line) >> tag >> order >> mask >> shift >> before >> stored >> written >> after;
        // The tag also supplies the size, sign and floating flag for the storage below, so number
        // and layout agree.
        const TaggedNumber number(written, TaggedNumber::Tag(tag));
        const DataRef place{0x10, number.byteSize()};
        option.setStorage(
            {place, number.isSigned(), number.isFloating(), quor::ByteOrder(order), mask, shift});
        // Goes straight to the calibration, past the option's order, mask and shift; otherwise an
        // error in the layout could cancel itself out between writing and reading.
        calibration.writeRawMasked(place, {before, place.size}, {}, keepState);
        // Negative numbers arrive modulo 2^64, so -1 must carry 64 set bits in the payload even
        // when its type has one byte.
        ASSERT_EQ(bitsOf(option.readRaw({}, nullptr).value), std::pair(tag, stored)) << line;
        ASSERT_TRUE(option.writeRaw(number, {}, keepState, nullptr)) << line;
        // Covers the bits outside the mask too, which the write must keep: setting a one-bit field
        // at bit 2 turns 0xA3 into 0xA7.
        ASSERT_EQ(calibration.readRaw(place).value.bytes, after) << line;
    }
}

TEST_F(ConversionOracle, NumpyConvertsAlike) {
    const auto lines = linesOfPython(conversionCases);
    ASSERT_EQ(lines.size(), 30000U);
    for (const std::string& line : lines) {
        std::istringstream fields(line);
        Scaling scaling;
        fields >> scaling.reciprocal >> scaling.fraction;
        TaggedNumber raw, physical, value, rawOfValue;
        // The pointers stand in the order in which the script prints its fields; changing one side
        // alone would assign numbers to the wrong members.
        for (TaggedNumber* number :
             {&scaling.scale, &scaling.offset, &scaling.denominator, &raw, &physical, &value, &rawOfValue})
            *number = nextNumber(fields);
        // The raw number's tag chooses the option's type, so integers of each size as well as both
        // floating types get their turn.
        const Option& option = addOption(raw.tag, scaling);
        // The result's type is compared along with its value. Without the fraction flag, floating
        // results are rounded with halves away from zero, so 7.5 becomes 8 and -7.5 becomes -8.
        ASSERT_EQ(bitsOf(option.toPhysical(raw, {}, nullptr)), bitsOf(physical)) << line;
        // The way back is computed in double, and for integer types it is rounded and limited to
        // what they hold: with scale 2 and offset 10, 1000 gives 495, which a UInt8 stores as 255.
        ASSERT_EQ(bitsOf(option.toRaw(value, {}, nullptr)), bitsOf(rawOfValue)) << line;
    }
}
