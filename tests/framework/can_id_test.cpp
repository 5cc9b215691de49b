/*
 * Checks how CAN identifiers are read from text, written as text and judged valid. An identifier
 * is a 32-bit value in which 0x20000000 marks the extended kind, so 0x18DAF110 is held as
 * 0x38DAF110.
 */
#include "framework/base/can_id.h"

#include <gtest/gtest.h>

using quor::CanId;
using quor::CanIdFormat;
using quor::CanIdKind;

TEST(CanId, ReadsTheTextsOfFiles) {
    // More than three digits make an identifier extended, even if leading zeros are the reason:
    // #07E8 is extended and #7E8 is not. #FFF is extended as well, because it exceeds the 11 bits
    // of a standard one.
    const struct {
        const char* text;
        std::optional<CanId> id;
    } cases[] = {
        {"#7E8", CanId(0x7E8)},
        {" #1A0\t", CanId(0x1A0)},
        {"#18DAF110", CanId(0x38DAF110)},
        {"0x1a0", CanId(0x1A0)},
        {"#07E8", CanId(0x200007E8)},
        {"#00001A0", CanId(0x200001A0)},
        {"#FFF", CanId::extended(0xFFF)},
        {"7E8", {}},
        {"#XYZ", {}},
        {"#4zz", {}},
        {"#1000001A0", {}},
        {"#", {}},
        {"", {}},
    };
    for (const auto& each : cases) EXPECT_EQ(quor::parseCanIdText(each.text), each.id) << each.text;
    for (const uint32_t bits : {0u, 0x1A0u, 0x200001A0u, 0x3FFFFFFFu})
        EXPECT_EQ(quor::parseCanIdText(quor::formatCanIdText(CanId(bits))), CanId(bits));
    // Eight digits are written for an extended identifier, as #1A0 would be read back as a
    // standard one.
    EXPECT_EQ(quor::formatCanIdText(CanId(0x200001A0)), "#000001A0");
}

TEST(CanId, IsShownAndTypedInThreeFormats) {
    // The register format moves a standard identifier up by 5 bits (0x1A becomes 0x340) and an
    // extended one by 3.
    const struct {
        CanId id;
        CanIdFormat format;
        const char* text;
    } cases[] = {
        {CanId::standard(0x1A), CanIdFormat::Hexadecimal, "0x01A"},
        {CanId::extended(0x1A), CanIdFormat::Hexadecimal, "0x0000001A"},
        {CanId::standard(0x1A), CanIdFormat::Decimal, "26"},
        {CanId::extended(0x18DAF110), CanIdFormat::Decimal, "417001744"},
        {CanId::standard(0x1A), CanIdFormat::Register, "0x0340"},
        {CanId::extended(0x18DAF110), CanIdFormat::Register, "0xC6D78880"},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(quor::formatCanId(each.id, each.format), each.text);
        const CanIdKind kind = each.id.isExtended() ? CanIdKind::Extended : CanIdKind::Standard;
        EXPECT_EQ(quor::parseCanId(each.text, kind, each.format), each.id) << each.text;
    }
    // The prefix 0x outweighs the decimal format.
    EXPECT_EQ(quor::parseCanId("0x1A", CanIdKind::Standard, CanIdFormat::Decimal), CanId(0x1A));
    EXPECT_FALSE(quor::parseCanId("ID", CanIdKind::Standard));
}

TEST(CanId, KnowsWhatAFrameCanBear) {
    for (const uint32_t bits : {0u, 0x7FFu, 0x20000000u, 0x3FFFFFFFu})
        EXPECT_TRUE(CanId(bits).isValid()) << bits;
    // 0x800 needs a twelfth bit without being marked as extended, and the others have bits set
    // above the mark.
    for (const uint32_t bits : {~0u, 0x800u, 0x40000001u, 0x80000001u})
        EXPECT_FALSE(CanId(bits).isValid()) << bits;
    EXPECT_FALSE(CanId::none().isExtended());
}
