#pragma once

#include <wx/event.h>
#include <wx/gdicmn.h>

class wxMenu;
class wxWindow;

namespace qwx {

/// Asks where on the screen the selection is seen. It goes from the window with the focus to those that this
/// one stands in; the first that knows calls `answer`, and doesn't skip the event.
class FindSelectionEvent final : public wxCommandEvent {
  public:
    FindSelectionEvent();
    wxEvent* Clone() const override { return new FindSelectionEvent(*this); }

    /// An area of the window, of which only the part that is seen counts.
    void answer(const wxWindow& window, const wxRect& selection);
    const wxRect& area() const { return onScreen; }

  private:
    wxRect onScreen;
};

wxDECLARE_EVENT(EVT_FIND_SELECTION, FindSelectionEvent);

/// Shows a context menu at the pointer, or at the selection when a key has asked for it. Returns once the
/// menu is closed and the chosen item has run.
void popUpContextMenu(wxWindow& window, wxMenu& menu);

} // namespace qwx
