#pragma once

#include "framework/models/model.h"
#include "widgets/grid/cell_renderer.h"
#include "widgets/inputs/combo_base.h"

namespace qwx {

/// A row chosen from a model, whose rows it lists in a pop-up grid. A choice out of the open list also comes
/// as `wxEVT_COMBOBOX`.
///
/// A slot may destroy the box: the signals that would follow aren't emitted then.
class ModelComboBox : public ComboBase<wxComboCtrl> {
  public:
    explicit ModelComboBox(wxWindow* parent, long style = 0);

    /// Another row is chosen: by the user, the program, or a change of the model. Tells the invalid index for
    /// none. Then comes the row's text, which comes alone when the row is renamed. The choice stays with a
    /// row that moves, without a signal.
    const quor::Signal<const quor::ModelIndex&> indexSignal;
    const quor::Signal<const quor::String&> textSignal;

    /// The model belongs to somebody else and may die first.
    void setModel(quor::Model* model);
    quor::Model* model() const { return rows.get(); }
    /// Draws the rows of the list, and the chosen one in the closed box.
    void setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer);

    const quor::ModelIndex& selectedIndex() const { return selection; }
    /// The invalid index chooses none.
    void setSelectedIndex(const quor::ModelIndex& index);
    /// Chooses the row with that text, in whatever case. Without one, the choice stays.
    void selectText(const quor::String& text);
    void moveSelection(int distance) override;
    /// For a selection of values that differ: "{Multiple}" in grey until a row is chosen. Emits no signal.
    void setMultiple();

    /// Makes the box wide enough for all rows.
    void fitWidthToRows();

    bool SetFont(const wxFont& font) override;

  private:
    class Popup;

    void select(const quor::ModelIndex& index);
    void onRowsInserted(const quor::ModelIndex& parent, int first, int last);
    void onRowsRemoved(const quor::ModelIndex& parent, int first, int last);
    void onModelChanged();
    quor::String selectedText(quor::ValueRole role) const;
    void showText();

    quor::GuardedPtr<quor::Model> rows;
    quor::ModelIndex selection;
    int knownRowCount = 0; // when the text was shown
    Popup* const popup;
};

} // namespace qwx
