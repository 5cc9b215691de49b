#pragma once

#include <vector>

#include "framework/base/string.h"

namespace quor {

using StringList = std::vector<String>;

enum class EmptyParts { Skip, Keep };

/// Splits a text at separators. Each character of `separators` is one. If empty parts are kept, there is one
/// part more than separators in the text.
StringList split(const String& text, const String& separators, EmptyParts emptyParts = EmptyParts::Skip);

/// Joins the texts, with the separator between them.
String join(const StringList& texts, const String& separator);

} // namespace quor
