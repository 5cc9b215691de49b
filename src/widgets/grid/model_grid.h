#pragma once

#include "framework/models/model.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

/// Shows a model, and follows its changes. The model belongs to somebody else and may die first.
class AbstractModelGrid : public AbstractGrid {
  public:
    const quor::Signal<const quor::ModelSelection&> gridSelectionChanged; ///< in the shown model's indexes
    const quor::Signal<const quor::ModelSelection&> selectionChanged;     ///< in those of its root model
    const quor::Signal<const quor::ModelIndex&> clicked;
    const quor::Signal<const quor::ModelIndex&> doubleClicked;
    const quor::Signal<const quor::ModelIndex&> activated; ///< by a double click or Enter
    const quor::Signal<quor::Model*> modelChanged;

    /// Null shows nothing.
    virtual void setModel(quor::Model* model);
    quor::Model* model() const override { return shown.get(); }
    /// Null makes the cells read-only. The factory belongs to the caller.
    void setEditorFactory(quor::ModelEditorFactory* factory) { editorFactory = factory; }

    quor::String cellText(int row, int column) const override;
    quor::String cellToolTip(int row, int column) const override;
    int columnSpan(int row, int column) const override;
    int rowSpan(int row, int column) const override;
    int cellState(int row, int column) const override;
    quor::ModelIndex indexOf(int row, int column) const override;

    void setSelection(const quor::ModelSelection& selection) override;
    void clearSelection() override;
    bool isSelected(int row, int column) const override;
    void ensureIndexVisible(const quor::ModelIndex& index) override;
    void editCurrentCell(bool focus) override;

  protected:
    using AbstractGrid::AbstractGrid;

    void revealSelection() override;
    wxWindow* createEditor(int row, int column) override;
    void destroyEditor(wxWindow* window, int row, int column) override;
    void onCellMouseDown(const GridCellHit& hit) override;
    void onCellDoubleClick(const GridCellHit& hit) override;

  private:
    void readCounts();

    quor::GuardedPtr<quor::Model> shown;
    quor::ModelEditorFactory* editorFactory = nullptr;
};

/// Its columns have widths of their own.
class ModelGrid : public AbstractModelGrid {
  public:
    explicit ModelGrid(wxWindow* parent, long style = 0) : AbstractModelGrid(parent, style) {}
};

/// Its columns share the width of the grid.
class ModelGridAuto : public AbstractModelGrid {
  public:
    explicit ModelGridAuto(wxWindow* parent, long style = 0)
        : AbstractModelGrid(parent, style, std::make_unique<GridAxisAutoVariable>()) {}
};

} // namespace qwx
