#pragma once

#include <string>

namespace quor {

/// A text made of a format and values as `printf` takes them: formatText("%02d:", minutes). The compiler
/// checks formats that it knows.
[[gnu::format(printf, 1, 2)]] std::string formatText(const char* format, ...);

} // namespace quor
