/*
 * Shows one row of a model in a closed box and all rows in a pop-up list. Choices by the user and
 * the program pass through `setSelectedIndex` to `select`, which stores the index, updates the
 * text and then emits the signals. Changes of the model shift the stored row, find it again by its
 * text, or clear it. The text in the box therefore also serves as the memory of what was chosen.
 */
#include "widgets/inputs/model_combo_box.h"

#include <algorithm>
#include <optional>
#include <utility>

#include <wx/dcclient.h>

#include "widgets/grid/next_row.h"
#include "widgets/grid/popup_list.h"
#include "widgets/windows/panel.h"

namespace qwx {

using quor::ModelIndex;

namespace {

constexpr int spareHeight = 16;     // free height in the list
constexpr int widthBesideText = 32; // the width of the button and the borders

} // namespace

class ModelComboBox::Popup final : public wxComboPopup {
  public:
    explicit Popup(ModelComboBox& box) : box(box) {}

    // Set by `Create`, which the toolkit calls within `SetPopupControl`, as `LazyCreate` isn't
    // overridden. The box's methods use it without a check.
    PopupList* list = nullptr;
    bool drawsFace = false; ///< true if the list's renderer also draws the closed box

    bool Create(wxWindow* parent) override {
        list = new PopupList(parent);
        list->look.centreVertically();
        list->setFindsByTyping(true);
        list->activated.connect(&box, [this](const ModelIndex& index) { choose(index.row()); });
        list->viewport().Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
            const int row = list->selection().first().row();
            // Tab chooses the selected row, as a click would. Without a selection the row is
            // negative, and the key is passed on.
            const bool chooses = event.GetKeyCode() == WXK_TAB && row >= 0;
            event.Skip(!chooses);
            if (chooses) choose(row);
        });
        return true;
    }
    wxWindow* GetControl() override { return list; }
    wxString GetStringValue() const override { return box.GetValue(); }

    void OnPopup() override {
        if (box.selection.isValid()) {
            list->selectRow(box.selection.row());
        } else {
            list->clearSelection();
        }
        list->keepSelectionAtRest();
        // Sent after the chosen row is selected, or that selection would undo the search. The
        // exchange makes sure that the letter is used only once.
        if (std::optional<wxKeyEvent> letter = std::exchange(opening, std::nullopt))
            list->viewport().HandleWindowEvent(*letter);
    }

    /// Handles a letter in the closed box: opens the list, and selects the row that begins with the letter.
    void OnComboCharEvent(wxKeyEvent& event) override {
        const wxChar letter = event.GetUnicodeKey();
        // Leaves spaces, control characters and shortcuts to the toolkit. Shift doesn't count as a
        // modifier here, so capital letters open the list too.
        if (letter <= L' ' || letter == WXK_DELETE || event.HasModifiers()) return event.Skip();
        constexpr long longPause = 60'000; // so that the list starts a new word with this letter
        opening = event;
        opening->SetTimestamp(event.GetTimestamp() + longPause);
        box.wxComboCtrl::Popup();
    }

    wxSize GetAdjustedSize(int minimumWidth, int preferredHeight, int maximumHeight) override {
        list->updateLayout();
        int height = list->GetBestSize().y + spareHeight;
        // A preferred height below 16, such as the default of -1, is ignored. Rows of 184 pixels
        // then ask for 200, and a maximum of 150 cuts that to 150.
        if (preferredHeight >= spareHeight) height = std::min(height, preferredHeight);
        return {minimumWidth, std::min(height, maximumHeight)};
    }

    void PaintComboControl(wxDC& dc, const wxRect& area) override {
        if (box.paintFieldAndHint(dc, area)) return;
        if (!drawsFace || !box.rows || !box.selection.isValid()) {
            box.PrepareBackground(dc, area, 0);
            return box.paintValue(dc, area);
        }
        const CellStates state = CellStates()
                                     .withIf(box.ShouldDrawFocus(), CellState::Selected)
                                     .withIf(!box.IsEnabled(), CellState::Disabled);
        GridCellRenderInfo cell(*list, dc, box.selection.row(), 0, area, state);
        list->cellRenderer().draw(cell);
    }

  private:
    void choose(int row) {
        Dismiss();
        // The box owns this pop-up, so after a slot has destroyed the box, neither may be touched.
        // Choosing the same row again emits no signal of the box, but still calls `tellChoice`.
        const quor::Guard guard(&box);
        box.setSelectedIndex({row, 0});
        if (guard.isAlive()) tellChoice(box);
    }

    ModelComboBox& box;
    std::optional<wxKeyEvent> opening;
};

ModelComboBox::ModelComboBox(wxWindow* parent, long style)
    : ComboBase(parent, style | wxCB_READONLY), popup(new Popup(*this)) {
    SetPopupControl(popup);
    SetCanFocus(true); // otherwise the toolkit would give the box's focus to the pop-up
}

