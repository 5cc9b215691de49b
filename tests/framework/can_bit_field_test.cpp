/*
 * Compares bit fields with the frames that the Python package canmatrix produces, for both byte
 * orders, all lengths from 1 to 64 and each start bit where the field fits into 64 bytes. The
 * second test covers what canmatrix is not asked for: fields that reach past either end of the
 * frame, and empty ones.
 */
#include "framework/base/can_bit_field.h"

#include <array>
#include <cstdlib>
#include <fstream>

#include <gtest/gtest.h>

#include "framework/base/hex.h"
#include "support/temporary_folder.h"

using quor::CanBitField;
using quor::CanEndian;

namespace {

/// This program prints the frame that contains a value, for each field of a CAN FD frame.
constexpr const char* framesOfCanmatrix = R"(
import canmatrix
for little in (1, 0):
    for length in range(1, 65):
        value = 0xB5A7C3D1E9F28647 >> 64 - length
        signal = canmatrix.Signal("s", size=length, is_little_endian=bool(little), is_signed=False)
        frame = canmatrix.Frame("f", size=64, signals=[signal])
        for start in range(512):
            signal.set_startbit(start, bitNumbering=1)
            if signal.start_bit + length <= 512:
                lowest = signal.get_startbit(bit_numbering=1, start_little=True)
                print(little, start, length, lowest, value, frame.signals_to_bytes({"s": value}).hex())
)";

} // namespace

TEST(CanBitFields, HoldTheBitsThatCanmatrixSets) {
    const TemporaryFolder folder;
    // The temporary stream is closed at the end of this statement, so the script is complete on
    // disk before Python starts.
    std::ofstream(folder.path / "frames.py") << framesOfCanmatrix;
    const std::string command = "cd '" + folder.path.string() + "' && /usr/bin/python3 frames.py > frames";
    ASSERT_EQ(std::system(command.c_str()), 0);

    std::ifstream frames(folder.path / "frames");
    int isLittle = 0, start = 0, length = 0, lowest = 0, count = 0;
    uint64_t value = 0;
    for (std::string expected; frames >> isLittle >> start >> length >> lowest >> value >> expected;
         ++count) {
        const auto field =
            CanBitField::fromDbcStartBit(start, length, isLittle ? CanEndian::Little : CanEndian::Big);
        std::array<uint8_t, CanBitField::fdBytes> frame{};
        // The frame starts out as zeros and is compared whole, so a bit set outside the field
        // shows as well.
        field.write(frame, value);
        ASSERT_EQ(quor::toHex(frame), expected) << start << " " << length << " " << isLittle;
        ASSERT_EQ(field.read(frame), value);
        ASSERT_EQ(field.offset, lowest);
        ASSERT_EQ(field.dbcStartBit(), start);
        ASSERT_TRUE(field.fitsIn(CanBitField::fdBytes));

        // All ones, cut to the length of the field, leave exactly the bits of its mask set in the
        // frame.
        field.write(frame, ~uint64_t(0));
        const CanBitField::Mask mask = field.mask();
        ASSERT_EQ(int(mask.count()), length);
        for (int bit = 0; bit < length; ++bit) ASSERT_TRUE(mask[field.position(bit)]);
        for (int byte = 0; byte < CanBitField::fdBytes; ++byte)
            ASSERT_EQ(field.bitsInByte(byte), frame[byte]);
    }
    // A length n has 513 - n start bits, which summed over 1 to 64 and doubled gives 61504.
    // Without this check, an empty or shortened list of frames would pass.
    EXPECT_EQ(count, 2 * (64 * 513 - 64 * 65 / 2));
}

TEST(CanBitFields, LeaveOutWhatLiesOutsideTheFrame) {
    // A big-endian field grows towards earlier bytes, so only its lowest four bits lie in byte 0
    // and 0x05 becomes 0x35. The little-endian one ends at bit 28 and needs four bytes. Bits
    // outside are dropped on writing and read as zero.
    const CanBitField before{4, 16, CanEndian::Big};
    const CanBitField behind{12, 16, CanEndian::Little};
    std::array<uint8_t, 2> frame{0x05, 0x0A};
    before.write(frame, 0xFFF3);
    behind.write(frame, 0xFFF6);
    EXPECT_EQ(frame, (std::array<uint8_t, 2>{0x35, 0x6A}));
    EXPECT_EQ(before.read(frame), 3u);
    EXPECT_EQ(before.mask(), CanBitField::Mask(0xF0));
    EXPECT_FALSE(before.fitsIn(8));
    EXPECT_FALSE(behind.fitsIn(3));
    EXPECT_TRUE(behind.fitsIn(4));
    EXPECT_EQ((CanBitField{508, 65535}).mask().count(), 4u);
    EXPECT_TRUE((CanBitField{8, 0}).mask().none());
    // The fields lie 64 bits apart and would coincide if positions wrapped around at a 64-bit
    // word.
    EXPECT_FALSE((CanBitField{64, 8}).overlaps({0, 8}));
}
