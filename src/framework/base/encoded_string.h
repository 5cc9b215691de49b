#pragma once

#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

// These functions convert texts of archives and documents, in the code pages UTF-16, Latin-1 and UTF-8. Any
// other code page throws an Exception.

/// Returns the bytes of a text, with a zero character at the end. An empty text has no bytes.
std::string EncodeString(const String& text, unsigned codePage);
/// Returns the text for bytes in a code page. The text ends before the first zero character, except in
/// UTF-16.
String DecodeString(std::string_view bytes, unsigned codePage);

} // namespace quor
