#pragma once

namespace qwx {

/// Returns a window style with a border that suits the theme. With the program's own theme, a style without
/// any border flag gets a simple border.
long themedBorderStyle(long style);

} // namespace qwx
