#include "widgets/inputs/cell_combo_box.h"

#include <utility>

#include "framework/base/value_scope.h"

namespace qwx {

CellComboBox::CellComboBox(wxWindow* parent, long style) : ComboBox(parent, style) {
    Bind(wxEVT_KILL_FOCUS, [this](wxFocusEvent& event) {
        const quor::Guard self(this);
        finish();
        event.Skip(self.isAlive());
    });
    Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        if (event.GetKeyCode() == WXK_ESCAPE) takeBack();
        event.Skip();
    });
}

bool CellComboBox::ProcessEvent(wxEvent& event) {
    const wxEventType type = event.GetEventType();
    const bool isStep = type == wxEVT_KEY_DOWN || type == wxEVT_CHAR || type == wxEVT_MOUSEWHEEL;
    const quor::Guard self(this); // a shortcut may close the window
    const bool wasHeld = std::exchange(isHeld, isStep);
    const bool isProcessed = ComboBox::ProcessEvent(event);
    if (self.isAlive()) isHeld = wasHeld;
    return isProcessed;
}

bool CellComboBox::Validate() {
    const quor::Guard self(this);
    finish();
    return !self.isAlive() || ComboBox::Validate();
}

void CellComboBox::finish() {
    if (!isUnfinished()) return;
    toldIndex = GetSelection();
    ComboBox::onSelectionChanged(toldIndex);
}

void CellComboBox::takeBack() {
    const quor::ValueScope holding(isHeld, true);
    setSelection(toldIndex);
}

void CellComboBox::onSelectionChanged(int index) {
    if (isHeld || IsPopupShown()) return; // letters reach the open list by a way of their own
    toldIndex = index;
    ComboBox::onSelectionChanged(index);
}

} // namespace qwx
