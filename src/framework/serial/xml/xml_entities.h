#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

/// Returns the character for a named reference of HTML 4.01, such as "eacute". "nbsp" is an ordinary space.
std::optional<char32_t> entityCharacter(std::string_view name);
/// Returns the name of a character's reference; empty if it has none.
std::string_view entityName(char32_t character);

/// Appends the character for the reference at the beginning of the text, and returns the length of the
/// reference. For an unknown reference, appends only "&", and returns 1.
size_t appendReferenced(std::string& target, std::string_view text);
/// Appends a reference such as "&#xA0;".
void appendNumericReference(std::string& target, char32_t character);

/// True if `escapeEntities` replaces this character.
bool needsEntityEscape(char32_t character);
/// Replaces special characters by references, except for those in `keep`.
String escapeEntities(const String& text, std::wstring_view keep = {});
/// Resolves all known references.
String unescapeEntities(const String& text);

} // namespace quor
