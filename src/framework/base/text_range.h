#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

// What parsers take out of texts without copying them. Narrow texts are UTF-8.

/// The text without white space at its beginning.
std::string_view trimmedLeft(std::string_view text);
/// The text up to its first zero character, without white space at both ends.
std::string_view trimmed(std::string_view text);
std::wstring_view trimmed(std::wstring_view text);

/// Takes the part before the first separator from the beginning of a text, together with that separator;
/// without a separator, takes all.
std::string_view nextToken(std::string_view& text, char separator);
std::wstring_view nextToken(std::wstring_view& text, wchar_t separator);

/// The number at the beginning of a text, of which only the first 63 characters count. Base 0 is 16 for a
/// text that begins with "0x", else 10.
std::optional<int64_t> toInt64(std::string_view text, int base = 0);
std::optional<uint64_t> toUInt64(std::string_view text, int base = 0);
std::optional<double> toDouble(std::string_view text);

/// A copy whose letters A to Z are lower case.
std::string lower(std::string_view text);

/// The text for a message, with '?' for all that cannot be printed.
String toPrintable(std::string_view text);

} // namespace quor
