/*
 * Computes where a pop-up goes next to an anchor area and moves it there, on the display that
 * holds the anchor's top left corner, or on the first display if none does.
 */
#include "widgets/popups/popup_placement.h"

#include <algorithm>

#include <wx/display.h>
#include <wx/window.h>

namespace qwx {

void placePopup(wxWindow& popup, int preferredHeight, const wxRect& anchor) {
    const int display = wxDisplay::GetFromPoint(anchor.GetTopLeft());
    const wxDisplay screen(display == wxNOT_FOUND ? 0U : static_cast<unsigned>(display));
    const wxSize preferred(popup.GetEffectiveMinSize().x, preferredHeight);
    popup.SetSize(popupPlace(preferred, anchor, screen.GetClientArea()));
    popup.Layout();
}

wxRect popupPlace(wxSize preferredSize, const wxRect& anchor, const wxRect& screen) {
    constexpr int leastWidth = 200;
    const int below = anchor.GetBottom(); // overlaps the anchor by one line, so that both share a border
    const int roomBelow = screen.y + screen.height - below;
    const int roomAbove = anchor.y - screen.y;
    const int height = std::min(preferredSize.y, std::max(roomAbove, roomBelow));
    const int width = std::max({leastWidth, anchor.width, preferredSize.x});
    const int x = anchor.x + width <= screen.GetRight() ? anchor.x : screen.GetRight() - width;
    // The side with more room wins, even if the pop-up would fit on the other; a tie goes below.
    // An anchor from y 900 to 919 on a screen 1000 high leaves 81 below and 900 above, so a height
    // of 300 puts the top at 600.
    return {std::max(x, screen.x), roomAbove <= roomBelow ? below : anchor.y - height, width, height};
}

} // namespace qwx
