#pragma once

#include "widgets/dragging/drag_overlay.h"
#include "widgets/graphics/icon.h"

namespace qwx {

/// Shows a picture that follows the pointer during a drag. The drag's handler shows, moves and destroys it.
class DragFrame final : public DragOverlay {
  public:
    explicit DragFrame(wxWindow* parent);

    /// Moves the window into the frame, and makes it fill the frame.
    void setContent(wxWindow* content);
    /// Moves the frame's upper left corner to the pointer, and shows the frame.
    void follow(const wxPoint& pointer);
};

/// Makes a frame that shows an icon, such as the picture of a gauge.
DragFrame* createImageDragFrame(wxWindow* parent, const Icon& icon);

} // namespace qwx
