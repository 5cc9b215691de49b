#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <type_traits>

#include "framework/base/ecu_com_code.h"

namespace quor {

/// A number with its type, as ECUs and logs store it. Numbers of different types can be compared, added
/// and so on. No operation fails.
struct TaggedNumber {
    /// The low four bits are the size in bytes.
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
        Half = 0x42, ///< can only be stored: all functions read it as an unsigned integer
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
    /// Stores a number with the tag of its own type.
    template <typename Number>
        requires std::is_arithmetic_v<Number>
    constexpr TaggedNumber(Number number) : payload(payloadOf(number)), tag(tagOf<Number>()) {}

    /// These return the limits of a type; 0 if it has none.
    static TaggedNumber lowest(Tag tag);
    static TaggedNumber highest(Tag tag);
    static TaggedNumber quietNaN();

    constexpr unsigned byteSize() const { return tag & sizeMask; }
    constexpr bool isComCode() const { return (tag & comCodeFlag) != 0; }
    constexpr bool isFloating() const { return (tag & floatingFlag) != 0; }
    constexpr bool isSigned() const { return (tag & signedFlag) != 0; }
    /// True for NaN, and for a value without a type.
    bool isInvalid() const;

    double toDouble() const;
    /// Removes the fraction of a floating number. If the number is beyond 64 bits, returns the lowest
    /// integer.
    int64_t toInt64() const;
    EcuComCode toComCode() const;

    /// Converts the value to another type, and cuts it to that type's size. Does nothing if there is no
    /// conversion to that type.
    void convertTo(Tag target);
    TaggedNumber convertedTo(Tag target) const;
    /// Makes the type of an unsigned integer signed. The payload stays as it is.
    void makeSigned();
    /// Changes the type to the first of Int32, UInt32, Int64 and UInt64 in which the number stays equal.
    /// Returns false if there is none.
    bool fitIntegerTag();

    /// Returns the number that is this many steps away. A step is 1 for integers, and a hundredth of the
    /// value for floating numbers.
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

// Integers are equal if their payloads are equal: -1 equals the largest UInt64. If one of the numbers is
// floating, both are compared as doubles.

bool operator==(const TaggedNumber& left, const TaggedNumber& right);
bool operator<(const TaggedNumber& left, const TaggedNumber& right);
bool operator>(const TaggedNumber& left, const TaggedNumber& right);
bool operator<=(const TaggedNumber& left, const TaggedNumber& right);
bool operator>=(const TaggedNumber& left, const TaggedNumber& right);

// The result has the type of the left number, unless the right number is floating. Integers aren't cut to
// their size: 250 + 10 is 260 even in a UInt8. An integer divided by 0 is 0.

TaggedNumber operator+(const TaggedNumber& left, const TaggedNumber& right);
TaggedNumber operator-(const TaggedNumber& left, const TaggedNumber& right);
TaggedNumber operator*(const TaggedNumber& left, const TaggedNumber& right);
TaggedNumber operator/(const TaggedNumber& left, const TaggedNumber& right);
TaggedNumber operator-(const TaggedNumber& number);
TaggedNumber absolute(const TaggedNumber& number);
/// When shifted to the right, signed numbers keep their sign.
TaggedNumber operator<<(const TaggedNumber& number, unsigned count);
TaggedNumber operator>>(const TaggedNumber& number, unsigned count);

/// Returns the value at a fraction of the way from one number to another. The result is a double, or an
/// integer if both numbers are integers and one has 64 bits.
TaggedNumber lerp(const TaggedNumber& from, const TaggedNumber& to, double fraction);
/// Returns at which fraction of the way from one number to another a value lies; 0 if both numbers are equal.
double inverseLerp(const TaggedNumber& value, const TaggedNumber& from, const TaggedNumber& to);

} // namespace quor
