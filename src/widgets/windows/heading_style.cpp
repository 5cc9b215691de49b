#include "widgets/windows/heading_style.h"

#include <wx/window.h>

#include "widgets/graphics/theme.h"

namespace qwx {

wxFont mainInstructionFont(const wxWindow& window) {
    constexpr float proportion = 12.0F / 9; // the size of headings, compared to that of other texts
    return window.GetFont().Scaled(proportion);
}

wxColour mainInstructionColour() {
    return isDarkTheme() ? wxColour(122, 192, 255) : wxColour(0, 51, 153);
}

} // namespace qwx
