#include "widgets/grid/popup_list.h"

#include <algorithm>
#include <utility>

#include <wx/utils.h>

#include "widgets/windows/panel.h"

namespace qwx {

int highlightStep(int key) {
    constexpr int pageRows = 10;
    switch (key) {
        case WXK_UP:
        case WXK_NUMPAD_UP:
            return -1;
        case WXK_DOWN:
        case WXK_NUMPAD_DOWN:
            return 1;
        case WXK_PAGEUP:
        case WXK_NUMPAD_PAGEUP:
            return -pageRows;
        case WXK_PAGEDOWN:
        case WXK_NUMPAD_PAGEDOWN:
            return pageRows;
        default:
            return 0;
    }
}

PopupList::PopupList(wxWindow* parent)
    : ModelGridAuto(parent, wxVSCROLL | wxBORDER_SIMPLE) { // pop-ups have no border of their own
    setSelectionMode(SelectionMode::Rows);
    setRowHeightFollowsRenderer();
    look.setDimsInactiveSelection(false);
    look.setGreyWhenDisabled(false); // the disabled list also paints a closed combo box
    setDeleteKeyEnabled(false);
    setFindsByTyping(false);
    // Stops keys here, as the toolkit's pop-up would pass them back to the list.
    for (const auto& type : {wxEVT_KEY_DOWN, wxEVT_KEY_UP, wxEVT_CHAR}) {
        Bind(type, [](wxKeyEvent& event) {
            event.StopPropagation();
            event.Skip();
        });
    }
}

void PopupList::selectRow(int row) {
    setSelection(quor::ModelSelection(indexOf(row, 0)));
    ensureVisible(row, -1);
}

void PopupList::moveHighlight(int rows) {
    const int last = rowCount() - 1;
    if (last < 0) return;
    if (selection().isEmpty()) {
        selectRow(rows < 0 ? last : 0);
    } else {
        selectRow(std::clamp(selection().first().row() + rows, 0, last));
    }
}

void PopupList::keepSelectionAtRest() {
    lastPointer = wxGetMousePosition();
}

/// Replaces the grid's own handling, which would take the focus.
void PopupList::onMouse(wxMouseEvent& event) {
    const wxPoint pointer = viewport().ClientToScreen(event.GetPosition());
    const bool hasMoved =
        event.GetEventType() == wxEVT_MOTION && std::exchange(lastPointer, pointer) != pointer;
    if (!hasMoved && !event.LeftUp()) return;
    const int row = hitTest(event.GetPosition() + viewOriginPixels()).row;
    if (row < 0 || row >= rowCount()) return;
    selectRow(row);
    if (event.LeftUp()) activated.emit(selection().first());
}

} // namespace qwx
