/*
 * Converts bytes to hexadecimal text and back. Both cases of output share one helper and differ
 * only in its digit table. Reading goes from the whole text to pairs to single digits, and an
 * empty optional is passed up, so one bad digit rejects everything.
 */
#include "framework/base/hex.h"

#include "framework/base/characters.h"

namespace quor {

namespace {

std::string hexText(std::span<const uint8_t> bytes, const char* digits) {
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const uint8_t byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

} // namespace

std::string toHex(std::span<const uint8_t> bytes) {
    return hexText(bytes, "0123456789abcdef");
}

std::string toHexUpper(std::span<const uint8_t> bytes) {
    return hexText(bytes, "0123456789ABCDEF");
}

std::string toHex16(std::span<const uint8_t, 16> bytes) {
    return toHex(bytes);
}

std::optional<std::array<uint8_t, 16>> fromHex16(std::string_view digits) {
    std::array<uint8_t, 16> bytes;
    // The exact length keeps both indexes below in range.
    if (digits.size() != bytes.size() * 2) return {};
    for (size_t at = 0; at < bytes.size(); ++at) {
        const std::optional<uint8_t> byte = hexPairToByte(digits[at * 2], digits[at * 2 + 1]);
        if (!byte) return {};
        bytes[at] = *byte;
    }
    return bytes;
}

std::optional<uint8_t> hexDigitValue(char32_t digit) {
    if (isDigit(digit)) return digitValue(digit);
    const char32_t letter = lowerAscii(digit);
    // 'C' was lowered to 'c', which gives 99 - 97 + 10 = 12.
    if (letter >= 'a' && letter <= 'f') return letter - 'a' + 10;
    return {};
}

std::optional<uint8_t> hexPairToByte(char high, char low) {
    const std::optional<uint8_t> first = hexDigitValue(high);
    const std::optional<uint8_t> second = hexDigitValue(low);
    if (!first || !second) return {};
    // "3a" gives 3 << 4 | 10 = 58.
    return *first << 4 | *second;
}

} // namespace quor
