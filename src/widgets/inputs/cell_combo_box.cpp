#include "widgets/inputs/cell_combo_box.h"

#include <utility>

#include "framework/base/value_scope.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/next_row.h"
#include "widgets/windows/document_steps.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

namespace {

/// The choice that a box has made since the keys came to it, because its user looked at another program.
struct {
    quor::GuardedPtr<const CellComboBox> box;
    unsigned keptTypings = 0;
    FieldSteps steps;
} made;

} // namespace

CellComboBox::CellComboBox(wxWindow* parent, long style) : ComboBox(parent, style) {
    Bind(wxEVT_KILL_FOCUS, [this](wxFocusEvent& event) {
        const quor::Guard self(this);
        const bool isFirst = made.box != this || made.keptTypings != keptTypings() || !made.steps.areNewest();
        if (isFirst) made = {this, keptTypings(), FieldSteps::begin()};
        finish();
        made.steps.end();
        if (self.isAlive() && !gtk::holdsFocus(*this)) made.box = nullptr;
        event.Skip(self.isAlive());
    });
    Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        const int key = event.GetKeyCode();
        const bool isArrow = key == WXK_UP || key == WXK_DOWN;
        AbstractGrid* const table =
            isArrow && isTyped && !IsPopupShown() && !event.HasModifiers() ? tableAround(*this) : nullptr;
        if (table) return goToNextRow(*table, key == WXK_UP ? -1 : 1, table->editedCell().column);
        event.Skip();
        if (key != WXK_ESCAPE) return;
        takeBack();
        const auto [box, kept, steps] = std::exchange(made, {});
        if (box == this && kept == keptTypings()) steps.undo();
    });
}

bool CellComboBox::ProcessEvent(wxEvent& event) {
    const wxEventType type = event.GetEventType();
    const bool isStep = type == wxEVT_KEY_DOWN || type == wxEVT_CHAR || type == wxEVT_MOUSEWHEEL;
    const auto* const letter = type == wxEVT_CHAR ? static_cast<wxKeyEvent*>(&event) : nullptr;
    if (letter && letter->GetUnicodeKey() > L' ' && !letter->HasModifiers()) isTyped = true;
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

void CellComboBox::setMultiple() {
    toldIndex = GetSelection();
    isToldMultiple = true;
    ComboBox::setMultiple();
}

void CellComboBox::finish() {
    if (!isUnfinished()) return;
    toldIndex = GetSelection();
    isToldMultiple = false;
    ComboBox::onSelectionChanged(toldIndex);
}

void CellComboBox::takeBack() {
    const quor::ValueScope holding(isHeld, true);
    setSelection(toldIndex);
    if (isToldMultiple) setMultiple();
}

void CellComboBox::onSelectionChanged(int index) {
    if (isHeld || IsPopupShown()) return; // letters reach the open list by a way of their own
    toldIndex = index;
    isToldMultiple = false;
    ComboBox::onSelectionChanged(index);
}

} // namespace qwx
