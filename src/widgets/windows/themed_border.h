#pragma once

namespace qwx {

/// The window style with the border that suits the theme: where the program's own theme is on, a style that
/// names no border gets a simple one.
long themedBorderStyle(long style);

} // namespace qwx
