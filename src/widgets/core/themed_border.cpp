/*
 * Chooses between the desktop's look and a simple frame by the theme mode, for window styles as
 * well as for borders drawn by hand.
 */
#include "widgets/core/themed_border.h"

#include <wx/dc.h>
#include <wx/renderer.h>
#include <wx/window.h>

#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"

namespace qwx {

long themedBorderStyle(long style) {
    // wxBORDER_THEME isn't among these, so outside native mode it gives way to the simple border.
    constexpr long named =
        wxBORDER_STATIC | wxBORDER_SIMPLE | wxBORDER_RAISED | wxBORDER_SUNKEN | wxBORDER_NONE;
    if (themeMode() == ThemeMode::Native || (style & named)) return style;
    return (style & ~wxBORDER_MASK) | wxBORDER_SIMPLE;
}

void drawThemedBorder(wxWindow& window, wxDC& dc, const wxRect& area, bool focused) {
    if (themeMode() == ThemeMode::Native) {
        int state = 0;
        if (!window.IsEnabled()) state |= wxCONTROL_DISABLED;
        if (focused) state |= wxCONTROL_FOCUSED;
        wxRendererNative::Get().DrawTextCtrl(&window, dc, area, state);
        return;
    }
    const bool highlighted = focused && window.IsEnabled();
    dc.SetPen(systemColour(highlighted ? wxSYS_COLOUR_HIGHLIGHT : wxSYS_COLOUR_BTNSHADOW));
    // Without a brush the rectangle leaves what is already painted inside it.
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    dc.DrawRectangle(area);
}

} // namespace qwx
