#pragma once

#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

// Texts as archives and documents hold them, in the code pages UTF-16, Latin-1 and UTF-8. Any other throws an
// Exception.

/// The bytes of a text with a zero character at their end, which archives count. An empty text has no bytes,
/// in any code page.
std::string EncodeString(const String& text, unsigned codePage);
/// The text of such bytes. It ends at the first zero character, but in UTF-16 all characters belong to it.
String DecodeString(std::string_view bytes, unsigned codePage);

} // namespace quor
