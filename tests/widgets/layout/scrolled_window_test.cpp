#include "widgets/layout/scrolled_window.h"

#include "support/window_test.h"
#include "widgets/inputs/button_edit.h"
#include "widgets/layout/sizer_chain.h"

namespace {

class ScrolledWindows : public WindowTest {};

} // namespace

TEST_F(ScrolledWindows, ShowTheControlThatTabLeadsTo) {
    auto* const window = new qwx::ScrolledWindow(frame, wxVSCROLL | wxTAB_TRAVERSAL);
    auto rows = qwx::SizerChain::vertical();
    for (int row = 0; row < 30; ++row) rows.add(new qwx::ButtonEdit(window, "Fuel"), 0, wxEXPAND);
    window->SetSizer(rows.build());
    window->SetScrollRate(0, 16);
    settle();
    findIn<wxTextCtrl>(*window)->SetFocus();
    const wxRect seen = window->GetScreenRect();
    for (int tabs = 0; tabs < 2 * 30; ++tabs) { // at last to the first row again
        press(WXK_TAB);
        settle();
        ASSERT_TRUE(seen.Contains(wxWindow::FindFocus()->GetScreenRect())) << tabs;
    }
}
