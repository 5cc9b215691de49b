/*
 * Shows folders in a list that opens beside the address bar, and reports the chosen row through
 * `activated`. The list's own signal and the Enter key both lead to `acceptSelection`, which emits
 * and then closes the window. `popup` computes the height from the rows each time, so it can be
 * called again when the model has changed.
 */
#include "widgets/files/address_bar_drop_window.h"

#include <algorithm>

#include <wx/sizer.h>

#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/grid/popup_list.h"
#include "widgets/popups/popup_placement.h"

namespace qwx {

FileAddressBarDropWindow::FileAddressBarDropWindow(wxWindow* parent, quor::Model& folders)
    : TransientFrame(parent), list(new PopupList(this)) {
    list->setCellRenderer(new ModelTraitsRenderer(folders));
    list->setModel(&folders);
    list->setRowHeight(guiFontLineHeight() + 8);
    list->look.centreVertically();
    list->activated.connect(this, &FileAddressBarDropWindow::acceptSelection);
    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(list, 1, wxEXPAND);
    SetSizer(sizer);
}

int FileAddressBarDropWindow::preferredHeight() const {
    constexpr int mostRows = 12;
    constexpr int borders = 4;
    const int rowHeight = guiFontLineHeight() + 8;
    // At a line height of 15, a row takes 23 pixels: 30 folders give 12 * 23 + 4 = 280, and an
    // empty list gives 27.
    return std::clamp(list->rowCount(), 1, mostRows) * rowHeight + borders;
}

void FileAddressBarDropWindow::popup(const wxRect& anchor) {
    placePopup(*this, preferredHeight(), anchor);
    list->keepSelectionAtRest();
    TransientFrame::popup();
}

int FileAddressBarDropWindow::onKeyDown(wxKeyEvent& event) {
    if (const int rows = highlightStep(event.GetKeyCode())) {
        list->moveHighlight(rows);
        return App::Event_Processed;
    }
    switch (event.GetKeyCode()) {
        case WXK_TAB:
            dismiss();
            return App::Event_Skip;
        case WXK_RETURN:
        case WXK_NUMPAD_ENTER:
            acceptSelection();
            break;
        default:
            return App::Event_Skip;
    }
    return App::Event_Processed;
}

void FileAddressBarDropWindow::acceptSelection() {
    const quor::ModelIndex chosen = list->selection().first();
    // A listener may destroy this window, which must not be touched afterwards.
    const quor::Guard guard(this);
    if (chosen.isValid()) activated.emit({chosen.row(), 0});
    if (guard.isAlive()) dismiss();
}

} // namespace qwx
