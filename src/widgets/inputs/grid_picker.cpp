/*
 * Lets the user choose a row of a model from a popup list, from suggestions for typed text, or by
 * stepping with the arrow keys and the wheel. These ways meet in `setIndex`, which asks `accepts`,
 * closes both lists, stores `current` and reports a new row through `notifyIndexChanged`. The
 * popup list is created when it is first opened and takes its model from `suggestions`. The focus
 * stays in the picker while a list is open, so the picker passes keys and wheel events on to it.
 */
#include "widgets/inputs/grid_picker.h"

#include <algorithm>

#include <wx/sizer.h>

#include "framework/models/model.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/popup_list.h"
#include "widgets/inputs/pointed_window.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/popups/popup_placement.h"
#include "widgets/popups/transient_window.h"

namespace qwx {

using quor::ModelIndex;

namespace {

constexpr int besideLine = 8; // by how much a field is higher than its text

} // namespace

GridPicker::GridPicker(wxWindow* parent)
    : Panel(parent, wxTAB_TRAVERSAL), suggestions(this), button(new Button(this, "...")) {
    const int side = guiFontLineHeight() + besideLine;
    button->SetMinSize({side, side});
    button->setAcceptsFocus(false);
    button->clicked.connect(this, [this] { popup(); });
    button->Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent&) { popup(); });
    suggestions.filter = SuggestionFilter::AllWithoutText;
    suggestions.accepted.connect(this, [this](const ModelIndex& index) { setIndex(index); });
    watchPointer();
    Bind(wxEVT_MOUSEWHEEL, &GridPicker::onWheel, this);
    auto* const row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(button, 0, wxEXPAND);
    SetSizer(row);
}

GridPicker::~GridPicker() {
    // The list is a child window, which the toolkit destroys only after this body. It is dismissed
    // first, while the picker's members still exist.
    hidePopup();
}

void GridPicker::setContent(wxWindow* content) {
    // Goes before the button and takes all the spare width, as the button has the proportion 0.
    GetSizer()->Insert(0, content, 1, wxEXPAND);
    GetSizer()->SetSizeHints(this);
}

void GridPicker::createPopup() {
    list = new TransientWindow(this, wxBORDER_NONE);
    // `createGrid` is virtual and belongs to derived classes, so the constructor couldn't call it.
    // This is why the list is made on demand.
    grid = createGrid(list);
    grid->setModel(suggestions.model());
    grid->activated.connect(this, &GridPicker::acceptHighlighted);
    auto* const whole = new wxBoxSizer(wxVERTICAL);
    whole->Add(grid, 1, wxEXPAND);
    list->SetSizer(whole);
}

void GridPicker::setModel(quor::Model* model) {
    // An index into the old model would mean nothing in the new one. The choice is dropped without
    // a signal.
    current = {};
    if (grid) grid->setModel(model);
    suggestions.setModel(model);
}

bool GridPicker::setIndex(const ModelIndex& index) {
    // Choosing the present row again still closes the lists and returns true, but emits nothing. A
    // refused row leaves the lists and the choice as they are.
    const bool isNew = !(index == current);
    if (isNew && accepts && !accepts(index)) return false;
    const ModelIndex chosen = index; // a copy, as the index may belong to a list that closes
    suggestions.close();
    hidePopup();
    current = chosen;
    // A slot may destroy the picker, so no member is used after this call. `current` is already
    // set, so slots see the new row.
    if (isNew) notifyIndexChanged(chosen);
    return true;
}

void GridPicker::selectByText(const quor::String& text) {
    const quor::Model* const model = suggestions.model();
    // Keeps the present row if its text fits. Among rows with equal texts, a search could jump to
    // another one.
    if (!model || (current.isValid() && model->getText(current) == text)) return;
    const ModelIndex exact = model->find(text, quor::ValueRole::Text, true);
    // If neither search finds a row, the invalid index takes the choice away.
    setIndex(exact.isValid() ? exact : model->find(text, quor::ValueRole::Text, false));
}

void GridPicker::stepIndex(int rows) {
    const int count = suggestions.model() ? suggestions.model()->rowCount() : 0;
    // Stops at the ends: in a model of 5 rows, 4 steps down from row 3 lead to row 4. At an end,
    // the index is unchanged and no signal is emitted.
    if (count > 0) setIndex({std::clamp(current.row() + rows, 0, count - 1), 0});
}

// The list.

void GridPicker::popup() {
    if (isPopupShown()) return;
    if (!list) createPopup();
    suggestions.close();
    SetFocus();
    // The highlight starts at the chosen row and can then move freely. `current` changes only when
    // the user accepts.
    grid->setSelection(current.isValid() ? quor::ModelSelection(current) : quor::ModelSelection());
    placePopup(*list, suggestions.listHeight(*grid), GetScreenRect());
    if (current.isValid()) grid->ensureVisible(current.row(), -1);
    list->popup();
}

void GridPicker::hidePopup() {
    if (list) list->dismiss();
}

bool GridPicker::isPopupShown() const {
    return list && list->IsShown();
}

void GridPicker::moveHighlight(int rows) {
    const int count = grid->rowCount();
    if (count == 0) return;
    const auto& selection = grid->selection();
    // Without a highlight, either direction leads to the first row, so the first Down isn't
    // counted as a step past it.
    const int row = selection.isEmpty() ? 0 : std::clamp(selection.first().row() + rows, 0, count - 1);
    grid->setSelection(quor::ModelSelection(grid->indexOf(row, 0)));
    grid->ensureVisible(row, -1);
}

