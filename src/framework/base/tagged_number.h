#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <type_traits>

#include "framework/base/ecu_com_code.h"

namespace quor {

/// A number that knows its type, as ECUs and logs hold it. Numbers of different types compare and compute by
/// value; none of this fails.
struct TaggedNumber {
    /// Low four bits: the size in bytes.
    enum Tag : uint32_t {
        None = 0x00,
        UInt8 = 0x01,
        UInt16 = 0x02,
        UInt24 = 0x03,
        UInt32 = 0x04,
        UInt64 = 0x08,
        Int8 = 0x81,
        Int16 = 0x82,
        Int24 = 0x83,
        Int32 = 0x84,
        Int64 = 0x88,
        Bool = 0x11,
        ComCode16 = 0x22, ///< a packed EcuComCode
        ComCode24 = 0x23,
        ComCode32 = 0x24,
        Half = 0x42, ///< only kept: everything here reads it as an unsigned integer
        Float = 0x44,
        Double = 0x48,
    };
    static constexpr uint32_t sizeMask = 0x0F;
    static constexpr uint32_t comCodeFlag = 0x20;
    static constexpr uint32_t floatingFlag = 0x40;
    static constexpr uint32_t signedFlag = 0x80;

    uint64_t payload = 0; ///< an integer extended to 64 bits, or the bits of a floating number
    Tag tag = None;

    constexpr TaggedNumber() = default;
    constexpr TaggedNumber(uint64_t payload, Tag tag) : payload(payload), tag(tag) {}
    /// A number with its own type's tag.
    template <typename Number>
        requires std::is_arithmetic_v<Number>
    constexpr TaggedNumber(Number number) : payload(payloadOf(number)), tag(tagOf<Number>()) {}

    /// The limits of a type; 0 where it has none.
    static TaggedNumber lowest(Tag tag);
    static TaggedNumber highest(Tag tag);
    static TaggedNumber quietNaN();

    constexpr unsigned byteSize() const { return tag & sizeMask; }
    constexpr bool isComCode() const { return (tag & comCodeFlag) != 0; }
    constexpr bool isFloating() const { return (tag & floatingFlag) != 0; }
    constexpr bool isSigned() const { return (tag & signedFlag) != 0; }
    /// Neither a number nor anything else.
    bool isInvalid() const;

    double toDouble() const;
    /// Floating numbers lose their fraction. Those beyond 64 bits give the lowest integer.
    int64_t toInt64() const;
    EcuComCode toComCode() const;

    /// The value as another type has it, cut to that type's size. Types without a rule change nothing.
    void convertTo(Tag target);
    TaggedNumber convertedTo(Tag target) const;
    /// Makes an unsigned integer a signed one with the same bits.
    void makeSigned();
    /// Takes the first of Int32, UInt32, Int64 and UInt64 that holds the value exactly, and answers whether
    /// one does.
    bool fitIntegerTag();

    /// Moves by whole steps: integers by 1, up to the limits of their type, floating numbers by a hundredth
    /// of their value.
    TaggedNumber stepped(int64_t steps) const;

  private:
    template <typename Number>
    static constexpr uint64_t payloadOf(Number number) {
        if constexpr (std::same_as<Number, float>)
            return std::bit_cast<uint32_t>(number);
        else if constexpr (std::floating_point<Number>)
            return std::bit_cast<uint64_t>(static_cast<double>(number));
        else
            return static_cast<uint64_t>(number);
    }
    template <typename Number>
    static constexpr Tag tagOf() {
        if (std::same_as<Number, bool>) return Bool;
        if (std::same_as<Number, float>) return Float;
        if (std::floating_point<Number>) return Double;
        return static_cast<Tag>(sizeof(Number) | (std::signed_integral<Number> ? signedFlag : 0));
    }
};

// Comparisons across types are exact between integers, and those of doubles where a floating number takes
// part. A packed code on the left equals whatever unpacks to the same code.

bool operator==(const TaggedNumber& left, const TaggedNumber& right);
bool operator<(const TaggedNumber& left, const TaggedNumber& right);
bool operator>(const TaggedNumber& left, const TaggedNumber& right);
bool operator<=(const TaggedNumber& left, const TaggedNumber& right);
bool operator>=(const TaggedNumber& left, const TaggedNumber& right);

// The result has the type of the left number, unless the right one is floating. Integers count in 64 bits and
// aren't cut to their size: 250 + 10 is 260 in a UInt8 too. An integer divided by 0 is 0.

TaggedNumber operator+(const TaggedNumber& left, const TaggedNumber& right);
TaggedNumber operator-(const TaggedNumber& left, const TaggedNumber& right);
TaggedNumber operator*(const TaggedNumber& left, const TaggedNumber& right);
TaggedNumber operator/(const TaggedNumber& left, const TaggedNumber& right);
TaggedNumber operator-(const TaggedNumber& number);
TaggedNumber absolute(const TaggedNumber& number);
/// Shifts by the low six bits of the count; signed numbers keep their sign.
TaggedNumber operator<<(const TaggedNumber& number, unsigned count);
TaggedNumber operator>>(const TaggedNumber& number, unsigned count);

/// The value at a fraction of the way from one number to another. Integers of 64 bits stay such integers; all
/// else gives a double.
TaggedNumber lerp(const TaggedNumber& from, const TaggedNumber& to, double fraction);
/// At which fraction of that way a value stands; 0 where both ends are the same.
double inverseLerp(const TaggedNumber& value, const TaggedNumber& from, const TaggedNumber& to);

} // namespace quor
