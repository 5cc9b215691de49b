#pragma once

#include <string_view>

namespace quor {

/// Returns how many characters have to be inserted, deleted or replaced to turn one text into the other.
int editDistance(std::wstring_view from, std::wstring_view to);

} // namespace quor
