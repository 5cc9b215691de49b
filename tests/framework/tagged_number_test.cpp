/*
 * Checks a number that carries its type as a tag beside a 64-bit payload: conversion, comparison,
 * arithmetic, stepping and interpolation. Most results go through isExactly, because the == of
 * these numbers compares values across types and would accept the right value with the wrong tag.
 * In the conversion table the tag of the expected number is also the target of the conversion.
 */
#include "framework/base/tagged_number.h"

#include <limits>

#include <gtest/gtest.h>

using quor::absolute;
using quor::inverseLerp;
using quor::lerp;
using quor::TaggedNumber;
using Tag = TaggedNumber::Tag;

namespace {

// Succeeds if the numbers are equal, and of the same type.
testing::AssertionResult isExactly(const TaggedNumber& number, const TaggedNumber& expected) {
    // Both parts count: the integer 3 and the double 3.0 have the same value but different tags,
    // so they fail here.
    if (number.tag == expected.tag && number.payload == expected.payload) return testing::AssertionSuccess();
    return testing::AssertionFailure() << std::hex << number.payload << " of type " << number.tag
                                       << " instead of " << expected.payload << " of type " << expected.tag;
}

constexpr uint64_t highestBit = uint64_t{1} << 63;

} // namespace

TEST(TaggedNumber, ConvertsByValueAndCutsToTheSize) {
    // Fractions are cut first, then the bits that don't fit: 300.7 becomes 300, which is 256 + 44,
    // and leaves 44 in eight bits. The ComCode cases are repacked instead of cut: 0x04012345 holds
    // 0x04000000, which turns into 0x2000, and of the rest 0x12345 the low 13 bits, 0x0345,
    // remain.
    const struct {
        TaggedNumber number;
        TaggedNumber converted;
    } cases[] = {
        {300.7, int8_t{44}},
        {-1.0, uint16_t{65535}},
        {0.5, true},
        {1e300, std::numeric_limits<int64_t>::min()},
        {std::numeric_limits<double>::quiet_NaN(), int32_t(std::numeric_limits<int32_t>::min())},
        {0x1p63, highestBit},
        {-2.5, uint64_t(-2)},
        {int16_t{-3}, -3.0},
        {int8_t{-3}, uint64_t(-3)},
        {uint64_t{1} << 40, uint32_t{0}},
        {-1, TaggedNumber(~uint64_t{0}, Tag::Int24)},
        {0x1800000, TaggedNumber(0x800000, Tag::Int24)},
        {1.5f, 1.5},
        {TaggedNumber(0x2005, Tag::ComCode16), TaggedNumber(0x00020005, Tag::ComCode24)},
        {TaggedNumber(0x04012345, Tag::ComCode32), TaggedNumber(0x2345, Tag::ComCode16)},
        {7, TaggedNumber(7, Tag::None)},
    };
    for (const auto& [number, converted] : cases)
        EXPECT_TRUE(isExactly(number.convertedTo(converted.tag), converted));
    // Half is no target for a conversion: the integer comes back with its old tag and payload.
    EXPECT_TRUE(isExactly(TaggedNumber(7).convertedTo(Tag::Half), 7));
}

TEST(TaggedNumber, ComparesAcrossTypes) {
    // Read as signed, 2^63 would be negative; with both read as unsigned, -1 would be the largest
    // number. Neither reading may decide the order.
    EXPECT_GT(TaggedNumber(highestBit), TaggedNumber(int64_t{-1}));
    EXPECT_FALSE(TaggedNumber(highestBit) < TaggedNumber(int64_t{-1}));
    EXPECT_LT(TaggedNumber(int64_t{-1}), TaggedNumber(uint32_t{0}));
    // Against a double the integer is compared as a double, and 2^53 + 1 rounds to 2^53.
    EXPECT_EQ(TaggedNumber((uint64_t{1} << 53) + 1), TaggedNumber(0x1p53));
    EXPECT_EQ(TaggedNumber(), TaggedNumber(0.0));
    EXPECT_EQ(TaggedNumber(0x2005, Tag::ComCode16), TaggedNumber(0x20005, Tag::ComCode24));
    const TaggedNumber nothing = TaggedNumber::quietNaN();
    // NaN has no order, so >= can't be computed as the opposite of <.
    EXPECT_FALSE(nothing == nothing || nothing < nothing || nothing >= nothing);
    EXPECT_TRUE(nothing.isInvalid());
    EXPECT_FALSE(TaggedNumber(0).isInvalid());
}

