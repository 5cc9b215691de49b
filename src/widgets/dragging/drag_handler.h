#pragma once

#include <wx/gdicmn.h>
#include <wx/string.h>

class wxDataObject;
class wxMouseEvent;

namespace qwx {

class IDragSource;

/// The state of a drag. Positions are on the screen.
struct DragInfo {
    wxPoint position = wxDefaultPosition;
    wxPoint startPosition = wxDefaultPosition;
    int button = -1;                    ///< a value of `wxMouseButton`; with 0, any button ends the drag
    IDragSource* source = nullptr;      ///< null for a drag without data
    wxMouseEvent* mouseEvent = nullptr; ///< the event that is being handled; null if there is none
    bool moved = false;                 ///< true if the pointer has moved since the drag started
    bool dragging = false;              ///< true once the press has become a drag
};

/// Handles a drag with the mouse. Pass it to `DragEventHandler::beginDrag` when a button is pressed. The drag
/// calls `dragStart`, `dragMove`, `dragDrop` and `dragEnd` in this order. `dragEnd` is called even if no drag
/// has started. Destroying the handler cancels the drag.
class IDragHandler {
  public:
    virtual ~IDragHandler();

    /// Called when the press has become a drag.
    virtual void dragStart(const DragInfo&) {}
    virtual void dragMove(const DragInfo&) {}
    /// Returns true if something was dropped.
    virtual bool dragDrop(bool /*cancelled*/, const DragInfo&) { return false; }
    virtual void dragEnd(bool /*notDropped*/, const DragInfo&) {}
    /// Return true to start the drag with the first move, however early and short it is.
    virtual bool startsAtOnce(const DragInfo&) { return false; }
    /// Called instead of `dragStart` when the button was released before a drag started.
    virtual void dragClick(const DragInfo&) {}
};

/// Provides the data of a drag.
class IDragSource {
  public:
    virtual ~IDragSource();

    /// Called once at the end, even if no drag has started.
    virtual void dragFinished(bool notDropped) = 0;
    /// Returns the data, which the source owns. Null if there is nothing to drop.
    virtual wxDataObject* dataObject() { return nullptr; }
};

} // namespace qwx
