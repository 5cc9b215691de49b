/*
 * Turns tagged numbers into text and back, and translates the stored type codes and byte orders of
 * raw values. Text without a type prefix goes through detectNumberBase: digits in base 2 or 16
 * become unsigned integers, and the rest goes to plainNumber. Text with a valid prefix is passed
 * on without it to the overload that takes a tag. Both directions of the type codes search the
 * same table.
 */
#include "framework/base/tagged_number_text.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <iterator>

#include "framework/base/characters.h"
#include "framework/base/numbers.h"

namespace quor {

namespace {

struct TypeCode {
    uint8_t code;
    TaggedNumber::Tag tag;
    bool isBigEndian;
};

// Stored data holds these codes, so a row must keep its number. Types of one byte have a single
// row, marked as little-endian so that toRawDataType finds it.
constexpr TypeCode typeCodes[] = {
    {0, TaggedNumber::Double, false},     {1, TaggedNumber::Float, false},
    {2, TaggedNumber::UInt32, true},      {3, TaggedNumber::UInt32, false},
    {4, TaggedNumber::Int32, true},       {5, TaggedNumber::Int32, false},
    {6, TaggedNumber::UInt16, true},      {7, TaggedNumber::UInt16, false},
    {8, TaggedNumber::Int16, true},       {9, TaggedNumber::Int16, false},
    {10, TaggedNumber::Int8, false},      {11, TaggedNumber::UInt8, false},
    {19, TaggedNumber::UInt64, true},     {20, TaggedNumber::UInt64, false},
    {21, TaggedNumber::Int64, true},      {22, TaggedNumber::Int64, false},
    {23, TaggedNumber::UInt24, true},     {24, TaggedNumber::UInt24, false},
    {25, TaggedNumber::Int24, true},      {26, TaggedNumber::Int24, false},
    {27, TaggedNumber::ComCode16, false}, {28, TaggedNumber::ComCode24, false},
    {29, TaggedNumber::ComCode32, false}, {30, TaggedNumber::ComCode16, true},
    {31, TaggedNumber::ComCode24, true},  {32, TaggedNumber::ComCode32, true},
    {33, TaggedNumber::Double, true},     {34, TaggedNumber::Float, true},
    {35, TaggedNumber::Bool, false},
};

/// Larger whole numbers become integers, since computing with them as doubles could lose digits.
constexpr uint64_t largestPlainInteger = 0xFFFFFFFFFFFF;
constexpr size_t prefixLength = 4;

/// Returns the type at the beginning of a text such as "@4u:12".
std::optional<TaggedNumber::Tag> typePrefix(std::string_view text) {
    using Number = TaggedNumber;
    if (text.size() < prefixLength || text[0] != '@' || text[3] != ':') return std::nullopt;
    const auto size = uint32_t(digitValue(text[1]));
    // A tag is the size plus flags, so the checked digit is used directly: "@2i:" gives 2 | 0x80 =
    // 0x82, which is Int16. The check keeps out sizes without an integer type, such as 5.
    const bool isInteger = (size >= 1 && size <= 4) || size == 8;
    if (text[2] == 'i')
        return isInteger ? std::optional(Number::Tag(size | Number::signedFlag)) : std::nullopt;
    if (text[2] == 'u') return isInteger ? std::optional(Number::Tag(size)) : std::nullopt;
    if (text[2] == 'f' && (size == 4 || size == 8)) return Number::Tag(size | Number::floatingFlag);
    return std::nullopt;
}

// Chooses between a double and an exact integer: 300000000000000 is above the limit of
// 281474976710655 and becomes a UInt64, while 5 becomes a double. If the integer parse gives
// nothing, 0 takes its place, which is within the limit, so the double is used.
TaggedNumber plainNumber(const String& text) {
    const auto number = stringToDouble(text);
    if (!number) return {};
    if (*number < 0) {
        const auto exact = stringToInt64(text).value_or(0);
        return exact < -int64_t(largestPlainInteger) ? TaggedNumber(exact) : TaggedNumber(*number);
    }
    const auto exact = stringToUInt64(text).value_or(0);
    return exact > largestPlainInteger ? TaggedNumber(exact) : TaggedNumber(*number);
}

} // namespace

TaggedNumber parseTaggedNumber(const String& text) {
    const std::string utf8 = text.toUtf8();
    if (utf8.starts_with('@')) {
        const auto tag = typePrefix(utf8);
        return tag ? parseTaggedNumber(String(utf8.substr(prefixLength)), *tag).value_or(TaggedNumber())
                   : TaggedNumber();
    }
    const NumberText found = detectNumberBase(utf8);
    if (found.base != 2 && found.base != 16) return plainNumber(text);
    const auto bits = parseNumber<uint64_t>(found.digits, found.base);
    if (!bits) return {};
    // The type follows from the value, not from the number of digits: 0x0000000001 is still a
    // UInt32.
    return *bits <= 0xFFFFFFFF ? TaggedNumber(uint32_t(*bits)) : TaggedNumber(*bits);
}

std::optional<TaggedNumber> parseTaggedNumber(const String& text, TaggedNumber::Tag tag) {
    const std::string utf8 = text.toUtf8();
    const NumberText found = detectNumberBase(utf8);
    // Takes over the payload and puts the wanted tag on it, without converting or cutting. So
    // 0x3F800000 read as a Float is 1.0.
    const auto tagged = [&](auto number) {
        return number ? std::optional(TaggedNumber(TaggedNumber(*number).payload, tag)) : std::nullopt;
    };
    if (found.base == 2 || found.base == 16) return tagged(parseNumber<uint64_t>(found.digits, found.base));
    if (tag == TaggedNumber::Double) return tagged(parseNumber<double>(utf8));
    // A float must be parsed as a float, since its payload is a 32-bit pattern; the pattern of a
    // double would be wrong under this tag.
    if (tag == TaggedNumber::Float) return tagged(parseNumber<float>(utf8));
    if ((tag & TaggedNumber::signedFlag) != 0) return tagged(parseNumber<int64_t>(utf8));
    return tagged(parseNumber<uint64_t>(utf8));
}

String toText(const TaggedNumber& number) {
    return number.isFloating() ? String(formatDouble(number.toDouble(), 'f')) : integerText(number, 10);
}

String integerText(const TaggedNumber& number, int base) {
    if (base == 10 && number.isSigned()) return String(std::to_string(int64_t(number.payload)));
    if (base == 10) return String(std::to_string(number.payload));
    if (base != 2 && base != 16) return {};
    char digits[64];
    char* const end = std::to_chars(digits, std::end(digits), number.payload, base).ptr;
    std::string text(digits, size_t(end - digits));
    std::ranges::transform(text, text.begin(), upperAscii<char>);
    const size_t length = number.byteSize() * (base == 2 ? 8 : 2);
    // Pads to the full width of the type before the base prefix is added: 31 in a UInt16 gives
    // 0x001F. Longer texts aren't cut.
    if (text.size() < length) text.insert(0, length - text.size(), '0');
    return String((base == 2 ? "0b" : "0x") + text);
}

// For four bytes, places 0 to 3 get bytes 3, 2, 1, 0 with Big, 1, 0, 3, 2 with
// LittleOfSwappedPairs and 2, 3, 0, 1 with BigOfSwappedPairs. Big thus returns 0xFFFFFFFF00010203.
uint64_t byteOrderPermutation(ByteOrder order, unsigned size) {
    const auto sourceOf = [&](unsigned place) {
        switch (order) {
            case ByteOrder::Big:
                return size - 1 - place;
            case ByteOrder::LittleOfSwappedPairs:
                return place ^ 1;
            case ByteOrder::BigOfSwappedPairs:
                return size - 2 - (place & ~1U) + (place & 1);
            default:
                return place;
        }
    };
    uint64_t permutation = 0;
    for (unsigned place = 0; place < 8; ++place)
        permutation |= uint64_t(place < size ? sourceOf(place) & 0xFF : 0xFF) << 8 * place;
    return permutation;
}

RawDataType fromRawDataType(uint8_t code) {
    const TypeCode* const found = std::ranges::find(typeCodes, code, &TypeCode::code);
    return found == std::end(typeCodes) ? RawDataType() : RawDataType{found->tag, found->isBigEndian};
}

// Big-endian rows are passed over, so UInt32 gives 3 and not 2. Half has no row and gives 255,
// which fromRawDataType turns back into no type.
uint8_t toRawDataType(TaggedNumber::Tag tag) {
    const TypeCode* const found = std::ranges::find_if(
        typeCodes, [&](const TypeCode& type) { return type.tag == tag && !type.isBigEndian; });
    return found == std::end(typeCodes) ? 255 : found->code;
}

} // namespace quor
