/*
 * Checks that a code and its size survive packing into 16, 24 and 32 bits, and that values too
 * large for a form are reported.
 */
#include "framework/base/ecu_com_code.h"

#include <gtest/gtest.h>

using quor::EcuComCode;

// 0x7F12 has size 1 like 0x0005, so the short form must be remembered for to16 to rebuild it.
TEST(EcuComCode, IsPackedAndUnpacked) {
    const struct {
        uint16_t packed;
        uint32_t code;
        unsigned size;
    } cases[] = {{0x2005, 5, 2}, {0x0005, 5, 1}, {0, 0, 0}, {0x7F12, 0x12, 1}};
    for (const auto& [packed, code, size] : cases) {
        const EcuComCode unpacked = EcuComCode::from16(packed);
        EXPECT_EQ(unpacked.code, code);
        EXPECT_EQ(unpacked.size(), size);
        EXPECT_EQ(unpacked.to16(), packed);
    }
    EXPECT_TRUE(EcuComCode::from16(0x7F12).isShort());
    EXPECT_FALSE(EcuComCode::from16(0xFF12).isShort());
    for (const uint32_t packed : {0xE7FFFFFFu, 0x05123456u, 0x20000001u})
        EXPECT_EQ(EcuComCode::from32(packed).to32(), packed);
    EXPECT_EQ(EcuComCode::from24(0xE51234).to24(), 0xE51234u);
}

TEST(EcuComCode, TellsWhatDoesNotFit) {
    EcuComCode code{0x12345};
    EXPECT_TRUE(code.setSize(2));
    EXPECT_TRUE(code.fits16());
    // The low 13 bits of 0x12345 are 0x345, and 0x2000 marks size 2.
    EXPECT_EQ(code.to16(), 0x2345);
    EXPECT_TRUE(code.setSize(8));
    EXPECT_FALSE(code.fits16());
    // A refused size leaves the former one in place.
    EXPECT_FALSE(code.setSize(6));
    EXPECT_EQ(code.size(), 8u);
    EXPECT_FALSE(EcuComCode{0x1000000}.fits32());
}
