#pragma once

#include <cstdint>
#include <optional>

#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

namespace quor {

/// Reads a number of any type. "@2i:" and its like in front give it a type: the size, then i, u or f. Without
/// that, whole numbers beyond 48 bits and those in base 2 or 16 are integers, all others doubles. What is no
/// number has no type.
TaggedNumber parseTaggedNumber(const String& text);
/// Reads a number of the given type. In base 2 or 16 these are its bits.
std::optional<TaggedNumber> parseTaggedNumber(const String& text, TaggedNumber::Tag tag);

/// In decimal, with up to ten decimals.
String toText(const TaggedNumber& number);
/// In base 2, 10 or 16; the first and last are as long as the type. Any other base gives no text.
String integerText(const TaggedNumber& number, int base);

/// How an ECU orders the bytes of a value. Definitions hold the numbers.
enum class ByteOrder : uint8_t { Little = 1, Big = 2, LittleOfSwappedPairs = 3, BigOfSwappedPairs = 4 };

/// Which byte of a value comes at each place of its memory, from the lowest byte of the result on; 0xFF for
/// places behind the value.
uint64_t byteOrderPermutation(ByteOrder order, unsigned size);

/// How an ECU holds a value.
struct RawDataType {
    TaggedNumber::Tag tag = TaggedNumber::None;
    bool isBigEndian = false;
};

// Stores and calibrations keep the type of a raw value as a code.

/// Nothing for a code without a type.
RawDataType fromRawDataType(uint8_t code);
/// The code of a type's little-endian form; 255 for a type without one.
uint8_t toRawDataType(TaggedNumber::Tag tag);

} // namespace quor
