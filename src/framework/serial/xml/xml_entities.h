#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

/// Returns the character for a named reference such as "eacute". The names are those of HTML 4.01 (with
/// "nbsp" for an ordinary space), "apos" and "dollar", and "cr", "lf" and "tab". Case matters.
std::optional<char32_t> entityCharacter(std::string_view name);
/// Returns the name of a character's reference; empty if it has none.
std::string_view entityName(char32_t character);

/// Appends the character for the reference with which a UTF-8 text begins, and returns the length of the
/// reference in bytes. If the reference is unknown, appends only its "&", and returns 1.
size_t appendReferenced(std::string& target, std::string_view text);
/// Appends a reference such as "&#xA0;".
void appendNumericReference(std::string& target, char32_t character);

/// True if a character is written as a reference: markup and quotes, control characters other than tabs and
/// line breaks, and everything beyond ASCII.
bool needsEntityEscape(char32_t character);
/// Replaces characters by references where needed, by named ones if possible. Characters in `keep` stay.
String escapeEntities(const String& text, std::wstring_view keep = {});
/// Resolves all references. Unknown ones stay as they are.
String unescapeEntities(const String& text);

} // namespace quor
