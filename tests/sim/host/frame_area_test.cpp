/*
 * Builds small shared memory images byte by byte, damages one place at a time and counts what
 * SimulatorFrameArea still reads. The picture and the buttons are judged apart, so one can be lost
 * while the other stays.
 */
#include "sim/host/frame_area.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <fstream>

namespace {

/// A shared memory with one button, and with a picture of 2 x 2 pixels at its very end.
struct SharedBytes {
    SharedBytes() {
        // Offsets count from the place where they are stored: 56 - 16 at place 16 leads to the
        // picture at 56.
        put<uint32_t>(8, 1).put<int64_t>(16, 56 - 16).put<int64_t>(24, 1).put<int64_t>(32, 40 - 32);
        put<uint32_t>(40, 1).put<uint16_t>(48, 30).put<uint16_t>(56, 2).put<uint16_t>(58, 2).put<uint16_t>(60,
                                                                                                           8);
    }

    template <class Number>
    SharedBytes& put(size_t place, Number number) {
        std::memcpy(&bytes[place], &number, sizeof number);
        return *this;
    }

    /// Returns how many pictures and how many buttons can be read.
    std::pair<int, int> read(size_t size = 84) const {
        const std::string name = "varneth-frames-" + std::to_string(getpid());
        std::ofstream("/dev/shm/" + name) << bytes.substr(0, size);
        SimulatorFrameArea area(name);
        int pictures = 0;
        // The second turn must find nothing new, or the count would be 2.
        for (int turn = 0; turn < 2; ++turn) area.readNewPicture([&](const auto&) { ++pictures; });
        return {pictures, int(area.touchButtons().size())};
    }

    std::string bytes = std::string(84, '\0');
};

TEST(FrameAreas, TakeNothingThatLiesOutsideTheMemory) {
    EXPECT_EQ(SharedBytes().read(), std::pair(1, 1));
    EXPECT_EQ(SharedBytes().read(83), std::pair(0, 1));
    EXPECT_EQ(SharedBytes().read(39), std::pair(0, 0));
    for (const uint8_t slot : {1, 2, 255}) EXPECT_EQ(SharedBytes().put(12, slot).read(), std::pair(0, 1));
    // A row of 2 pixels with 4 bytes each needs 8 bytes, so 7 is too few.
    EXPECT_EQ(SharedBytes().put<uint16_t>(60, 7).read(), std::pair(0, 1));
    // Times 12 bytes for a button, this count is 2^32 + 8, which would pass as 8 in 32 bits.
    EXPECT_EQ(SharedBytes().put<uint32_t>(40, 0x15555556).read(), std::pair(1, 0));
    // In turn these are misaligned, before the start, past the end, and too large to add either
    // way.
    for (const int64_t offset : {int64_t{1}, int64_t{-33}, int64_t{66}, INT64_MAX, INT64_MIN})
        EXPECT_EQ(SharedBytes().put(16, offset).put(32, offset).read(), std::pair(0, 0)) << offset;
}

} // namespace
