#pragma once

#include "widgets/dragging/drag_overlay.h"
#include "widgets/graphics/icon.h"

namespace qwx {

/// The picture that follows the pointer while something is dragged. Whoever lets the user drag it makes it;
/// whoever handles the drag shows, moves and destroys it.
class DragFrame final : public DragOverlay {
  public:
    explicit DragFrame(wxWindow* parent);

    /// Moves the window into the frame, which it fills from now on.
    void setContent(wxWindow* content);
    /// Puts the frame beside the pointer, and shows it.
    void follow(const wxPoint& pointer);
};

/// Shows an icon, such as the picture of a gauge.
DragFrame* createImageDragFrame(wxWindow* parent, const Icon& icon);

} // namespace qwx
