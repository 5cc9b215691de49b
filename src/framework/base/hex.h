#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace quor {

/// Returns two lower-case hexadecimal digits for each byte.
std::string toHex(std::span<const uint8_t> bytes);
/// Returns two upper-case hexadecimal digits for each byte.
std::string toHexUpper(std::span<const uint8_t> bytes);

/// These convert 16 bytes to 32 lower-case digits, and back.
std::string toHex16(std::span<const uint8_t, 16> bytes);
std::optional<std::array<uint8_t, 16>> fromHex16(std::string_view digits);

/// Returns 0 to 15 for a hexadecimal digit of either case.
std::optional<uint8_t> hexDigitValue(char32_t digit);
std::optional<uint8_t> hexPairToByte(char high, char low);

} // namespace quor
