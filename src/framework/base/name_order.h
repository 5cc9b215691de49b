#pragma once

#include "framework/base/string.h"

namespace quor {

/// Compares names as lists order them: "Screen 2" comes before "Screen 10", and case is ignored. Returns a
/// negative number if the left name comes first, and 0 if neither does.
int compareNames(const String& left, const String& right);

} // namespace quor
