#pragma once

#include "docking/dock_component.h"
#include "widgets/dragging/drag_overlay.h"
#include "widgets/graphics/icon.h"

/// A button that is shown while a window is dragged. If the window is dropped on the button, it docks at a
/// side of the target, or inside the target.
class DockSite final : public qwx::DragOverlay {
  public:
    inline static const wxSize size{28, 28};

    /// Throws `std::out_of_range` for `DockNone`.
    DockSite(wxWindow* parent, DockComponent& target, DockPosition position);

    const quor::GuardedPtr<DockComponent> target;
    const DockPosition position;

    /// Call when the pointer has entered or left the site.
    void setHovered(bool on);

  private:
    void onPaint();

    const qwx::Icon image;
    const qwx::Icon hoverImage;
    bool isHovered = false;
};
