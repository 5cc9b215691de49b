/*
 * Opens a context menu where the user is working. After a key press, the focused window and its
 * parents are asked for the selection through a `FindSelectionEvent`, and the menu opens at the
 * lower left corner of the answer; otherwise it opens at the pointer.
 */
#include "widgets/actions/context_menu.h"

#include <algorithm>

#include <wx/menu.h>
#include <wx/window.h>

#include "widgets/desktop/gtk_calls.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

wxDEFINE_EVENT(EVT_FIND_SELECTION, FindSelectionEvent);

namespace {

/// The menu opens at most this far below the upper edge of a window.
constexpr int mostFieldHeight = 32;

wxPoint menuPlaceFor(wxWindow& window) {
    wxWindow* const focused = wxWindow::FindFocus();
    wxWindow& asked = isInside(focused, &window) ? *focused : window;
    FindSelectionEvent event;
    if (asked.ProcessWindowEvent(event)) return event.area().GetBottomLeft();
    // Nobody has answered. A field 20 pixels high gets the menu at its lower edge, a list 500
    // pixels high gets it at 32.
    return asked.ClientToScreen(wxPoint(0, std::min(asked.GetClientSize().y, mostFieldHeight)));
}

} // namespace

FindSelectionEvent::FindSelectionEvent() : wxCommandEvent(EVT_FIND_SELECTION) {}

void FindSelectionEvent::answer(const wxWindow& window, const wxRect& selection) {
    const wxSize seen = window.GetClientSize();
    // Keeps the menu beside the visible part: in a window 100 pixels high, a selection from -40 to
    // 150 becomes 0 to 100. `std::clamp` needs an upper limit that isn't below 0.
    const auto limited = [](int position, int end) { return std::clamp(position, 0, std::max(end, 0)); };
    const wxPoint start(limited(selection.x, seen.x), limited(selection.y, seen.y));
    const wxPoint end(limited(selection.GetRight(), seen.x), limited(selection.GetBottom(), seen.y));
    onScreen = {window.ClientToScreen(start), window.ClientToScreen(end)};
}

void popUpContextMenu(wxWindow& window, wxMenu& menu) {
    // `PopupMenu` expects client coordinates, and takes the default position as the pointer's.
    window.PopupMenu(&menu,
                     gtk::isHandlingKey() ? window.ScreenToClient(menuPlaceFor(window)) : wxDefaultPosition);
}

} // namespace qwx
