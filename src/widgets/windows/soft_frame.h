#pragma once

#include <wx/colour.h>

class wxDC;
class wxRect;

namespace qwx {

/// The rounded background of a highlighted menu item or a large button.
struct SoftFrame {
    wxColour top, bottom;           ///< the colours of the face
    wxColour innerTop, innerBottom; ///< the colours of the line inside the border
    wxColour border;

    void draw(wxDC& dc, const wxRect& area) const;
};

} // namespace qwx
