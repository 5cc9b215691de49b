#pragma once

#include <bit>
#include <cstdint>
#include <optional>

#include <boost/container/small_vector.hpp>

#include "framework/base/tagged_number.h"

namespace qtr {

/// The type of raw samples: the tag of a quor::TaggedNumber, or one of the types below.
using RawType = uint32_t;
/// Samples are records, and some bytes of a record hold the value.
constexpr RawType recordRawType = 0x8000;
/// Returns the type of packed samples with this many bytes, 1 to 8.
constexpr RawType packedRawType(uint32_t bytes) {
    return recordRawType + bytes;
}

enum class Arithmetic : uint32_t { NotGiven, Unsigned, Signed, Floating };
enum class Endian : uint32_t { NotGiven, Little, Big };

constexpr uint64_t lowBits(unsigned count) {
    return count >= 64 ? ~uint64_t(0) : (uint64_t(1) << count) - 1;
}
/// Sets all bits above the sign bit if the sign bit is set. A `signBit` of 0 changes nothing.
constexpr uint64_t extendSign(uint64_t value, uint64_t signBit) {
    return value | (0 - (value & signBit));
}

/// Where a channel's value lies in a raw word.
struct ValueLayout {
    static constexpr uint64_t noSwizzle = ~uint64_t(0);

    uint64_t swizzle = noSwizzle; ///< see `BitOperation::permutation`
    uint64_t bitmask = 0;         ///< 0 for all bits
    int16_t bitshift = 0;         ///< position of the value's lowest bit after decoding
    uint16_t recordOffset = 0;
    uint8_t bitstart = 0;   ///< the value's lowest bit, counted in the order of the bytes in memory
    uint8_t bitlength = 0;  ///< 0 for all bits
    uint8_t byteSelect = 0; ///< mask of the message's bytes that were recorded
    uint8_t byteCount = 0;  ///< bytes of a record that hold the value; 0 for as many as the bits need
    Endian endian = Endian::NotGiven;
    Arithmetic arithmetic = Arithmetic::NotGiven;

    bool hasSwizzle() const { return swizzle != noSwizzle; }
    /// Sets the type from its code in files: 0 signed, 1 unsigned, 2 float or half float, 3 double. Ignores
    /// other codes.
    void setValueType(uint8_t code);
    std::optional<uint8_t> valueType() const;

    bool operator==(const ValueLayout&) const = default;
};

/// A ValueLayout with the type and size of the raw words.
struct RawLayout : ValueLayout {
    RawType rawType = quor::TaggedNumber::UInt16;
    uint32_t rawSize = 2; ///< bytes of a sample or record

    void setPackedRawType() { rawType = packedRawType(rawSize); }
    /// Sets the layout of samples that contain only the message's bytes in this mask. A mask of 0 stands for
    /// all bytes.
    void setByteSelect(uint8_t mask, uint64_t givenSwizzle = noSwizzle);

    bool operator==(const RawLayout&) const = default;
};

/// One step in decoding a raw word. Its members are applied in their order.
struct BitOperation {
    static constexpr uint64_t samePlaces = 0x0706050403020100;

    /// For each byte of the result, the number of the byte that is copied there. Numbers from 0x80 on give 0.
    uint64_t permutation = samePlaces;
    uint64_t mask = ~uint64_t(0);
    uint8_t shiftLeft = 0, shiftRight = 0;
    uint64_t signBit = 0;

    uint64_t apply(uint64_t word) const;
    bool operator==(const BitOperation&) const = default;
};

/// Describes how to decode a channel's raw bytes to numbers.
struct RawSampleLayout {
    boost::container::small_vector<BitOperation, 4> operations;
    RawType decodeType = 0;   ///< 0 if the channel doesn't provide raw samples
    RawType declaredType = 0; ///< the type in the channel's layout
    Arithmetic arithmetic = Arithmetic::Unsigned;
    uint32_t sampleBits = 0; ///< bits of the value; 0 for all bits of a sample
    bool hasError = false;   ///< true if a signed value has no bits
    uint32_t stride = 0;
    uint32_t byteOffset = 0, byteLength = 0; ///< where the value is in a record

    /// Adds a channel's layout, after the layout of its source, which may be null. `givesRawSamples` is false
    /// if the channel delivers numbers.
    void append(const RawLayout& layout, const RawLayout* source, bool givesRawSamples);

    /// Returns the bytes of a raw sample or record; 0 if the channel delivers numbers instead.
    uint32_t rawBytes() const;
    uint32_t bitsPerSample() const { return sampleBits != 0 ? sampleBits : 8 * stride; }

    uint64_t decode(uint64_t word) const {
        for (const BitOperation& operation : operations) word = operation.apply(word);
        return word;
    }
    /// Converts decoded bits to a number.
    quor::TaggedNumber toNumber(const quor::TaggedNumber& decoded) const;
};

} // namespace qtr
