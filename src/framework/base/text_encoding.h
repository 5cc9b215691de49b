#pragma once

#include <string>
#include <string_view>

namespace quor {

/// Whole characters out of UTF-8. Each byte that belongs to no character becomes U+FFFD.
std::wstring decodeUtf8(std::string_view utf8);
/// UTF-8 out of whole characters; what is no character becomes U+FFFD.
std::string encodeUtf8(std::wstring_view text);

} // namespace quor
