#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <stdexcept>

#include "store/velmora5.h"

namespace quor {

/// Thrown when a compressed block is damaged, or restores more bytes than the caller allows.
class VM5_API LZRW1Exception : public std::runtime_error {
  public:
    LZRW1Exception() : std::runtime_error("Corrupted file in Decompress().") {}
};

} // namespace quor

namespace Velmora5 {

// A block begins with a flag. After 0x80, the source's bytes follow uncompressed. After 0x40, groups of up to
// 16 items follow. Each group begins with a big-endian word: its bits, from the highest down, tell which
// items are packed. Other items are plain bytes. A packed item is
// - a copy of earlier output in 2 big-endian bytes: 12 bits for the distance back, 4 for the length less 3;
// - or a run of one byte in 4 bytes: 12 zero bits, 12 bits for the length less 16, and the byte.

/// Writes the compressed block and returns its length. The destination needs room for 6 bytes more than the
/// source has.
uint64_t compress(std::span<const uint8_t> source, uint8_t* destination);
/// Decompresses a block and returns the number of restored bytes. Throws quor::LZRW1Exception if the block is
/// damaged, or restores more bytes than `capacity`.
uint64_t decompress(std::span<const uint8_t> block, uint8_t* destination,
                    uint64_t capacity = std::numeric_limits<uint64_t>::max());

} // namespace Velmora5
