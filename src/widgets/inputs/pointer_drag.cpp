/*
 * Measures an endless vertical drag: `takeRise` reads how far the pointer has gone from `last`,
 * then sends it back to `start`. `begin` must come first, as it sets both places.
 */
#include "widgets/inputs/pointer_drag.h"

#include <wx/utils.h>
#include <wx/window.h>

#include "widgets/desktop/gtk_calls.h"

namespace qwx {

PointerDrag::PointerDrag(wxWindow& window, const wxCursor& cursor) : window(window), cursor(cursor) {
    gtk::setCursor(window, cursor);
}

void PointerDrag::begin(wxPoint position) {
    if (running) return;
    running = true;
    start = last = window.ClientToScreen(position);
    gtk::setCursor(window, wxCURSOR_BLANK);
    if (!window.HasCapture()) window.CaptureMouse();
}

/// Uses the pointer's present position, as an event's position may be older than the last `returnPointer`.
int PointerDrag::takeRise() {
    // Screen positions grow downwards: from 500 to 490 is a rise of 10.
    const int rise = last.y - wxGetMousePosition().y;
    if (rise != 0) returnPointer();
    return rise;
}

void PointerDrag::returnPointer() {
    const wxPoint place = window.ScreenToClient(start);
    window.WarpPointer(place.x, place.y);
    // Reads the real position, as the desktop may have refused the move.
    last = wxGetMousePosition();
}

void PointerDrag::end() {
    if (!running) return;
    running = false;
    returnPointer();
    gtk::setCursor(window, cursor);
    if (window.HasCapture()) window.ReleaseMouse();
}

} // namespace qwx
