#pragma once

#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "widgets/dragging/area_hint.h"
#include "widgets/dragging/drag_handler.h"

namespace qwx {

/// Lets the user select an area of a window with the mouse. Pass it to `DragEventHandler::beginDrag` when a
/// button is pressed.
class RubberBandSelect final : public IDragHandler, public quor::GuardedObject {
  public:
    ~RubberBandSelect() override;

    /// Sets the window in which areas are selected.
    void setTargetWindow(wxWindow* window) { target = window; }

    /// Emitted after each move with the selected area, in the window's coordinates.
    const quor::Signal<const wxRect&> rectChanged;
    /// Emitted when the button was released, or the selection was cancelled.
    const quor::Signal<> finished;
    /// Emitted when the button was released without any move.
    const quor::Signal<const DragInfo&> clicked;

    void dragStart(const DragInfo& info) override;
    void dragMove(const DragInfo& info) override;
    bool dragDrop(bool cancelled, const DragInfo& info) override;
    void dragEnd(bool notDropped, const DragInfo& info) override;
    bool startsAtOnce(const DragInfo&) override { return true; }
    void dragClick(const DragInfo& info) override { clicked.emit(info); }

  private:
    void removeHint();

    wxWeakRef<wxWindow> target;
    wxWeakRef<AreaHint> hint;
};

} // namespace qwx
