#pragma once

namespace qwx {

/// Returns a window style with a border that suits the theme. With the program's own theme, `wxBORDER_THEME`
/// and styles without any border flag become a simple border.
long themedBorderStyle(long style);

} // namespace qwx
