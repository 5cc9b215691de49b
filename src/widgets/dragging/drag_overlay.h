#pragma once

#include "widgets/frames/frame.h"

namespace qwx {

/// A translucent pop-up that shows how a drag stands. It lies under the pointer, and is no place to drop at.
/// It never takes the keyboard's focus.
class DragOverlay : public Frame {
  public:
    /// Stands where the parent does. The opacity is 255 for a solid window; without a compositor, all are.
    DragOverlay(wxWindow* parent, const quor::String& name, wxByte opacity);

    void Raise() override;
};

/// The innermost window that the user sees at a position of the screen, below whatever is dragged over it.
wxWindow* findWindowBelowDrag(const wxPoint& position);

} // namespace qwx
