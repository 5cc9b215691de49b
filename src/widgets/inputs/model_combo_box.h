#pragma once

#include "framework/models/model.h"
#include "widgets/grid/cell_renderer.h"
#include "widgets/inputs/combo_base.h"

namespace qwx {

/// Lets the user choose a row of a model from a list. A choice from the open list also sends
/// `wxEVT_COMBOBOX`.
///
/// A slot may destroy the box.
class ModelComboBox : public ComboBase<wxComboCtrl> {
  public:
    explicit ModelComboBox(wxWindow* parent, long style = 0);

    /// Emitted when another row is chosen, by the user, the program or a change of the model. The index is
    /// invalid for none.
    const quor::Signal<const quor::ModelIndex&> indexSignal;
    /// Emitted after `indexSignal`, and when the chosen row is renamed.
    const quor::Signal<const quor::String&> textSignal;

    /// The model may be destroyed before the box.
    void setModel(quor::Model* model);
    quor::Model* model() const { return rows.get(); }
    /// Sets the renderer for the rows of the list, and for the chosen row in the closed box.
    void setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer);

    const quor::ModelIndex& selectedIndex() const { return selection; }
    /// Chooses a row, or none for the invalid index.
    void setSelectedIndex(const quor::ModelIndex& index);
    /// Chooses the row with that text, ignoring case. Does nothing if there is none.
    void selectText(const quor::String& text);
    void moveSelection(int distance) override;
    /// Shows "{Multiple}" in grey until a row is chosen. Call it if the selected objects have different
    /// values. Emits no signal.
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
    int knownRowCount = 0; // the number of rows when the text was last shown
    Popup* const popup;
};

} // namespace qwx
