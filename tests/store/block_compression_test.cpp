/*
 * Checks the block compression in both directions: expected bytes for small sources, round trips
 * of random data, and blocks that are damaged or made up. compressed() and restored() wrap the two
 * library calls and cut their buffers to the lengths returned. A bad block must end in an
 * exception, and must not lead to access beyond the buffers.
 */
#include "store/block_compression.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

#include "store/velmora5.h"

namespace {

std::string compressed(const std::string& source) {
    // Leaves 6 bytes more than the source needs; the block is then cut to the length that was
    // written.
    std::string block(source.size() + 6, '?');
    block.resize(VM5_compress(source.data(), block.data(), static_cast<uint32_t>(source.size())));
    return block;
}

/// Restores a block into a buffer of this length.
std::string restored(const std::string& block, size_t length) {
    // The length is the most that may come out. A shorter result is cut to what was restored.
    std::string bytes(length, '?');
    bytes.resize(Velmora5::decompress({reinterpret_cast<const uint8_t*>(block.data()), block.size()},
                                      reinterpret_cast<uint8_t*>(bytes.data()), length));
    return bytes;
}

// Allows zero bytes in a block, at which a plain string literal would end.
std::string hex(const std::string& text) {
    std::string bytes;
    for (size_t at = 0; at < text.size(); at += 2)
        bytes.push_back(static_cast<char>(std::stoi(text.substr(at, 2), nullptr, 16)));
    return bytes;
}

} // namespace

TEST(BlockCompression, WritesTheFormat) {
    const std::string noise = "abcdefghijklmnopq"; // seventeen bytes begin a second group
    // A block starts with 80 if the source follows as it is, or with 40 if it is compressed. Then
    // each group has a 16-bit word, highest bit first, for up to 16 items, where a set bit marks a
    // copy or a run. A copy has 12 bits of distance and 4 bits of length less 3: 001B goes back 1
    // and copies 14. Distance 0 marks a run, with 12 bits of length less 16 and the byte: 00000461
    // is 20 times "a". The longest run is FEF, 4079 + 16 = 4095.
    const struct {
        std::string source, block;
    } cases[] = {
        {"", hex("80")},
        {"a",
         "\x80"
         "a"},
        {"ab",
         "\x80"
         "ab"},
        {std::string(20, 'a'), hex("40"
                                   "8000"
                                   "00000461")},
        {std::string(4095, 'a'), hex("40"
                                     "8000"
                                     "000FEF61")},
        {std::string(4095 + 16, 'a'), hex("40"
                                          "C000"
                                          "000FEF61"
                                          "00000061")},
        // Too short for a run: a byte, then a copy of it.
        {std::string(15, 'a'), hex("40"
                                   "4000"
                                   "61"
                                   "001B")},
        {"abcabcabc", hex("40"
                          "1000"
                          "616263"
                          "0033")},
        {noise, "\x80" + noise},
        {noise + noise, hex("40"
                            "0000") +
                            noise.substr(0, 16) + hex("4000") + "q" + hex("011E")},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(compressed(each.source), each.block) << each.source.size();
        EXPECT_EQ(restored(each.block, each.source.size()), each.source);
    }
}

TEST(BlockCompression, RestoresWhateverWasCompressed) {
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        std::string source;
        const size_t length = round % 10 ? random() % 500 : random() % 200000;
        // Two rounds in three use at most 4 different letters, which gives many copies. One append
        // in about 30 adds up to 4999 equal letters, so some runs have to be split.
        const unsigned letters = 1 + random() % (round % 3 ? 4 : 256);
        while (source.size() < length)
            source.append(random() % 30 ? 1 : random() % 5000, static_cast<char>(random() % letters));
        const std::string block = compressed(source);
        // At worst the source is stored as it is, after the one byte 80.
        ASSERT_LE(block.size(), source.size() + 1);
        ASSERT_EQ(restored(block, source.size()), source) << "round " << round;
    }
}

TEST(BlockCompression, NeverReadsOrWritesPastTheEnds) {
    std::mt19937 random(2);
    for (int round = 0; round < 20000; ++round) {
        // Starts with 40 so that the random rest is read as groups. Two bytes in three are below
        // 4, which makes short distances and runs likely.
        std::string block(random() % 60, '\x40');
        for (size_t at = 1; at < block.size(); ++at)
            block[at] = static_cast<char>(random() % 3 ? random() % 4 : random());
        try {
            restored(block, 100);
        } catch (const quor::LZRW1Exception&) {
            continue; // the sanitizer reports any access beyond the ends
        }
    }
}

TEST(BlockCompression, RefusesDamagedBlocks) {
    // The distance 002 reaches too far when one byte has been restored. The last run has 0x55 + 16
    // = 101 bytes, one more than the 100 allowed.
    const struct {
        const char* fault;
        std::string block;
    } cases[] = {
        {"copies from before the start", hex("40"
                                             "4000"
                                             "61"
                                             "0020")},
        {"ends within a copy", hex("40"
                                   "4000"
                                   "61"
                                   "00")},
        {"ends within a run", hex("40"
                                  "8000"
                                  "000004")},
        {"ends within a group's word", hex("40"
                                           "0000") +
                                           std::string(16, 'x') + "y"},
        {"is longer than told", "\x80" + std::string(101, 'x')},
        {"has a longer run than told", hex("40"
                                           "8000"
                                           "00005561")},
    };
    for (const auto& each : cases)
        EXPECT_THROW(restored(each.block, 100), quor::LZRW1Exception) << "the block " << each.fault;
    // One byte is room enough, as the block of 6 bytes yields just "a" before its copy fails. The
    // C function reports this with its own message.
    uint8_t byte;
    try {
        VM5_decompress(cases[0].block.data(), &byte, 6);
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_STREQ(error.what(), "Corrupted file in Decompress().");
    }
}
