#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

/// The character that a named reference such as "eacute" stands for. Known are the names of HTML 4.01 (with
/// "nbsp" for an ordinary space), "apos" and "dollar", and "cr", "lf" and "tab". Case matters.
std::optional<char32_t> entityCharacter(std::string_view name);
/// The name of a character's reference; empty when it has none.
std::string_view entityName(char32_t character);

/// Appends the character that the reference at the beginning of the text (UTF-8, from its "&") stands for,
/// and answers how many bytes the reference takes. Without a known reference that is the "&" alone, as it is.
size_t appendReferenced(std::string& target, std::string_view text);
/// Appends a reference such as "&#xA0;".
void appendNumericReference(std::string& target, char32_t character);

/// Whether a character is written as a reference: markup and quotes, controls, and all beyond ASCII.
bool needsEntityEscape(char32_t character);
/// Writes as references, by name where there is one, what needs it and isn't among the characters to keep.
String escapeEntities(const String& text, std::wstring_view keep = {});
/// Resolves all references; unknown ones stay as written.
String unescapeEntities(const String& text);

} // namespace quor
