#pragma once

#include <array>
#include <cstdint>

#include "ecu/model/ecu_raw.h"
#include "framework/base/tagged_number.h"

namespace quor {
enum class ByteOrder : uint8_t;
}

namespace quorcom {

/// Two numbers that belong together. Both are empty where there is no range.
struct ValueRange {
    quor::TaggedNumber minimum, maximum;

    /// Makes it hold the number, unless that is empty.
    void widen(const quor::TaggedNumber& number);
};

/// A number with as many low bytes set.
constexpr uint64_t maskOfBytes(unsigned count) {
    return count >= 8 ? ~uint64_t(0) : (uint64_t(1) << 8 * count) - 1;
}

/// How the bytes of an element hold its raw number. They are ordered, then shifted, then masked: a positive
/// shift moves the bits down, and the mask leaves them where they are.
class RawLayout {
  public:
    /// A mask of 0 takes all bits. Any order that isn't known counts as little-endian.
    RawLayout(quor::TaggedNumber::Tag type, quor::ByteOrder order, uint64_t bitMask = 0, int bitShift = 0);

    quor::TaggedNumber::Tag type() const { return rawType; }
    bool isFloating() const { return (rawType & quor::TaggedNumber::floatingFlag) != 0; }

    quor::TaggedNumber decode(const EcuRaw& raw) const;
    /// Throws std::domain_error for a type of more than 8 bytes, as does `writeMask`.
    EcuRaw encode(const quor::TaggedNumber& number) const;
    /// The bits in memory that a write may change; empty for all of them.
    EcuRaw writeMask() const;

    /// What the bits can hold. Floating types are taken to end at 1e10.
    ValueRange limits() const;
    /// The difference of neighbouring integers: the lowest bit of the mask.
    uint64_t unit() const { return valueMask & (0 - valueMask); }
    /// What stands for true where a number is one: its only bit, or 1.
    quor::TaggedNumber truth() const { return signExtendToField({unit(), rawType}); }
    /// The number in the raw type, or the nearer end of that type. Fractions are cut off. What is empty stays
    /// so, and what is no number becomes empty unless the type is floating.
    quor::TaggedNumber clampToRawType(const quor::TaggedNumber& number) const;
    /// Drops the bits that aren't stored; the highest of the others is the sign of a signed type.
    quor::TaggedNumber signExtendToField(const quor::TaggedNumber& number) const;

  private:
    quor::TaggedNumber::Tag rawType;
    unsigned size;
    /// For each byte in memory, which of the number it is.
    std::array<uint8_t, EcuRaw::mostBytes> significance{};
    uint64_t valueMask;
    uint64_t signBit = 0;
    int bitShift;
    bool isMasked;
};

} // namespace quorcom
