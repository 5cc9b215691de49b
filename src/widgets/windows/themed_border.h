#pragma once

namespace qwx {

/// Returns a window style with a border that suits the theme. Borders such as `wxBORDER_NONE` stay.
long themedBorderStyle(long style);

} // namespace qwx
