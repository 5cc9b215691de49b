#include "widgets/inputs/pointed_window.h"

#include <wx/event.h>
#include <wx/utils.h>
#include <wx/weakref.h>
#include <wx/window.h>

namespace qwx {

namespace {

class PointerWatch final : public wxEventFilter {
  public:
    int FilterEvent(wxEvent& event) override {
        if (event.GetEventType() == wxEVT_MOUSEWHEEL) findPointedAt();
        return Event_Skip;
    }

    /// Returns the window to which the pointer was last moved. May be null.
    wxWindow* findPointedAt() {
        if (const wxPoint pointer = wxGetMousePosition(); pointer != place) {
            place = pointer;
            pointedAt = wxFindWindowAtPoint(pointer);
        }
        return pointedAt.get();
    }

  private:
    wxPoint place = wxDefaultPosition;
    wxWeakRef<wxWindow> pointedAt;
};

PointerWatch& pointerWatch() {
    static PointerWatch& watch = *new PointerWatch; // never destroyed, as it is needed until the program ends
    return watch;
}

} // namespace

void watchPointer() {
    [[maybe_unused]] static const bool isWatching = (wxEvtHandler::AddFilter(&pointerWatch()), true);
}

bool isPointedAt(const wxWindow& window) {
    wxWindow* const pointedAt = pointerWatch().findPointedAt();
    return !pointedAt || window.IsDescendant(pointedAt);
}

} // namespace qwx
