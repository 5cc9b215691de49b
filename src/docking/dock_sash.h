#pragma once

#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>

#include "widgets/dragging/drag_handler.h"
#include "widgets/dragging/drag_overlay.h"
#include "widgets/windows/panel.h"

/// Implemented by classes that divide an area with a sash. Positions are those of the sash's top left corner
/// on the screen.
class IDockSashHandler {
  public:
    virtual ~IDockSashHandler() = default;
    /// Called when the user has dropped the sash.
    virtual void sashMoved(const wxPoint& position) = 0;
    /// Returns the allowed position that is nearest to this one.
    virtual wxPoint constrainSashPosition(const wxPoint& position) const = 0;
};

/// The bar between two docked areas. While the user drags it, a shadow follows the pointer. The areas change
/// when the shadow is dropped.
class DockSash final : public qwx::Panel, public qwx::IDragHandler {
  public:
    static constexpr int thickness = 4;

    /// A horizontal sash moves up and down. The handler must outlive the sash.
    DockSash(wxWindow* parent, IDockSashHandler& handler, wxOrientation orientation);

    wxOrientation orientation() const { return direction; }

    void dragStart(const qwx::DragInfo& info) override;
    void dragMove(const qwx::DragInfo& info) override;
    bool dragDrop(bool cancelled, const qwx::DragInfo& info) override;
    bool startsAtOnce(const qwx::DragInfo&) override { return true; }

  private:
    void onPress(wxMouseEvent& event);

    IDockSashHandler& handler;
    const wxOrientation direction;
    wxPoint target; // where the sash would be dropped
    wxWeakRef<qwx::DragOverlay> shadow;
};
