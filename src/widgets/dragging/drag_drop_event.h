#pragma once

#include <wx/dnd.h>
#include <wx/event.h>

#include "framework/base/string.h"
#include "widgets/dragging/drag_handler.h"

namespace qwx {

/// What a window hears of a drag inside the program. A window that takes drops binds `EVT_DRAG_OVER` and
/// `EVT_DRAG_DROP`, and sets the result to `wxDragCopy` where the data suits it.
class DragDropEvent final : public wxEvent {
  public:
    DragDropEvent(wxEventType type, const DragInfo& info) : wxEvent(0, type), drag(&info) {}
    wxEvent* Clone() const override { return new DragDropEvent(*this); }

    const DragInfo& info() const { return *drag; }
    /// `wxDragNone` unless somebody takes the data.
    wxDragResult result() const { return answer; }
    void setResult(wxDragResult result) { answer = result; }

    /// Stays the source's own. Null when there is nothing to drop.
    wxDataObject* dataObject() const;
    /// Empty when the data is no text.
    quor::String text() const;

  private:
    const DragInfo* drag;
    wxDragResult answer = wxDragNone;
};

/// Would the window take the data?
wxDECLARE_EVENT(EVT_DRAG_OVER, DragDropEvent);
/// The window has to take the data.
wxDECLARE_EVENT(EVT_DRAG_DROP, DragDropEvent);
/// The pointer has come into the window, or left it.
wxDECLARE_EVENT(EVT_DRAG_ENTER, DragDropEvent);
wxDECLARE_EVENT(EVT_DRAG_LEAVE, DragDropEvent);

/// The window's answer.
wxDragResult sendDragDropEvent(wxEventType type, const DragInfo& info, wxWindow* window);

/// Asks the window at a position of the screen whether it would take the data; `wxDragNone` where none is.
wxDragResult sendDragOverAt(const DragInfo& info, const wxPoint& position);
/// Drops the data there.
wxDragResult sendDropAt(const DragInfo& info, const wxPoint& position);

/// Copies the data in the first format that both know, the receiver's preferred one if possible. False when
/// they have none in common, or the receiver refuses.
bool transferData(const wxDataObject& from, wxDataObject& to);

} // namespace qwx
