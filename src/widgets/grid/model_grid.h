#pragma once

#include <memory>
#include <optional>

#include "framework/models/model.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

/// How a model grid answers to mouse, keys and changes of its model.
struct ModelGridBehaviour {
    bool rightClickSelects = true; ///< unless the cell is selected already
    /// The first movement begins a drag, and drags never extend the selection.
    bool dragsAtOnce = false;
    bool keysToggleCheckBox = true; ///< Enter and Space
    bool doubleClickTogglesCheckBox = true;
    /// What is selected stays so where rows change their places, rather than the places.
    bool keepsSelectionByModel = false;
    bool clicksOnRelease = false; ///< `clicked` is emitted when the button goes up
    /// For the time of many changes: they lead to one update afterwards.
    bool defersModelUpdates = false;
};

/// Shows a model, and follows its changes. The model belongs to somebody else and may die first.
///
/// The selection is told in the indexes of the shown model, and as the model selection in those of its root
/// model, where the data is.
class AbstractModelGrid : public AbstractGrid {
  public:
    const quor::Signal<const quor::ModelSelection&> gridSelectionChanged;
    /// Tells the model selection.
    const quor::Signal<const quor::ModelSelection&> selectionChanged;
    const quor::Signal<const quor::ModelIndex&> clicked;
    const quor::Signal<const quor::ModelIndex&> doubleClicked;
    const quor::Signal<const quor::ModelIndex&> activated; ///< by a double click or Enter
    // These two tell indexes of the root model.
    const quor::Signal<const quor::ModelIndex&> clickedSource;
    const quor::Signal<const quor::ModelIndex&> activatedSource; ///< by a double click
    /// The user drags the selection. Without a slot, dragging selects cells.
    const quor::Signal<const GridCellHit&> dragStarted;
    const quor::Signal<quor::Model*> modelChanged;
    // A menu is wanted for what is selected: the first index of the model selection, and the position on the
    // screen.
    const quor::Signal<const quor::ModelIndex&> rightClicked;
    const quor::Signal<const quor::ModelIndex&, wxPoint> contextMenu;
    const quor::Signal<const quor::ModelIndex&, bool> checkToggled;

    ModelGridBehaviour behaviour;

    /// Null shows nothing.
    virtual void setModel(quor::Model* model);
    quor::Model* model() const override { return shown.get(); }
    /// Null makes the cells read-only. The factory belongs to the caller.
    void setEditorFactory(quor::ModelEditorFactory* factory) { editorFactory = factory; }

    quor::String cellText(int row, int column) const override;
    quor::String cellToolTip(int row, int column) const override;
    int columnSpan(int row, int column) const override;
    int rowSpan(int row, int column) const override;
    CellStates cellState(int row, int column) const override;
    GridCellColours cellColours(const GridCellRenderInfo& info) const override;
    quor::ModelIndex indexOf(int row, int column) const override;

    void setSelection(const quor::ModelSelection& selection) override;
    void clearSelection() override;
    bool isSelected(int row, int column) const override;
    const quor::ModelSelection& modelSelection() const { return rootSelection; }
    void setModelSelection(const quor::ModelSelection& selection);
    /// The selection in the indexes of another model behind the shown one.
    quor::ModelSelection selectionIn(const quor::Model& other) const;
    void setSelectionFrom(const quor::ModelSelection& selection, const quor::Model& other);
    bool moveSelection(int columns, int rows) override;
    void extendSelection(int columns, int rows);

    void ensureIndexVisible(const quor::ModelIndex& index) override;
    virtual void ensureSourceIndexVisible(const quor::ModelIndex& rootIndex);
    virtual void ensureSourceSelectionVisible(const quor::ModelSelection& selection);

    /// Removes what is selected, and selects what has come to its place. False when nothing was removed.
    bool eraseSelection();

    void editCurrentCell(bool focus) override;
    void editLastRow();
    void toggleCheck(const quor::ModelIndex& index);
    // Trees do these.
    virtual void setExpanded(const quor::ModelIndex&, bool /*expanded*/) {}
    virtual void setAllExpanded(bool /*expanded*/) {}

    /// Shows where something would be dropped: as a line above or below the cell or row, or as a frame around
    /// it. There is one marker at most.
    void setDropMarker(quor::ModelDrop where, const quor::ModelIndex& target);
    void clearDropMarker();

    void updateLayout() override;
    void noteShownValue() override { shownValue = cellText(editedCell().row, editedCell().column); }

  protected:
    using AbstractGrid::AbstractGrid;

    /// What a drop marker covers of a cell in the first column.
    virtual wxRect markerRect(const wxRect& cell, const quor::ModelIndex&) const { return cell; }
    virtual void startDrag(const GridCellHit& hit);

    void drawOverlay(wxDC& dc) override;
    void revealSelection() override;
    wxWindow* createEditor(int row, int column) override;
    void destroyEditor(wxWindow* window, const TrackedCell& edited) override;
    void onCellMouseDown(const GridCellHit& hit) override;
    void onCellClick(const GridCellHit& hit) override;
    void onCellDoubleClick(const GridCellHit& hit) override;
    void onCellDrag(const GridCellHit& hit) override;
    void onMouse(wxMouseEvent& event) override;
    void onCaptureLost() override;
    void onKeyDown(wxKeyEvent& event) override;
    void onKeyUp(wxKeyEvent& event) override;
    void onContextMenu(wxContextMenuEvent& event) override;
    bool onDeleteKey() override { return eraseSelection(); }
    bool tabMovesBetweenCells() const override;

  private:
    struct DropMarker {
        quor::ModelDrop where;
        quor::ModelIndex target;
    };

    void connectModel();
    void readCounts();
    void onModelChanged(const quor::ModelSelection& cells);
    void onRowsChanged();
    void updateLater();
    void followModel();
    void followEditedCell();
    void followEditedValueLater();
    void followEditedValue();
    void followSelection();
    void restoreSelection();
    void setRootSelection(quor::ModelSelection selection);
    void updateModelSelection();
    void useSelection(quor::ModelSelection selection, quor::ModelSelection inRoot);

    quor::ModelSelection selectionAfterPress(const quor::ModelIndex& index, const wxMouseEvent& press) const;
    bool preparesDrag(const GridCellHit& hit, const quor::ModelIndex& index);
    void dragSelection(const quor::ModelIndex& index);
    void endPendingDrag();
    void tellClick(const GridCellHit& hit);
    bool isInCheckBox(const GridCellHit& hit);
    quor::ModelIndex revealedIndex() const;
    bool isOpenCheckBox(const quor::ModelIndex& index) const;
    void leaveRows(wxPoint step);
    bool expandWithArrow(int columns);

    quor::GuardedPtr<quor::Model> shown;
    quor::ModelEditorFactory* editorFactory = nullptr;
    quor::ModelSelection rootSelection;
    std::shared_ptr<const quor::ModelSelection> trackedSelection; // the same, as the model has moved it since
    GridCell shownEditor;                   // the cell on which the user saw the editor last
    std::optional<quor::String> shownValue; // of an editor that doesn't follow its cell
    bool isUpdatePosted = false;

    std::optional<TrackedCell> pendingDrag; // what was pressed and may be dragged
    wxPoint pressPosition;
    std::optional<quor::ModelSelection> selectionBeforeDrag;
    bool wasEnterPressed = false; // in this grid
    std::optional<DropMarker> dropMarker;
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
