#pragma once

#include <optional>

#include "framework/base/string.h"

namespace quor {

/// The number that somebody has typed. Its fraction may stand behind a comma. Nothing for "12,000", where
/// that could also divide thousands, and for a text that holds anything else.
std::optional<double> writtenNumber(const String& text);

} // namespace quor
