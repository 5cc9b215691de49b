#pragma once

#include <wx/dnd.h>
#include <wx/event.h>

#include "framework/base/string.h"
#include "widgets/dragging/drag_handler.h"

namespace qwx {

/// Informs a window about a drag inside the program. A window that accepts drops handles `EVT_DRAG_OVER` and
/// `EVT_DRAG_DROP`, and sets the result to `wxDragCopy` if it can use the data.
class DragDropEvent final : public wxEvent {
  public:
    DragDropEvent(wxEventType type, const DragInfo& info) : wxEvent(0, type), drag(&info) {}
    wxEvent* Clone() const override { return new DragDropEvent(*this); }

    const DragInfo& info() const { return *drag; }
    /// Returns `wxDragNone` unless a window accepts the data.
    wxDragResult result() const { return answer; }
    void setResult(wxDragResult result) { answer = result; }

    /// The dragged data, which the source owns. Null if there is none.
    wxDataObject* dataObject() const;
    /// The dragged text; empty if the data is no text.
    quor::String text() const;

  private:
    const DragInfo* drag;
    wxDragResult answer = wxDragNone;
};

/// Asks whether the window would accept the data.
wxDECLARE_EVENT(EVT_DRAG_OVER, DragDropEvent);
/// Makes the window take the data.
wxDECLARE_EVENT(EVT_DRAG_DROP, DragDropEvent);
/// Sent when the pointer has entered or left the window.
wxDECLARE_EVENT(EVT_DRAG_ENTER, DragDropEvent);
wxDECLARE_EVENT(EVT_DRAG_LEAVE, DragDropEvent);

/// Sends the event to the window, and returns the result that the window has set.
wxDragResult sendDragDropEvent(wxEventType type, const DragInfo& info, wxWindow* window);

/// Asks the window at a position of the screen whether it would accept the data. Returns `wxDragNone` if
/// there is no window.
wxDragResult sendDragOverAt(const DragInfo& info, const wxPoint& position);
/// Drops the data on the window at a position of the screen.
wxDragResult sendDropAt(const DragInfo& info, const wxPoint& position);

/// Copies the data in a format that both objects support. Returns false if there is no such format, or the
/// receiver refuses the data.
bool transferData(const wxDataObject& from, wxDataObject& to);

} // namespace qwx
