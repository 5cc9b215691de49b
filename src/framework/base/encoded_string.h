#pragma once

#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

// These convert texts of archives and documents, in the code pages UTF-16, Latin-1 and UTF-8. Any other code
// page throws an Exception.

/// Returns the bytes of a text with a zero character at their end, which archives include in the length. An
/// empty text has no bytes, in any code page.
std::string EncodeString(const String& text, unsigned codePage);
/// Returns the text of such bytes. It ends at the first zero character. In UTF-16, all characters belong to
/// it.
String DecodeString(std::string_view bytes, unsigned codePage);

} // namespace quor
