#pragma once

#include <wx/gdicmn.h>

class wxWindow;

namespace qwx {

/// Places a pop-up below an area of the screen, or above it if there is more room. The pop-up is at least as
/// wide as the area.
void placePopup(wxWindow& popup, int preferredHeight, const wxRect& anchor);

/// Returns the area that `placePopup` chooses for a pop-up. `screen` is the screen without task bars.
wxRect popupPlace(wxSize preferredSize, const wxRect& anchor, const wxRect& screen);

} // namespace qwx
