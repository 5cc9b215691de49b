#pragma once

#include "widgets/frames/frame.h"

namespace qwx {

/// A translucent pop-up that is shown during a drag. Nothing can be dropped on it, and it never takes the
/// focus.
class DragOverlay : public Frame {
  public:
    /// The opacity is 255 for a solid window. Without a compositor, the window is always solid.
    DragOverlay(wxWindow* parent, const quor::String& name, wxByte opacity);

    void Raise() override;
};

/// Returns the innermost visible window at a position of the screen. Drag overlays are ignored.
wxWindow* findWindowBelowDrag(const wxPoint& position);

} // namespace qwx
