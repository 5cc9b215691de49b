#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

// Functions with which parsers take parts of a text without copying them. Narrow texts are UTF-8.

/// Returns the text without white space at its beginning.
std::string_view trimmedLeft(std::string_view text);
/// Returns the text up to its first zero character, without white space at both ends.
std::string_view trimmed(std::string_view text);
std::wstring_view trimmed(std::wstring_view text);

/// Returns the part of a text before the first separator, and removes this part and the separator from the
/// text.
std::string_view nextToken(std::string_view& text, char separator);
std::wstring_view nextToken(std::wstring_view& text, wchar_t separator);

/// These read the number at the beginning of a text. Base 0 means 16 for a text that begins with "0x", and 10
/// for others.
std::optional<int64_t> toInt64(std::string_view text, int base = 0);
std::optional<uint64_t> toUInt64(std::string_view text, int base = 0);
std::optional<double> toDouble(std::string_view text);

/// Returns a copy with the letters A to Z in lower case.
std::string lower(std::string_view text);

/// Returns the text with a '?' for each character that can't be printed.
String toPrintable(std::string_view text);

} // namespace quor
