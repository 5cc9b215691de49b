#pragma once

#include <vector>

#include "framework/base/string.h"

namespace quor {

using StringList = std::vector<String>;

enum class EmptyParts { Skip, Keep };

/// Splits a text at each character that is in `separators`.
StringList split(const String& text, const String& separators, EmptyParts emptyParts = EmptyParts::Skip);

/// Joins the texts, with the separator between them.
String join(const StringList& texts, const String& separator);

} // namespace quor
