#pragma once

#include <bit>
#include <cstdint>
#include <optional>

#include <boost/container/small_vector.hpp>

#include "framework/base/tagged_number.h"

namespace qtr {

/// How raw samples follow one another: the tag of a quor::TaggedNumber, or one of those below.
using RawType = uint32_t;
/// Records, of which some bytes hold the value.
constexpr RawType recordRawType = 0x8000;
/// So many bytes, 1 to 8, which only bit operations give a meaning.
constexpr RawType packedRawType(uint32_t bytes) {
    return recordRawType + bytes;
}

enum class Arithmetic : uint32_t { NotGiven, Unsigned, Signed, Floating };
enum class Endian : uint32_t { NotGiven, Little, Big };

constexpr uint64_t lowBits(unsigned count) {
    return count >= 64 ? ~uint64_t(0) : (uint64_t(1) << count) - 1;
}
/// Sets all bits above the sign's where that is set. A sign of 0 changes nothing.
constexpr uint64_t extendSign(uint64_t value, uint64_t signBit) {
    return value | (0 - (value & signBit));
}

/// Where a channel's value lies in a raw word, or in the value of its source.
struct ValueLayout {
    static constexpr uint64_t noSwizzle = ~uint64_t(0);

    uint64_t swizzle = noSwizzle; ///< as `BitOperation::permutation`
    uint64_t bitmask = 0;         ///< 0 for all bits
    int16_t bitshift = 0;         ///< where the value's lowest bit ends up
    uint16_t recordOffset = 0;
    uint8_t bitstart = 0;   ///< the value's lowest bit, counted in the order of the bytes in memory
    uint8_t bitlength = 0;  ///< 0 for all bits
    uint8_t byteSelect = 0; ///< the bytes of a message that were recorded
    uint8_t byteCount = 0;  ///< of a record; 0 for as many as the bits need
    Endian endian = Endian::NotGiven;
    Arithmetic arithmetic = Arithmetic::NotGiven;

    bool hasSwizzle() const { return swizzle != noSwizzle; }
    /// As files tell it: 0 signed, 1 unsigned, 2 float (or a half one), 3 double. Other codes change nothing.
    void setValueType(uint8_t code);
    std::optional<uint8_t> valueType() const;

    bool operator==(const ValueLayout&) const = default;
};

/// The same with the raw words themselves.
struct RawLayout : ValueLayout {
    RawType rawType = quor::TaggedNumber::UInt16;
    uint32_t rawSize = 2; ///< bytes of a sample or record

    void setPackedRawType() { rawType = packedRawType(rawSize); }
    /// Samples hold just the bytes of this mask, unless it is 0. Without a swizzle they go back to their
    /// places.
    void setByteSelect(uint8_t mask, uint64_t givenSwizzle = noSwizzle);

    bool operator==(const RawLayout&) const = default;
};

/// One step from a raw word to a value, in the order of its members.
struct BitOperation {
    static constexpr uint64_t samePlaces = 0x0706050403020100;

    /// For each byte of the result, the one that it comes from; with the top bit set, none.
    uint64_t permutation = samePlaces;
    uint64_t mask = ~uint64_t(0);
    uint8_t shiftLeft = 0, shiftRight = 0;
    uint64_t signBit = 0;

    uint64_t apply(uint64_t word) const;
    bool operator==(const BitOperation&) const = default;
};

/// All that turns a channel's raw bytes into numbers: its own layout behind those of its sources.
struct RawSampleLayout {
    boost::container::small_vector<BitOperation, 4> operations;
    RawType decodeType = 0;   ///< 0 where the channel doesn't tell its raw samples
    RawType declaredType = 0; ///< what it says of them in any case
    Arithmetic arithmetic = Arithmetic::Unsigned;
    uint32_t sampleBits = 0; ///< of the value; 0 for all of a sample
    bool hasError = false;   ///< a signed value has no bits
    uint32_t stride = 0;
    uint32_t byteOffset = 0, byteLength = 0; ///< in a record

    /// Adds a channel's layout, behind that of its source if it has one. Only some channels give their raw
    /// samples.
    void append(const RawLayout& layout, const RawLayout* source, bool givesRawSamples);

    /// Bytes from one raw sample to the next; 0 where channels deliver numbers instead, as for doubles.
    uint32_t rawBytes() const;
    uint32_t bitsPerSample() const { return sampleBits != 0 ? sampleBits : 8 * stride; }

    uint64_t decode(uint64_t word) const {
        for (const BitOperation& operation : operations) word = operation.apply(word);
        return word;
    }
    /// What decoded bits mean. Floating numbers of a width that there isn't are no number.
    quor::TaggedNumber toNumber(const quor::TaggedNumber& decoded) const;
};

} // namespace qtr
