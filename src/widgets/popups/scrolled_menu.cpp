/*
 * Wraps a scrolling panel in a transient frame: items go straight to the panel, opening sizes the
 * frame from the panel's measurements, and keys that reach the frame are handed to the panel. Add
 * the items before opening, as the size is worked out then.
 */
#include "widgets/popups/scrolled_menu.h"

#include <algorithm>

#include <wx/sizer.h>

#include "widgets/popups/popup_placement.h"
#include "widgets/popups/scrolled_menu_panel.h"

namespace qwx {

ScrolledMenu::ScrolledMenu(wxWindow* parent) : TransientFrame(parent), panel(new ScrolledMenuPanel(this)) {
    SetBackgroundColour(systemColour(wxSYS_COLOUR_3DDKSHADOW)); // visible as a border around the panel
    auto* sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(panel, 1, wxEXPAND | wxALL, 1);
    SetSizer(sizer);
}

void ScrolledMenu::addItem(const quor::String& text, const wxBitmap& bitmap, std::function<void()> action) {
    panel->addItem({text, bitmap, std::move(action)});
}

int ScrolledMenu::itemCount() const {
    return panel->itemCount();
}

void ScrolledMenu::popup(const wxRect& anchor, int mostRows) {
    const int rows = std::min(mostRows, itemCount());
    // The 2 is the border of one pixel above and below the panel. With rows of 24 pixels, 10 rows
    // need 242.
    SetMinSize({panel->measureWidth(), panel->itemHeight() * rows + 2});
    placePopup(*this, GetMinHeight(), anchor);
    TransientFrame::popup();
}

int ScrolledMenu::onKeyDown(wxKeyEvent& event) {
    // Tab closes the menu but isn't used up here.
    if (event.GetKeyCode() == WXK_TAB) {
        dismiss();
        return App::Event_Skip;
    }
    panel->onKey(event.GetKeyCode());
    return App::Event_Processed;
}

} // namespace qwx
