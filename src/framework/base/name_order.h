#pragma once

#include "framework/base/string.h"

namespace quor {

/// How lists order names: "Screen 2" before "Screen 10", and without regard to case. Negative when the left
/// one comes first; 0 also for names that only differ in case.
int compareNames(const String& left, const String& right);

} // namespace quor
