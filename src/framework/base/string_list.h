#pragma once

#include <vector>

#include "framework/base/string.h"

namespace quor {

using StringList = std::vector<String>;

enum class EmptyParts { Skip, Keep };

/// The parts of a text between separators; each character of `separators` is one. When empty parts are kept,
/// there is one part more than separators in the text.
StringList split(const String& text, const String& separators, EmptyParts emptyParts = EmptyParts::Skip);

/// The texts in one, with the separator between them.
String join(const StringList& texts, const String& separator);

} // namespace quor
