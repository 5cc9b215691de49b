/*
 * Checks that the frame around a dragged picture adds 2 pixels to its width and height, follows
 * the pointer, and is passed over in the search for the window below, which it would otherwise
 * hide.
 */
#include "widgets/dragging/drag_frame.h"

#include <wx/panel.h>

#include "support/window_test.h"

namespace {

class DragFrames : public WindowTest {};

TEST_F(DragFrames, ShowAPictureThatIsNoPlaceToDropAt) {
    auto* place = new wxPanel(frame);
    settle();
    auto* dragged = qwx::createImageDragFrame(place, wxBitmap(40, 30));
    EXPECT_EQ(dragged->GetSize(), wxSize(42, 32));
    const wxPoint pointer = place->ClientToScreen(wxPoint(100, 100));
    dragged->follow(pointer);
    ASSERT_TRUE(runUntil([&] { return dragged->GetScreenRect().Contains(pointer); }));
    EXPECT_EQ(qwx::findWindowBelowDrag(pointer), place);
    dragged->Destroy();
}

} // namespace
