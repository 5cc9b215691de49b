#include "widgets/windows/themed_border.h"

#include <wx/window.h>

#include "widgets/graphics/theme.h"

namespace qwx {

long themedBorderStyle(long style) {
    constexpr long named =
        wxBORDER_STATIC | wxBORDER_SIMPLE | wxBORDER_RAISED | wxBORDER_SUNKEN | wxBORDER_NONE;
    // A default border sets none of these bits, and `wxBORDER_THEME` isn't among them, so both go
    // on to be replaced.
    if (themeMode() == ThemeMode::Native || (style & named)) return style;
    // Border styles are bits, so the old one must go first.
    return (style & ~wxBORDER_MASK) | wxBORDER_SIMPLE;
}

} // namespace qwx
