#pragma once

#include <cstdint>
#include <optional>

#include "framework/base/string.h"
#include "framework/base/tagged_number.h"

namespace quor {

/// Reads a number of any type. A prefix such as "@2i:" gives it a type: the size in bytes, then i, u or f.
/// Without a prefix, numbers become doubles. Very large whole numbers, and numbers in base 2 or 16, become
/// integers. If the text is no number, the result has no type.
TaggedNumber parseTaggedNumber(const String& text);
/// Reads a number of the given type. Digits in base 2 or 16 are the number's bits, even for a float.
std::optional<TaggedNumber> parseTaggedNumber(const String& text, TaggedNumber::Tag tag);

/// Returns the number in decimal form, with up to ten decimals.
String toText(const TaggedNumber& number);
/// Returns the number as an integer in base 2, 10 or 16. In base 2 and 16, the text has leading zeros.
String integerText(const TaggedNumber& number, int base);

/// The order in which an ECU stores the bytes of a value. ECU definitions store these numbers.
enum class ByteOrder : uint8_t { Little = 1, Big = 2, LittleOfSwappedPairs = 3, BigOfSwappedPairs = 4 };

/// Returns which byte of a value is at each place of the ECU's memory. The first place is in the lowest byte
/// of the result. Places behind the value are 0xFF.
uint64_t byteOrderPermutation(ByteOrder order, unsigned size);

/// The type of a value in an ECU's memory.
struct RawDataType {
    TaggedNumber::Tag tag = TaggedNumber::None;
    bool isBigEndian = false;
};

// Setups and calibrations store the type of a raw value as a code.

/// Returns the type for a code. An unknown code gives no type.
RawDataType fromRawDataType(uint8_t code);
/// Returns the code for the little-endian form of a type; 255 if it has none.
uint8_t toRawDataType(TaggedNumber::Tag tag);

} // namespace quor
