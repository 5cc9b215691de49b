#pragma once

#include <string>

namespace quor {

/// Returns a text made of a format and values, like `printf`.
[[gnu::format(printf, 1, 2)]] std::string formatText(const char* format, ...);

} // namespace quor
