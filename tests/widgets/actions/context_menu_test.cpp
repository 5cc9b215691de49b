/*
 * Opens a context menu by keyboard and checks that it appears at the selected row or the focused
 * button, not at the mouse. The fixture presses Shift+F10 while a timer looks for the open menu,
 * notes its position and closes it, so that the test can go on.
 */
#include "widgets/actions/context_menu.h"

#include <wx/timer.h>

#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/panel.h"

namespace {

class ContextMenus : public WindowTest {
  protected:
    /// Returns where the menu was that Shift+F10 has opened.
    wxPoint placeOfMenu() {
        wxPoint place;
        wxTimer watch;
        watch.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
            const std::optional<wxRect> open = qwx::gtk::openMenuArea();
            if (!open) return;
            watch.Stop();
            place = open->GetPosition();
            qwx::gtk::closeOpenMenu();
        });
        // The timer must run before the key is sent, because it has to find and close the menu
        // while the program is still busy with it.
        watch.Start(20);
        press(WXK_F10, wxMOD_SHIFT);
        EXPECT_TRUE(runUntil([&] { return !watch.IsRunning(); }));
        return place;
    }
};

} // namespace

TEST_F(ContextMenus, OpenWhereTheKeyboardIs) {
    quor::StandardItemModel model;
    for (int row = 0; row < 10; ++row) model.append(new quor::StandardModelItem("Row"));
    auto* const panel = new qwx::Panel(frame);
    auto* const grid = new qwx::ModelGridAuto(panel);
    auto* const button = new qwx::Button(panel, "Add");
    panel->SetSizer(qwx::SizerChain::vertical().add(grid, 1, wxEXPAND).add(button).build());
    // The grid and the button have no handler here; their context menu events travel up to the
    // panel.
    panel->Bind(wxEVT_CONTEXT_MENU, [panel](wxContextMenuEvent&) {
        qwx::MenuPopup menu;
        menu.append("Copy", [] {});
        qwx::popUpContextMenu(*panel, menu);
    });
    grid->setModel(&model);
    settle();
    // The mouse is far from both expected places, so a menu that opened at the pointer would fail.
    moveMouse(*panel, {400, 20});

    grid->setSelection(quor::ModelSelection(quor::ModelIndex(6, 0)));
    grid->SetFocus();
    const wxRect row = grid->cellClientRect(6, 0);
    // The cell's rectangle is relative to the viewport, but the menu's position is on the screen.
    const wxPoint below = grid->viewport().ClientToScreen(row.GetBottomLeft());
    const auto isNear = [](wxPoint place, wxPoint wanted) {
        return std::abs(place.x - wanted.x) < 5 && std::abs(place.y - wanted.y) < 5;
    };
    const wxPoint atRow = placeOfMenu();
    EXPECT_TRUE(isNear(atRow, below)) << atRow.x << ", " << atRow.y;
    button->SetFocus();
    const wxPoint atButton = placeOfMenu();
    EXPECT_TRUE(isNear(atButton, button->GetScreenRect().GetBottomLeft()))
        << atButton.x << ", " << atButton.y;
    // The model is a local that dies before the frame and its grid, so the grid has to let go of
    // it first.
    grid->setModel(nullptr);
}
