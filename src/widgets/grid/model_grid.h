#pragma once

#include <memory>
#include <optional>

#include "framework/models/model.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

/// Options for how a model grid reacts to the mouse, keys and changes of its model.
struct ModelGridBehaviour {
    bool rightClickSelects = true; ///< a right click selects the cell, unless it is already selected
    /// True if the first movement begins a drag. Drags never extend the selection then.
    bool dragsAtOnce = false;
    bool keysToggleCheckBox = true; ///< true if Enter and Space toggle a cell's check box
    bool doubleClickTogglesCheckBox = true;
    /// True if the selection follows the selected rows when they move. Otherwise the places stay selected.
    bool keepsSelectionByModel = false;
    bool clicksOnRelease = false; ///< true if `clicked` is emitted when the button is released
    /// Set it to true during many changes of the model. The grid is then updated only once, afterwards.
    bool defersModelUpdates = false;
};

/// Shows a model, and follows its changes. The model may be destroyed before the grid.
///
/// The selection consists of indexes of the shown model. The "model selection" consists of indexes of
/// its root model, which has the data, and may include hidden rows.
class AbstractModelGrid : public AbstractGrid {
  public:
    const quor::Signal<const quor::ModelSelection&> gridSelectionChanged;
    /// Emitted with the model selection.
    const quor::Signal<const quor::ModelSelection&> selectionChanged;
    const quor::Signal<const quor::ModelIndex&> clicked;
    const quor::Signal<const quor::ModelIndex&> doubleClicked;
    const quor::Signal<const quor::ModelIndex&> activated; ///< emitted by a double click or Enter
    // These two signals pass indexes of the root model.
    const quor::Signal<const quor::ModelIndex&> clickedSource;
    const quor::Signal<const quor::ModelIndex&> activatedSource; ///< emitted by a double click
    /// Emitted when the user drags the selection. If nobody is connected, dragging selects cells.
    const quor::Signal<const GridCellHit&> dragStarted;
    const quor::Signal<quor::Model*> modelChanged;
    // These two signals ask for a menu. They pass the root model's index of the first selected cell. The
    // position is on the screen.
    const quor::Signal<const quor::ModelIndex&> rightClicked;
    const quor::Signal<const quor::ModelIndex&, wxPoint> contextMenu;
    const quor::Signal<const quor::ModelIndex&, bool> checkToggled;

    ModelGridBehaviour behaviour;

    /// Sets the shown model. Null removes it.
    virtual void setModel(quor::Model* model);
    quor::Model* model() const override { return shown.get(); }
    /// Sets the editors' factory, which the caller owns. Null makes the cells read-only.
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
    /// Return and set the selection in indexes of `other`, a source of the shown model.
    quor::ModelSelection selectionIn(const quor::Model& other) const;
    void setSelectionFrom(const quor::ModelSelection& selection, const quor::Model& other);
    bool moveSelection(int columns, int rows) override;
    void extendSelection(int columns, int rows);

    void ensureIndexVisible(const quor::ModelIndex& index) override;
    virtual void ensureSourceIndexVisible(const quor::ModelIndex& rootIndex);
    virtual void ensureSourceSelectionVisible(const quor::ModelSelection& selection);

    /// Removes the selected items, and selects what is then in their place. Returns false if nothing was
    /// removed.
    bool eraseSelection();

    void editCurrentCell(bool focus) override;
    void editLastRow();
    void toggleCheck(const quor::ModelIndex& index);
    // Implemented by trees.
    virtual void setExpanded(const quor::ModelIndex&, bool /*expanded*/) {}
    virtual void setAllExpanded(bool /*expanded*/) {}

    /// Marks where something would be dropped, by a line or a frame. There is only one marker at a time.
    void setDropMarker(quor::ModelDrop where, const quor::ModelIndex& target);
    void clearDropMarker();

    void updateLayout() override;
    void noteShownValue() override { shownValue = cellText(editedCell().row, editedCell().column); }

  protected:
    using AbstractGrid::AbstractGrid;

    /// Returns the part of a row, or of its first cell, that a drop marker covers.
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
    // The same selection, updated by the model when rows move.
    std::shared_ptr<const quor::ModelSelection> trackedSelection;
    GridCell shownEditor; // the cell on which the editor was shown last
    // The cell's text when the editor last showed it. Empty if the editor updates itself.
    std::optional<quor::String> shownValue;
    bool isUpdatePosted = false;

    std::optional<TrackedCell> pendingDrag; // the pressed cell that may be dragged
    wxPoint pressPosition;
    std::optional<quor::ModelSelection> selectionBeforeDrag;
    bool wasEnterPressed = false; // true if Enter was pressed in this grid
    std::optional<DropMarker> dropMarker;
};

/// A model grid whose columns have their own widths.
class ModelGrid : public AbstractModelGrid {
  public:
    explicit ModelGrid(wxWindow* parent, long style = 0) : AbstractModelGrid(parent, style) {}
};

/// A model grid whose columns share the width of the grid.
class ModelGridAuto : public AbstractModelGrid {
  public:
    explicit ModelGridAuto(wxWindow* parent, long style = 0)
        : AbstractModelGrid(parent, style, std::make_unique<GridAxisAutoVariable>()) {}
};

} // namespace qwx