/// Chooses the highlighted row, and emits the signals even if it was chosen already.
void GridPicker::acceptHighlighted() {
    const int row = grid->selection().isEmpty() ? -1 : grid->selection().first().row();
    const ModelIndex index = row < 0 ? ModelIndex() : ModelIndex(row, 0);
    hidePopup();
    // Asks before `current` is cleared, so that a refusal doesn't lose the choice. For a valid
    // row, `setIndex` then asks once more.
    if (accepts && !accepts(index)) return;
    current = {};
    setIndex(index);
}

void GridPicker::OnInternalIdle() {
    Panel::OnInternalIdle();
    // The picker may vanish with its page or form while a list is open. The lists are windows of
    // their own and have to be closed here.
    if (IsShownOnScreen()) return;
    suggestions.close();
    hidePopup();
}

// Keys and the wheel.

void GridPicker::onKeyDown(wxKeyEvent& event) {
    if (isPopupShown()) return onPopupKey(event);
    if (suggestions.isPopupShown()) return suggestions.onKeyDown(event);
    const int key = event.GetKeyCode();
    if (event.ControlDown() || (key != WXK_UP && key != WXK_DOWN && key != WXK_F4)) return event.Skip();
    const quor::Guard guard(this);
    popup(); // may also open a dialog, during which the picker may be destroyed
    // An arrow key opens the list and moves at once: from row 3, Down highlights row 4, while F4
    // leaves the highlight at row 3.
    if (key != WXK_F4 && guard.isAlive() && isPopupShown()) moveHighlight(key == WXK_UP ? -1 : 1);
}

void GridPicker::onPopupKey(wxKeyEvent& event) {
    if (event.HasModifiers()) return event.Skip();
    // The step is 0 for keys that don't move the highlight, which go on to the switch. Keys
    // without a case there are swallowed, so typing doesn't reach the text box under an open list.
    if (const int rows = highlightStep(event.GetKeyCode())) return moveHighlight(rows);
    switch (event.GetKeyCode()) {
        case WXK_RETURN:
        case WXK_NUMPAD_ENTER:
            return acceptHighlighted();
        case WXK_ESCAPE:
        case WXK_CANCEL:
            return hidePopup();
        case WXK_HOME:
        case WXK_NUMPAD_HOME:
            // A move by the whole row count passes the end, and `moveHighlight` clamps it: of 10
            // rows, row 3 leads to -7 and so to row 0.
            return moveHighlight(-grid->rowCount());
        case WXK_END:
        case WXK_NUMPAD_END:
            return moveHighlight(grid->rowCount());
        case WXK_LEFT:
        case WXK_RIGHT:
            if (!grid->selection().isEmpty())
                grid->setExpanded(grid->selection().first(), event.GetKeyCode() == WXK_RIGHT);
    }
}

void GridPicker::onWheel(wxMouseEvent& event) {
    if (suggestions.isPopupShown()) {
        suggestions.onMouseWheel(event);
    } else if (isPopupShown()) {
        grid->ProcessWindowEvent(event);
    } else if (!IsDescendant(FindFocus()) || !isPointedAt(*this)) {
        event.Skip(); // lets the form scroll
    } else if (const int steps = wheel.add(event)) {
        stepIndex(-steps);
    }
}

// The text box.

AbstractCustomModelGridPicker::AbstractCustomModelGridPicker(wxWindow* parent)
    : GridPicker(parent), edit(new TextEdit(this)) {
    edit->SetMinSize({2 * (guiFontLineHeight() + besideLine), wxDefaultCoord});
    edit->Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) { onKeyDown(event); });
    edit->edited.connect(
        this, [this](const quor::String& text) { suggestions.showSuggestions(text, GetScreenRect()); });
    edit->committed.connect(this, [this](const quor::String& text) { selectByText(text); });
    edit->enterPressed.connect(this, [this](const quor::String& text) { textEntered.emit(text); });
    setContent(edit);
}

void AbstractCustomModelGridPicker::SetFocus() {
    // `popup` calls this too. The keys for an open list therefore arrive at the text box, whose
    // handler passes them on.
    edit->SetFocus();
}

void AbstractCustomModelGridPicker::notifyIndexChanged(const ModelIndex& index) {
    const quor::Model* const model = suggestions.model();
    const quor::String text = model && index.isValid() ? model->getText(index) : quor::String();
    // The text is set before the signals, so that a slot finds the box up to date. An invalid
    // index empties it.
    edit->setText(text);
    const quor::Guard self(this);
    textPicked.emit(text);
    if (self.isAlive()) GridPicker::notifyIndexChanged(index);
}

/// While no list is open, makes the arrow keys choose the next row.
void AbstractCustomModelGridPicker::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    // An arrow key with Alt or Shift isn't a step. It goes to the base class, which opens the
    // list.
    const bool isArrow = (key == WXK_UP || key == WXK_DOWN) && !event.HasAnyModifiers();
    if (isArrow && !isPopupShown() && !suggestions.isPopupShown()) {
        stepIndex(key == WXK_UP ? -1 : 1);
    } else {
        GridPicker::onKeyDown(event);
    }
}

AbstractModelGrid* AbstractModelGridPicker::createGrid(wxWindow* popup) {
    // The popup window is the parent of the new list and so destroys it.
    return new PopupList(popup);
}

} // namespace qwx
