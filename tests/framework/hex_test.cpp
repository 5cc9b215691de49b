/*
 * Checks hexadecimal text in both directions: writing has a function for each case, reading takes
 * mixed case, and 30 digits or a stray g give no value.
 */
#include "framework/base/hex.h"

#include <numeric>

#include <gtest/gtest.h>

TEST(Hex, WritesAndReadsBytes) {
    const uint8_t bytes[] = {0x0A, 0xFF};
    EXPECT_EQ(quor::toHex(bytes), "0aff");
    EXPECT_EQ(quor::toHexUpper(bytes), "0AFF");

    std::array<uint8_t, 16> counted;
    std::iota(counted.begin(), counted.end(), 0);
    EXPECT_EQ(quor::toHex16(counted), "000102030405060708090a0b0c0d0e0f");
    EXPECT_EQ(quor::fromHex16("000102030405060708090A0b0C0d0e0F"), counted);
    EXPECT_FALSE(quor::fromHex16("000102030405060708090a0b0c0d0e"));
    EXPECT_FALSE(quor::fromHex16("000102030405060708090a0b0c0d0e0g"));
}
