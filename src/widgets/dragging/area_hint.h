#pragma once

#include "widgets/dragging/drag_overlay.h"

namespace qwx {

/// Marks an area of a window during a drag: the area that a rubber band selects, or the place where a dragged
/// window will land.
class AreaHint final : public DragOverlay {
  public:
    /// The window must not move or change its size while the hint exists.
    explicit AreaHint(wxWindow* window);

    /// Marks an area in the window's coordinates. An empty one hides the hint.
    void mark(const wxRect& area);
    const wxRect& markedArea() const { return area; }

  private:
    wxRegion shape();

    wxRect area;
};

} // namespace qwx
