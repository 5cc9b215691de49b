#pragma once

#include "widgets/dragging/drag_overlay.h"

namespace qwx {

/// Marks an area of a window while something is dragged: what a rubber band selects, or where a dragged
/// window will land.
class AreaHint final : public DragOverlay {
  public:
    /// Shows nothing yet. The window neither moves nor changes its size meanwhile.
    explicit AreaHint(wxWindow* window);

    /// The area, in the window's coordinates. An empty one hides the hint.
    void mark(const wxRect& area);
    const wxRect& markedArea() const { return area; }

  private:
    wxRegion shape();

    wxRect area;
};

} // namespace qwx
