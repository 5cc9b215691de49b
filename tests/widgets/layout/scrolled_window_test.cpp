/*
 * Checks when a scrolled window should move its contents and when it must not. Moving on with Tab
 * has to bring the focused control into view, also inside another scrolled window. Getting the
 * focus back from a dialog, or clicking a control that is partly visible, has to leave the
 * contents where they are. The tests fill a window with more rows than fit and compare positions
 * before and after.
 */
#include "widgets/layout/scrolled_window.h"

#include <wx/dialog.h>

#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/button_edit.h"
#include "widgets/layout/sizer_chain.h"

namespace {

class ScrolledWindows : public WindowTest {};

} // namespace

TEST_F(ScrolledWindows, ShowTheControlThatTabLeadsTo) {
    auto* const window = new qwx::ScrolledWindow(frame, wxVSCROLL | wxTAB_TRAVERSAL);
    auto rows = qwx::SizerChain::vertical();
    // Each row has two stops for Tab, the field and its button, hence 2 * 30 presses below.
    for (int row = 0; row < 30; ++row) rows.add(new qwx::ButtonEdit(window, "Fuel"), 0, wxEXPAND);
    window->SetSizer(rows.build());
    window->SetScrollRate(0, 16);
    settle();
    findIn<wxTextCtrl>(*window)->SetFocus();
    // In screen coordinates, so it stays valid while the contents scroll.
    const wxRect seen = window->GetScreenRect();
    for (int tabs = 0; tabs < 2 * 30; ++tabs) { // enough to return to the first row
        press(WXK_TAB);
        settle();
        ASSERT_TRUE(seen.Contains(wxWindow::FindFocus()->GetScreenRect())) << tabs;
    }
}

TEST_F(ScrolledWindows, ShowTheControlThatTabLeadsToWithinAnother) {
    auto* const page = new qwx::ScrolledWindow(frame, wxTAB_TRAVERSAL);
    // The outer window has no scroll bar of its own and is filled by the inner one, which has to
    // do the scrolling.
    auto* const window = new qwx::ScrolledWindow(page, wxVSCROLL | wxTAB_TRAVERSAL);
    page->SetSizer(qwx::SizerChain::vertical().add(window, 1, wxEXPAND).build());
    auto rows = qwx::SizerChain::vertical();
    for (int row = 0; row < 30; ++row) rows.add(new qwx::Button(window, "Fuel"));
    window->SetSizer(rows.build());
    window->SetScrollRate(0, 16);
    settle();
    findIn<qwx::Button>(*window)->SetFocus();
    const wxRect seen = window->GetScreenRect();
    for (int tabs = 0; tabs < 30; ++tabs) {
        press(WXK_TAB);
        settle();
        ASSERT_TRUE(seen.Contains(wxWindow::FindFocus()->GetScreenRect())) << tabs;
    }
}

TEST_F(ScrolledWindows, StayWhereTheyAreWhenADialogCloses) {
    auto* const window = new qwx::ScrolledWindow(frame, wxVSCROLL | wxTAB_TRAVERSAL);
    auto rows = qwx::SizerChain::vertical();
    for (int row = 0; row < 60; ++row) rows.add(new qwx::Button(window, "Fuel"), 0, wxEXPAND);
    window->SetSizer(rows.build());
    window->SetScrollRate(0, 1);
    settle();
    wxWindow* const first = findIn<qwx::Button>(*window);
    first->SetFocus();
    settle();
    // Scrolls the focused first button out of view, so that any attempt to show it again would
    // change the origin.
    window->Scroll(0, 200);
    const wxPoint place = window->viewOriginPixels();
    // Without enough rows to scroll, the comparison at the end would prove nothing.
    ASSERT_GT(place.y, 0);
    auto* const dialog = new wxDialog(frame, wxID_ANY, L"Up");
    auto* const button = new qwx::Button(dialog, "Click");
    dialog->Show();
    button->SetFocus();
    ASSERT_TRUE(runUntil([&] { return wxWindow::FindFocus() == button; }));
    dialog->Destroy();
    // The focus returns some time after the dialog is destroyed. Only then could the window have
    // scrolled, so the origin is checked after this wait.
    ASSERT_TRUE(runUntil([&] { return wxWindow::FindFocus() == first; }));
    settle();
    EXPECT_EQ(window->viewOriginPixels(), place);
}

TEST_F(ScrolledWindows, KeepWhatIsClickedWhereItIs) {
    auto* const window = new qwx::ScrolledWindow(frame, wxVSCROLL | wxTAB_TRAVERSAL);
    auto rows = qwx::SizerChain::vertical();
    std::vector<int> clicked;
    for (int row = 0; row < 60; ++row) {
        auto* const button = new qwx::Button(window, "Fuel");
        button->clicked.connect(button, [&clicked, row] { clicked.push_back(row); });
        rows.add(button, 0, wxEXPAND);
    }
    window->SetSizer(rows.build());
    window->SetScrollRate(0, 1);
    settle();
    constexpr int row = 40;
    // Children are kept in the order of their creation, so the index is the row.
    const wxWindow& button = *window->GetChildren()[row];
    const int height = window->GetClientSize().y;
    // Puts the button's top five pixels above the lower edge: with a top at 1000 and a height of
    // 600, it scrolls to 405.
    window->Scroll(0, button.GetPosition().y + 5 - height); // leaves five pixels of the button visible
    settle();
    const wxPoint place = button.GetPosition();
    // The press is three pixels above the edge, on the visible strip. It may focus the button, but
    // if that scrolled the contents, the release would meet another row and the click would be
    // lost.
    holdMouse(*window, {30, height - 3}, {30, height - 2});
    settle();
    releaseMouse();
    settle();
    EXPECT_EQ(button.GetPosition().y, place.y);
    EXPECT_EQ(clicked, std::vector{row});
}