TEST(TaggedNumber, ComputesInTheTypeOfTheLeftNumberUnlessTheRightIsFloating) {
    const TaggedNumber small = uint8_t{250};
    const TaggedNumber ten = uint8_t{10};
    EXPECT_TRUE(isExactly(small + ten, TaggedNumber(260, Tag::UInt8)));
    EXPECT_TRUE(isExactly(small - 0.5, 249.5));
    EXPECT_TRUE(isExactly(small * 2.0f, 500.0f));
    EXPECT_TRUE(isExactly(TaggedNumber(1.5) * 2.0f, 3.0));
    EXPECT_TRUE(isExactly(TaggedNumber(1.5f) * int8_t{-2}, -3.0f));
    EXPECT_TRUE(isExactly(TaggedNumber(-8) / 3, -2));
    // An unsigned divisor makes the division unsigned: 2^64 - 8 is halved to 2^63 - 4, though the
    // tag stays that of the left number.
    EXPECT_TRUE(isExactly(TaggedNumber(-8) / 2u, TaggedNumber((uint64_t(0) - 8) / 2, Tag::Int32)));
    EXPECT_TRUE(isExactly(TaggedNumber(8) / 0, 0));
    const TaggedNumber lowest = std::numeric_limits<int64_t>::min();
    // The true quotient 2^63 doesn't fit into int64_t, and the plain C++ division would be
    // undefined.
    EXPECT_TRUE(isExactly(lowest / -1, lowest));
    EXPECT_TRUE(isExactly(TaggedNumber(5, Tag::ComCode16) + 1, uint16_t{6}));
    EXPECT_TRUE(isExactly(-ten, TaggedNumber(uint64_t(-10), Tag::Int8)));
    EXPECT_TRUE(isExactly(absolute(-3), 3));
    // The shift count is taken modulo 64, so 65 shifts by 1. The sign is kept here, while the
    // unsigned number below is filled up with zeros.
    EXPECT_TRUE(isExactly(TaggedNumber(-8) >> 65, -4));
    EXPECT_TRUE(isExactly(TaggedNumber(highestBit) >> 63, uint64_t{1}));
}

TEST(TaggedNumber, StepsStopAtTheLimitsOfTheType) {
    EXPECT_TRUE(isExactly(TaggedNumber(uint8_t{250}).stepped(10), uint8_t{255}));
    EXPECT_TRUE(isExactly(TaggedNumber(int8_t{-120}).stepped(-10), int8_t{-128}));
    EXPECT_TRUE(isExactly(TaggedNumber(int64_t{5}).stepped(-1), int64_t{4}));
    // The sum would wrap around in 64 bits, so the limit has to be noticed before or without
    // adding.
    EXPECT_TRUE(
        isExactly(TaggedNumber(~uint64_t{0}).stepped(std::numeric_limits<int64_t>::max()), ~uint64_t{0}));
    EXPECT_TRUE(isExactly(TaggedNumber(0, Tag::UInt24).stepped(1 << 30), TaggedNumber::highest(Tag::UInt24)));
    // Two steps move 50.0 by 1, so a step of a floating number isn't simply 1.
    EXPECT_TRUE(isExactly(TaggedNumber(50.0).stepped(2), 51.0));
}

TEST(TaggedNumber, InterpolatesLongIntegersExactly) {
    // As a double, the upper end would round to 2^64 and the middle to 2^63, one too many.
    EXPECT_TRUE(isExactly(lerp(uint64_t{0}, ~uint64_t{0}, 0.5), highestBit - 1));
    EXPECT_TRUE(isExactly(lerp(int64_t{10}, int64_t{-10}, 0.25), int64_t{5}));
    EXPECT_TRUE(isExactly(lerp(0, 10, 0.25), 2.5));
    EXPECT_DOUBLE_EQ(lerp(0.0, 4e24, 0.25).toDouble(), 1e24);
    const uint64_t base = uint64_t{1} << 60;
    // Near 2^60 neighbouring doubles are 256 apart, so all three numbers would become the same
    // double and the quotient 0/0.
    EXPECT_DOUBLE_EQ(inverseLerp(base + 1, base, base + 4), 0.25);
    EXPECT_DOUBLE_EQ(inverseLerp(highestBit, uint64_t{0}, ~uint64_t{0}), 0.5);
    EXPECT_DOUBLE_EQ(inverseLerp(2.5, 0, 10), 0.25);
    // An empty range gives 0 instead of a division by zero.
    EXPECT_EQ(inverseLerp(7, 3, 3), 0);
}

TEST(TaggedNumber, WholeNumbersFindTheSmallestUsualType) {
    // 3e9 is too large for int32_t but fits into uint32_t; -3e9 needs 64 bits, and 2^63 fits only
    // unsigned. 3.5 keeps its type, and the call returns false.
    const struct {
        TaggedNumber number;
        TaggedNumber fitted;
    } cases[] = {
        {3.0, 3}, {3e9, 3'000'000'000u}, {-3e9, int64_t{-3'000'000'000}}, {0x1p63, highestBit}, {3.5, 3.5}};
    for (const auto& [number, expected] : cases) {
        TaggedNumber fitted = number;
        EXPECT_EQ(fitted.fitIntegerTag(), expected.tag != Tag::Double);
        EXPECT_TRUE(isExactly(fitted, expected));
    }
}
