#pragma once

#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>

#include "widgets/dragging/drag_handler.h"
#include "widgets/dragging/drag_overlay.h"
#include "widgets/windows/panel.h"

/// Whoever divides an area with a sash. Positions are those of the sash's top left corner on the screen; only
/// the direction in which the sash moves counts.
class IDockSashHandler {
  public:
    virtual ~IDockSashHandler() = default;
    /// The user has dropped the sash there.
    virtual void sashMoved(const wxPoint& position) = 0;
    /// The nearest position that the sash may have.
    virtual wxPoint constrainSashPosition(const wxPoint& position) const = 0;
};

/// The bar between two docked areas. A shadow of it follows the mouse; the areas change when that is dropped.
class DockSash final : public qwx::Panel, public qwx::IDragHandler {
  public:
    static constexpr int thickness = 4;

    /// A horizontal sash (`wxHORIZONTAL`) moves up and down, a vertical one left and right. The handler
    /// outlives it.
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
