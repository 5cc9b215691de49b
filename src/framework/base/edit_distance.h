#pragma once

#include <string_view>

namespace quor {

/// How many characters have to be inserted, deleted or replaced to make one text of the other.
int editDistance(std::wstring_view from, std::wstring_view to);

} // namespace quor
