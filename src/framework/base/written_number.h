#pragma once

#include <optional>

#include "framework/base/string.h"

namespace quor {

/// Reads a number that the user has typed, with a decimal point or a decimal comma. Returns nothing if the
/// text contains anything else. Also returns nothing for a text such as "12,000", since its comma may
/// separate thousands.
std::optional<double> writtenNumber(const String& text);

} // namespace quor
