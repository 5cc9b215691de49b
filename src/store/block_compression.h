#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <stdexcept>

#include "store/velmora5.h"

namespace quor {

/// A compressed block is damaged, or larger than told.
class VM5_API LZRW1Exception : public std::runtime_error {
  public:
    LZRW1Exception() : std::runtime_error("Corrupted file in Decompress().") {}
};

} // namespace quor

namespace Velmora5 {

// A block begins with a flag. 0x80: the bytes follow as they were. 0x40: groups of up to 16 items follow,
// each behind a big-endian word whose bits tell, from the highest down, which items aren't plain bytes. Those
// are
// - 2 bytes, big-endian: 12 bits for how far back in the output to copy from, 4 bits for the length less 3;
// or
// - 4 bytes, of which the first 12 bits are 0: 12 bits for the length less 16 of a run, and the repeated
// byte.

/// Writes the block, which takes at most one byte more than the source, and answers its length. On its way it
/// may use 6 bytes more than the source has.
uint64_t compress(std::span<const uint8_t> source, uint8_t* destination);
/// Restores what a block was made of, at most so many bytes, and answers their number. Throws
/// quor::LZRW1Exception.
uint64_t decompress(std::span<const uint8_t> block, uint8_t* destination,
                    uint64_t capacity = std::numeric_limits<uint64_t>::max());

} // namespace Velmora5
