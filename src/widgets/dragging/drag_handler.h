#pragma once

#include <wx/gdicmn.h>
#include <wx/string.h>

class wxDataObject;
class wxMouseEvent;

namespace qwx {

class IDragSource;

/// How a drag stands. Positions are those of the screen.
struct DragInfo {
    wxPoint position = wxDefaultPosition;
    wxPoint startPosition = wxDefaultPosition;
    int button = -1;                    ///< of `wxMouseButton`; any button ends a drag with 0
    IDragSource* source = nullptr;      ///< null for a drag without data
    wxMouseEvent* mouseEvent = nullptr; ///< null unless the handler is called for one
    bool moved = false;                 ///< since the drag has started
    bool dragging = false;              ///< the press has become a drag
};

/// Whoever lets the user drag something with the mouse: it calls `DragEventHandler::beginDrag` when a button
/// goes down. The calls of one drag come in the order in which they stand here; `dragEnd` always comes. A
/// drag ends with its handler.
class IDragHandler {
  public:
    virtual ~IDragHandler();

    /// The press has become a drag.
    virtual void dragStart(const DragInfo&) {}
    virtual void dragMove(const DragInfo&) {}
    /// Tells whether something was dropped.
    virtual bool dragDrop(bool /*cancelled*/, const DragInfo&) { return false; }
    virtual void dragEnd(bool /*notDropped*/, const DragInfo&) {}
    /// The first move starts the drag, however short and early it is.
    virtual bool startsAtOnce(const DragInfo&) { return false; }
    /// The button was released before a drag started; `dragEnd` follows.
    virtual void dragClick(const DragInfo&) {}
};

/// The data that travels with a drag.
class IDragSource {
  public:
    virtual ~IDragSource();

    /// Called once at the end of each drag.
    virtual void dragFinished(bool notDropped) = 0;
    /// Stays the source's own. Null when there is nothing to drop.
    virtual wxDataObject* dataObject() { return nullptr; }
};

} // namespace qwx
