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

/// Runs the user's drag; there is only one at a time. A press of a mouse button becomes a drag once it has
/// lasted for 200 ms and the pointer has moved. Escape cancels the drag.
///
/// Windows under the pointer are informed by `DragDropEvent`.
class DragEventHandler final : public quor::GuardedObject {
  public:
    static DragEventHandler& instance();

    /// Waits for a drag after a press of a mouse button. `button` is a value of `wxMouseButton`, and
    /// `position` is on the screen. Does nothing during another drag.
    static void beginDrag(IDragHandler* handler, int button, const wxPoint& position,
                          IDragSource* source = nullptr);
    /// Ends or cancels the drag, if there is one.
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
    /// The window that has captured the mouse; null without a drag.
    wxWeakRef<wxWindow> window;
    /// The window under the pointer, which has got `EVT_DRAG_ENTER`.
    wxWeakRef<wxWindow> target;
    std::unique_ptr<wxTimer> delay;
    bool isDelayOver = false;
};

/// Returns the pressed button as a value of `wxMouseButton`; 0 if none is pressed.
int mouseButtonOf(const wxMouseState& state);

} // namespace qwx
