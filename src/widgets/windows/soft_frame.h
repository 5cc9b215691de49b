#pragma once

#include <wx/colour.h>

class wxDC;
class wxRect;

namespace qwx {

/// The light field with round corners on which a chosen entry of a list or a large button stands.
struct SoftFrame {
    wxColour top, bottom;           ///< of its face
    wxColour innerTop, innerBottom; ///< of the line inside the border
    wxColour border;

    void draw(wxDC& dc, const wxRect& area) const;
};

} // namespace qwx
