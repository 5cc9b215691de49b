#pragma once

#include <wx/event.h>
#include <wx/gdicmn.h>

class wxMenu;
class wxWindow;

namespace qwx {

/// Asks where the selection is on the screen. The event goes to the focused window, then to its parents. The
/// first window that knows calls `answer`, and doesn't skip the event.
class FindSelectionEvent final : public wxCommandEvent {
  public:
    FindSelectionEvent();
    wxEvent* Clone() const override { return new FindSelectionEvent(*this); }

    /// Sets the area of the selection, in the window's coordinates.
    void answer(const wxWindow& window, const wxRect& selection);
    const wxRect& area() const { return onScreen; }

  private:
    wxRect onScreen;
};

wxDECLARE_EVENT(EVT_FIND_SELECTION, FindSelectionEvent);

/// Shows a context menu at the pointer, or at the selection if the user has pressed a key for it. Returns
/// once the menu is closed and the chosen item has run.
void popUpContextMenu(wxWindow& window, wxMenu& menu);

} // namespace qwx
