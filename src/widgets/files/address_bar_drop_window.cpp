#include "widgets/files/address_bar_drop_window.h"

#include <algorithm>

#include <wx/sizer.h>

#include "widgets/core/panel.h"
#include "widgets/core/popup_placement.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"

namespace qwx {

FileAddressBarDropWindow::FileAddressBarDropWindow(wxWindow* parent, quor::Model& folders)
    : TransientFrame(parent), grid(new ModelGrid(this, wxVSCROLL | wxBORDER_SIMPLE)) {
    grid->setCellRenderer(new ModelTraitsRenderer(folders));
    grid->setModel(&folders);
    grid->setSelectionMode(SelectionMode::Rows);
    grid->setStretchColumn(AbstractGrid::lastColumn);
    grid->setRowHeight(guiFontLineHeight() + 8);
    grid->centreVertically();
    grid->setDimsInactiveSelection(false); // it never has the focus
    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(grid, 1, wxEXPAND);
    SetSizer(sizer);
}

int FileAddressBarDropWindow::preferredHeight() const {
    constexpr int mostRows = 12;
    constexpr int borders = 4;
    const int rowHeight = guiFontLineHeight() + 8;
    return std::clamp(grid->rowCount(), 1, mostRows) * rowHeight + borders;
}

void FileAddressBarDropWindow::popup(const wxRect& anchor) {
    placePopup(*this, preferredHeight(), anchor);
    TransientFrame::popup();
}

int FileAddressBarDropWindow::onMouseEvent(wxMouseEvent& event) {
    if (event.GetEventObject() != &grid->viewport() || event.GetWheelRotation() != 0) return App::Event_Skip;
    const int row = grid->hitTest(event.GetPosition() + grid->viewOriginPixels()).row;
    if (row >= 0 && row < grid->rowCount()) {
        selectRow(row);
        if (event.LeftUp()) acceptSelection();
    }
    return App::Event_Processed; // the grid would take the focus
}

int FileAddressBarDropWindow::onKeyDown(wxKeyEvent& event) {
    constexpr int pageRows = 10;
    switch (event.GetKeyCode()) {
        case WXK_TAB:
            dismiss();
            return App::Event_Skip;
        case WXK_RETURN:
        case WXK_NUMPAD_ENTER:
            acceptSelection();
            break;
        case WXK_UP:
            moveSelection(-1);
            break;
        case WXK_DOWN:
            moveSelection(1);
            break;
        case WXK_PAGEUP:
            moveSelection(-pageRows);
            break;
        case WXK_PAGEDOWN:
            moveSelection(pageRows);
            break;
        default:
            return App::Event_Skip;
    }
    return App::Event_Processed;
}

void FileAddressBarDropWindow::moveSelection(int rows) {
    const int last = grid->rowCount() - 1;
    if (last < 0) return;
    const int none = rows < 0 ? last : 0;
    selectRow(grid->selection().isEmpty() ? none
                                          : std::clamp(grid->selection().first().row() + rows, 0, last));
}

void FileAddressBarDropWindow::selectRow(int row) {
    grid->setSelection(quor::ModelSelection(grid->indexOf(row, 0)));
    grid->ensureVisible(row, -1);
}

void FileAddressBarDropWindow::acceptSelection() {
    const quor::ModelIndex chosen = grid->selection().first();
    const quor::Guard guard(this);
    if (chosen.isValid()) activated.emit({chosen.row(), 0});
    if (guard.isAlive()) dismiss();
}

} // namespace qwx
