#pragma once

#include <array>
#include <cstdint>

#include "ecu/model/ecu_raw.h"
#include "framework/base/tagged_number.h"

namespace quor {
enum class ByteOrder : uint8_t;
}

namespace quorcom {

/// A minimum and a maximum. Both are empty if there is no range.
struct ValueRange {
    quor::TaggedNumber minimum, maximum;

    /// Extends the range so that it includes the number. Does nothing if the number is empty.
    void widen(const quor::TaggedNumber& number);
};

/// Returns a number in which all bits of the lowest `count` bytes are set.
constexpr uint64_t maskOfBytes(unsigned count) {
    return count >= 8 ? ~uint64_t(0) : (uint64_t(1) << 8 * count) - 1;
}

/// Converts between the bytes of an element and its raw number. Decoding puts the bytes in order, shifts the
/// bits down by `bitShift`, and then masks them.
class RawLayout {
  public:
    /// A mask of 0 stands for all bits. An unknown byte order counts as little-endian.
    RawLayout(quor::TaggedNumber::Tag type, quor::ByteOrder order, uint64_t bitMask = 0, int bitShift = 0);

    quor::TaggedNumber::Tag type() const { return rawType; }
    bool isFloating() const { return (rawType & quor::TaggedNumber::floatingFlag) != 0; }

    quor::TaggedNumber decode(const EcuRaw& raw) const;
    /// Throws std::domain_error for a type of more than 8 bytes.
    EcuRaw encode(const quor::TaggedNumber& number) const;
    /// Returns the bits in memory that a write may change. It is empty if all bits may change.
    EcuRaw writeMask() const;

    /// Returns the numbers that the bits can hold. For floating types, these are -1e10 to 1e10.
    ValueRange limits() const;
    /// Returns the difference between two neighbouring integers, which is the lowest bit of the mask.
    uint64_t unit() const { return valueMask & (0 - valueMask); }
    /// Returns the number that means true in a boolean object: the lowest bit of the mask.
    quor::TaggedNumber truth() const { return signExtendToField({unit(), rawType}); }
    /// Converts a number to the raw type, and clamps it to the range of that type. Fractions are cut off. The
    /// empty number stays empty.
    quor::TaggedNumber clampToRawType(const quor::TaggedNumber& number) const;
    /// Removes the bits outside the mask. For a signed type, the highest bit of the mask is the sign.
    quor::TaggedNumber signExtendToField(const quor::TaggedNumber& number) const;

  private:
    quor::TaggedNumber::Tag rawType;
    unsigned size;
    /// For each byte in memory, its position in the number. 0 is the least significant byte.
    std::array<uint8_t, EcuRaw::mostBytes> significance{};
    uint64_t valueMask;
    uint64_t signBit = 0;
    int bitShift;
    bool isMasked;
};

} // namespace quorcom
