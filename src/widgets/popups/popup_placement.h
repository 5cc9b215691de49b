#pragma once

#include <wx/gdicmn.h>

class wxWindow;

namespace qwx {

/// Places and sizes a pop-up beside what it belongs to, in screen coordinates: below the anchor, or above it
/// where there is more room. It is at least as wide as the anchor, and never higher than the room.
void placePopup(wxWindow& popup, int preferredHeight, const wxRect& anchor);

/// The place of such a pop-up in the free area of a screen.
wxRect popupPlace(wxSize preferredSize, const wxRect& anchor, const wxRect& screen);

} // namespace qwx
