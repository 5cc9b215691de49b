/*
 * Checks that a window can be given up for later destruction, even by its own event handler, and
 * that this does no harm if the window dies earlier.
 */
#include "widgets/windows/destroy_later.h"

#include <wx/panel.h>
#include <wx/weakref.h>

#include "support/window_test.h"

namespace {

using DestroyLater = WindowTest;

} // namespace

TEST_F(DestroyLater, LetsAWindowGoFromItsOwnHandler) {
    const wxWeakRef<wxWindow> panel(new wxPanel(frame));
    bool wasThere = false;
    panel->Bind(wxEVT_SIZE, [&](wxSizeEvent&) {
        qwx::destroyLater(panel);
        // The weak reference is still set, so the handler can go on using the window after the
        // call.
        wasThere = panel;
    });
    wxSizeEvent event(wxSize(1, 1), panel->GetId());
    panel->ProcessWindowEvent(event);
    EXPECT_TRUE(wasThere);
    runPosted();
    EXPECT_FALSE(panel);
}

TEST_F(DestroyLater, LeavesWindowsAloneThatAreGone) {
    auto* parent = new wxPanel(frame);
    auto* child = new wxPanel(parent);
    qwx::destroyLater(child);
    qwx::destroyLater(parent);
    qwx::destroyLater(parent);
    qwx::destroyLater(nullptr);
    // Takes the child along, so by the time the posted work runs, both windows are gone, though
    // one was queued once and the other twice.
    parent->Destroy();
    runPosted();
    EXPECT_TRUE(frame->GetChildren().empty());
}
