#pragma once

#include <memory>
#include <type_traits> // wx/weakref.h needs it

#include <wx/event.h>
#include <wx/weakref.h>
#include <wx/window.h>

#include "framework/base/guarded_object.h"
#include "widgets/dragging/drag_handler.h"

class wxTimer;

namespace qwx {

/// Runs the drag that the user makes; there is one at a time. A press becomes a drag once it has lasted for
/// 200 ms and the pointer has moved by at least 4 pixels. Releasing the button ends it, and so does Escape,
/// which cancels it.
///
/// Windows under the pointer hear of the drag through `DragDropEvent`.
class DragEventHandler final : public quor::GuardedObject {
  public:
    static DragEventHandler& instance();

    /// The button of `wxMouseButton` went down at a position of the screen. Does nothing while another drag
    /// runs. The source may be null.
    static void beginDrag(IDragHandler* handler, int button, const wxPoint& position,
                          IDragSource* source = nullptr);
    /// Does nothing without a drag.
    void endDrag(bool cancelled);
    bool isActiveHandler(const IDragHandler* asked) const { return asked && asked == handler; }

  private:
    friend class IDragHandler;
    friend class IDragSource;

    DragEventHandler();
    ~DragEventHandler() override;

    void begin(IDragHandler* newHandler, const DragInfo& press);
    int filterEvent(wxEvent& event);
    int onMouseMove(wxMouseEvent& event);
    void moveToRelease(wxMouseEvent& event);
    int onMouseUp(wxMouseEvent& event);
    int onKey(const wxKeyEvent& event);
    void onDelayOver();
    void startDrag();
    void keepFocus();
    void startIfMovedTo(const wxPoint& position);
    bool drop(bool cancelled);
    void setTarget(wxWindow* next);
    void forget(const IDragHandler* dying);
    void forget(const IDragSource* dying);

    IDragHandler* handler = nullptr;
    DragInfo info;
    /// Holds the mouse; null unless a drag runs.
    wxWeakRef<wxWindow> window;
    /// Has heard that the pointer came.
    wxWeakRef<wxWindow> target;
    std::unique_ptr<wxTimer> delay;
    bool isDelayOver = false;
};

/// The button that is down, in the numbers of `wxMouseButton`; 0 without one.
int mouseButtonOf(const wxMouseState& state);

} // namespace qwx
