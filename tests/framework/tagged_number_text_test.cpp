/*
 * Reads texts into tagged numbers, writes numbers as decimal, hexadecimal or binary text, and
 * checks the masks that reorder bytes.
 */
#include "framework/base/tagged_number_text.h"

#include <gtest/gtest.h>

using namespace quor;
using Number = TaggedNumber;

TEST(TaggedNumberText, IsReadWithItsType) {
    // Whole decimals stay doubles below 2^48 in size: 281474976710655 is 2^48 - 1, and one more
    // gets a 64-bit integer type. A prefix such as @2i: gives size and kind; an unknown one yields
    // the default number, like an unreadable text.
    const struct {
        const char* text;
        Number number;
    } cases[] = {
        {"", {}},
        {"lap", {}},
        {"123", 123.0},
        {"-2.5e1", -25.0},
        {"300000000000000", uint64_t{300'000'000'000'000}},
        {"-281474976710656", int64_t{-281'474'976'710'656}},
        {"281474976710655", 281'474'976'710'655.0},
        {"0xFF", uint32_t{255}},
        {"0x100000000", uint64_t{0x100000000}},
        {"@4u:0x10", uint32_t{16}},
        {"@2i:-7", int16_t{-7}},
        {"@8f:0x3FF0000000000000", 1.0},
        {"@2x:5", {}},
        {"@5u:5", {}},
    };
    for (const auto& [text, number] : cases) {
        const Number read = parseTaggedNumber(text);
        EXPECT_EQ(read.tag, number.tag) << text;
        EXPECT_EQ(read.payload, number.payload) << text;
    }
}

TEST(TaggedNumberText, IsWrittenInThreeBases) {
    EXPECT_EQ(toText(2.5), "2.5");
    EXPECT_EQ(toText(3.0), "3");
    EXPECT_EQ(toText(int8_t{-3}), "-3");
    EXPECT_EQ(integerText(uint16_t{10}, 16), "0x000A");
    // The digits are padded to the size of the type, but a negative number shows its whole
    // sign-extended payload.
    EXPECT_EQ(integerText(int16_t{-1}, 16), "0xFFFFFFFFFFFFFFFF");
    EXPECT_EQ(integerText(uint8_t{5}, 2), "0b00000101");
}

TEST(TaggedNumberText, OrdersBytesOfEverySize) {
    // Each byte of the mask holds the index of a source byte, beginning with the lowest; the bytes
    // beyond the size are FF.
    EXPECT_EQ(byteOrderPermutation(ByteOrder::Little, 4), 0xFFFFFFFF03020100);
    EXPECT_EQ(byteOrderPermutation(ByteOrder::Big, 4), 0xFFFFFFFF00010203);
    EXPECT_EQ(byteOrderPermutation(ByteOrder::Big, 8), 0x0001020304050607);
    EXPECT_EQ(byteOrderPermutation(ByteOrder::LittleOfSwappedPairs, 2), 0xFFFFFFFFFFFF0001);
    EXPECT_EQ(byteOrderPermutation(ByteOrder::BigOfSwappedPairs, 4), 0xFFFFFFFF01000302);
}