void ModelComboBox::setModel(quor::Model* model) {
    if (rows) {
        rows->changed.disconnect(this);
        rows->rowsInserted.disconnect(this);
        rows->rowsRemoved.disconnect(this);
    }
    rows = model;
    if (model) {
        model->changed.connect(this, &ModelComboBox::onModelChanged);
        model->rowsInserted.connect(this, &ModelComboBox::onRowsInserted);
        model->rowsRemoved.connect(this, &ModelComboBox::onRowsRemoved);
    }
    popup->list->setModel(model);
    // Looks for the old choice in the new model, so it survives the exchange if its text is found
    // there.
    onModelChanged();
}

void ModelComboBox::setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer) {
    popup->list->setCellRenderer(std::move(renderer));
    popup->drawsFace = true;
    Refresh();
}

void ModelComboBox::onRowsInserted(const ModelIndex& parent, int first, int last) {
    // The same row stays chosen, so no signal is needed: if rows 2 to 3 are inserted, a choice of
    // 5 becomes 5 + 3 - 2 + 1 = 7.
    if (parent.isNull() && selection.isValid() && first <= selection.row())
        selection = {selection.row() + last - first + 1, 0};
}

void ModelComboBox::onRowsRemoved(const ModelIndex& parent, int first, int last) {
    if (!parent.isNull() || !selection.isValid() || first > selection.row()) return;
    if (last >= selection.row()) return select({});
    // If rows 1 to 2 are removed, a choice of 5 becomes 5 - 2 = 3.
    selection = {selection.row() - (last - first + 1), 0};
}

/// Finds the chosen row after a change of the model. A model that sorts or filters doesn't report where its
/// rows have moved, so the row is found by its text.
void ModelComboBox::onModelChanged() {
    // Still the text from before the change, as only `showText` replaces it.
    const quor::String shown = GetValue();
    const bool exists = rows && rows->isValid(selection);
    if (!selection.isValid() || (exists && selectedText(quor::ValueRole::Text) == shown)) return showText();
    const ModelIndex moved = rows ? rows->find(shown, quor::ValueRole::Text, true) : ModelIndex();
    if (moved.isValid()) {
        selection = {moved.row(), 0};
        showText();
    } else if (exists && rows->rowCount() == knownRowCount) {
        showText();
        textSignal.emit(GetValue());
    } else {
        select({});
    }
}

quor::String ModelComboBox::selectedText(quor::ValueRole role) const {
    return rows && selection.isValid() ? rows->getText(selection, role) : quor::String();
}

void ModelComboBox::showText() {
    knownRowCount = rows ? rows->rowCount() : 0;
    SetText(selectedText(quor::ValueRole::Text));
    Refresh();
}

void ModelComboBox::select(const ModelIndex& index) {
    const bool isNew = !(std::exchange(selection, index) == index);
    // Runs even for the same index, since the row's text or the "{Multiple}" state may have
    // changed. It comes before the signals, so that slots see the new state.
    showText();
    if (!isNew) return;
    const quor::Guard self(this);
    // Passes a copy, as a slot may choose another row or destroy the box while the reference is in
    // use.
    indexSignal.emit(ModelIndex(selection));
    if (self.isAlive()) textSignal.emit(GetValue());
}

void ModelComboBox::setSelectedIndex(const ModelIndex& index) {
    endMultiple();
    // An index that the model doesn't have means no choice. The column is dropped, so that
    // comparisons depend on the row alone.
    select(rows && rows->isValid(index) ? ModelIndex(index.row(), 0) : ModelIndex());
}

void ModelComboBox::selectText(const quor::String& text) {
    const ModelIndex found = rows ? rows->find(text, quor::ValueRole::Text, false) : ModelIndex();
    if (found.isValid()) setSelectedIndex(found);
}

void ModelComboBox::moveSelection(int distance) {
    const int count = rows ? rows->rowCount() : 0;
    // Stops at the ends: in 5 rows, a move by 4 from row 3 gives row 4. An empty model changes
    // nothing.
    if (count > 0) setSelectedIndex({std::clamp(startingRow(selection.row()) + distance, 0, count - 1), 0});
}

void ModelComboBox::setMultiple() {
    // Empties the selection directly, not through `select`, which would emit signals.
    beginMultiple(std::exchange(selection, {}).row());
    showText();
}

void ModelComboBox::fitWidthToRows() {
    const wxClientDC dc(this);
    int width = 0;
    for (int row = 0; rows && row < rows->rowCount(); ++row)
        width = std::max(width, dc.GetTextExtent(rows->getText({row, 0})).x);
    SetInitialSize({std::max(width, GetBestSize().x) + widthBesideText, wxDefaultCoord});
}

bool ModelComboBox::SetFont(const wxFont& font) {
    popup->list->SetFont(font);
    return wxComboCtrl::SetFont(font);
}

} // namespace qwx
