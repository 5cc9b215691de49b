#pragma once

#include "docking/dock_sash.h"
#include "docking/docked_window.h"

/// Slides out of an edge, above the rest of the layout, and shows a window that is hidden there. The user
/// changes the panel's size by the sash on its inner side.
class DockAutoHidePanel final : public qwx::Panel, private IDockSashHandler {
  public:
    /// The side is one of the four edges.
    DockAutoHidePanel(MainDockPanel& main, DockedWindow& docked, DockPosition side);

    /// The window that is shown; null if it has been destroyed.
    DockedWindow* window() const { return docked.get(); }
    /// Places the panel at its edge, and the window in the panel. A part of the layout always stays visible.
    void place();

  private:
    void sashMoved(const wxPoint& position) override;
    wxPoint constrainSashPosition(const wxPoint& position) const override;

    bool isFirst() const { return side == DockTop || side == DockLeft; }
    /// The coordinate in which the panel slides.
    int& along(wxPoint& point) const { return split == DockSplit::Stacked ? point.y : point.x; }
    int& along(wxSize& size) const { return split == DockSplit::Stacked ? size.y : size.x; }

    MainDockPanel& main;
    const quor::GuardedPtr<DockedWindow> docked;
    const DockPosition side;
    const DockSplit split;
    DockSash* const sash;
};
