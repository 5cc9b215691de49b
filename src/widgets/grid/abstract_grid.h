#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "framework/base/signal.h"
#include "framework/models/model_editor_factory.h"
#include "framework/models/model_selection.h"
#include "framework/models/tagged_grid_column_widths.h"
#include "widgets/grid/cell_editing.h"
#include "widgets/grid/cell_renderer.h"
#include "widgets/grid/grid_axis.h"
#include "widgets/grid/grid_keyboard.h"
#include "widgets/grid/grid_look.h"
#include "widgets/grid/grid_mouse.h"
#include "widgets/grid/grid_painter.h"
#include "widgets/grid/grid_titles.h"
#include "widgets/grid/wrapped_rows.h"
#include "widgets/layout/scrolled_window.h"

namespace qwx {

class Panel;

/// What a click selects.
enum class SelectionMode {
    Cells = 0,
    Rows = 1,
    Columns = 2,
    CellOrRows = 3 ///< one cell, or else whole rows
};

/// How clicks change the selection, alone and with Ctrl or Shift.
enum class SelectionPolicy {
    None = 0,
    Single = 1,
    Toggle = 2,
    Range = 3,    ///< Shift selects a range
    Extended = 4, ///< Shift selects a range, Ctrl toggles
    Additive = 5  ///< the same, but every click keeps what is selected
};

/// Shows cells that it doesn't store, in rows and columns of any number: it asks for what it paints. Heirs
/// say what the cells hold, what is selected and how a cell is edited.
///
/// Cells are painted in a window inside of this one, the viewport, beside the headers. Rows and columns are
/// told in pixels of the content, unless a function says otherwise.
///
/// Any signal may destroy the grid.
class AbstractGrid : public ScrolledWindow, public quor::GridColumns, public quor::ModelEditorHost {
  public:
    static constexpr int noColumn = -1;
    static constexpr int lastColumn = -2;

    ~AbstractGrid() override = 0;

    const quor::Signal<int, int> scrolled; ///< the content's point in the corner, in pixels
    const quor::Signal<const GridCellHit&> cellMouseDown;
    const quor::Signal<const GridCellHit&> cellClicked;
    const quor::Signal<const GridCellHit&> cellDoubleClicked;
    const quor::Signal<wxPoint> contextMenuRequested; ///< in the grid's client area
    const quor::Signal<int, int> columnResized;       ///< the column and its width
    const quor::Signal<int, int> rowResized;          ///< the row and its height
    /// The editor, and whether its value is taken. Setting the last one keeps the window, which the grid
    /// forgets all the same.
    const quor::Signal<wxWindow*, bool, bool&> editorClosing;

    GridLook look{*this};

    // What the cells hold.
    virtual quor::String cellText(int row, int column) const;
    virtual quor::String cellToolTip(int row, int column) const { return cellText(row, column); }
    /// How many columns or rows the cell covers; 0 for one that another cell covers.
    virtual int columnSpan(int row, int column) const;
    virtual int rowSpan(int row, int column) const;
    virtual CellStates cellState(int row, int column) const;
    virtual GridCellColours cellColours(const GridCellRenderInfo& info) const;
    quor::Model* model() const override { return nullptr; }
    virtual quor::ModelIndex indexOf(int row, int column) const;
    quor::ModelIndex indexAt(wxPoint position) const;

    // Rows and columns.
    GridAxis& columnAxis() const { return *columns; }
    GridAxis& rowAxis() const { return *rows; }
    void setColumnAxis(std::unique_ptr<GridAxis> axis);
    void setRowAxis(std::unique_ptr<GridAxis> axis);
    int columnCount() const override { return columns->count(); }
    int rowCount() const { return rows->count(); }
    void setColumnCount(int count);
    void setRowCount(int count);

    double columnWidth(int column) const override { return columns->itemSize(column); }
    /// Raised to the least width.
    void setColumnWidth(int column, double width) override;
    /// The same for the user's changes: the stretched column takes its room from the last one.
    void setColumnWidthKeepingStretch(int column, double width);
    void setColumnWidths(std::span<const int> widths);
    void setColumnFractions(std::span<const double> fractions);
    void setDefaultColumnWidth(double width);
    void setMinimumColumnWidth(double width);
    /// The column that takes the free room: `noColumn`, `lastColumn` or its number.
    void setStretchColumn(int column);
    bool isStretchColumn(int column) const;

    /// Of all rows, unless they have heights of their own.
    void setRowHeight(double height);
    void setRowSize(int row, double height);
    void fitRowHeightToRenderer();
    /// From now on all rows are as high as the font needs.
    void setRowHeightFollowsRenderer();
    /// From now on each row has a height of its own.
    void separateRowHeights();
    /// How wide the lines between the cells are, which the user drags to resize rows and columns.
    void setResizeMargin(int pixels);
    /// Breaks long texts into lines: each row is as high as they need.
    void wrapColumn(int column);
    bool isWrappedColumn(int column) const { return wrappedRows.isWrapped(column); }
    quor::String wrappedText(const GridCellRenderInfo& info) { return wrappedRows.linesOf(info); }

    // Headers belong to the grid.
    void setColumnHeader(GridTitles::Header header);
    void setRowHeader(GridTitles::Header header);
    GridHeader* columnHeader() const { return titles.ofColumns(); }
    GridHeader* rowHeader() const { return titles.ofRows(); }
    void updateHeaderLayout();

    // Where things are.
    virtual wxRect cellRect(int row, int column) const;
    wxRect rowRect(int row) const;
    /// The corner of what the cell and those that it covers take.
    wxPoint cellStart(GridCell cell) const;
    /// In the viewport.
    wxRect cellClientRect(int row, int column) const;
    /// What the headers leave of the client area.
    wxRect dataAreaRect() const;
    /// -1 before the first row or column, their number behind the last one.
    GridCell hitTest(wxPoint position) const;
    std::pair<int, int> visibleRowRange() const;
    bool isCellVisible(int row, int column) const;
    /// Scrolls in one direction only for a whole row (column -1) or a whole column (row -1).
    void ensureVisible(int row, int column);
    virtual void ensureIndexVisible(const quor::ModelIndex&) {}
    /// Scrolls to what is selected, after a key or a search has changed it.
    virtual void revealSelection() {}
    void scrollToPixels(wxPoint origin);
    Panel& viewport() const { return *cells; }

    // How it looks.
    void setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer);
    IGridCellRenderer& cellRenderer() const { return *renderer; }
    void setBackgroundSmartColour(const SmartColour& colour) { look.setBackgroundColour(colour); }
    void setHotTracking(bool on) { mouse.tracksHotCell = on; }
    void setToolTipsEnabled(bool on);

    // What it answers to.
    virtual void setSelectionMode(SelectionMode mode);
    SelectionMode selectionMode() const { return unit; }
    virtual void setSelectionPolicy(SelectionPolicy policy);
    SelectionPolicy selectionPolicy() const { return policy; }
    const quor::ModelSelection& selection() const { return selected; }
    virtual void setSelection(const quor::ModelSelection&) {}
    virtual void clearSelection() {}
    virtual bool isSelected(int /*row*/, int /*column*/) const { return false; }
    bool isSelectionVisible() const;
    /// False when there is nothing to move, or nowhere to move it.
    virtual bool moveSelection(int /*columns*/, int /*rows*/) { return false; }
    void setEditTriggers(EditTriggers triggers) { editing.triggers = triggers; }
    bool editsOnTyping() const { return editing.triggers.has(EditTrigger::Typing); }
    /// Whether a drag beyond the edges scrolls on by itself.
    void setAutoScroll(bool on) { mouse.autoScrolls = on; }
    /// Delete and Backspace erase what is selected. A list that only chooses switches that off.
    void setDeleteKeyEnabled(bool on) { keyboard.deletes = on; }
    /// Typing selects the next row that begins so.
    void setFindsByTyping(bool on) { keyboard.finds = on; }

    // Editing. The grid has one editor at most.
    virtual wxWindow* editCell(int row, int column, bool focus);
    virtual void editCurrentCell(bool /*focus*/) {}
    /// That of the first selected cell, for which keys are. Whole rows stand for their first cell.
    int keyColumn() const { return std::max(selected.first().column(), 0); }
    /// True for one cell, or one row of a list: nothing else is typed into.
    bool isOneSelected() const { return selected.count() == 1 && !selectsRowOfCells(); }
    void endEdit(bool commit) override { editing.end(commit); }
    wxWindow* openEditor() const { return editing.editor(); }
    /// The one that is edited, or was last. It may stand elsewhere now.
    GridCell editedCell() const { return editing.cell().cell(); }
    void setCancelsEditOnFocusLoss(bool on) { cancelsEditOnFocusLoss = on; }
    /// Edits the next or the previous cell; false at the end.
    bool nextCell() { return editing.openNeighbour(1); }
    bool previousCell() { return editing.openNeighbour(-1); }

    // Changes. Bulk changes stand between a begin and an end, and a call of `updateLayout` after the end.
    /// Answers how many beginnings are open.
    int batchUpdate(bool begin);
    bool isBatchUpdating() const { return batchDepth > 0; }
    /// Rows, columns or their sizes have changed.
    virtual void updateLayout();
    /// Everything is painted anew.
    void invalidate();
    /// Some cells are painted anew; none stands for anything that may have changed.
    virtual void invalidate(const quor::ModelSelection& cells);

    bool isFocusInside() const { return focusInside; }
    bool HasFocus() const override;
    void SetFocus() override;
    bool SetFont(const wxFont& font) override;
    bool SetBackgroundColour(const wxColour& colour) override;
    bool SetForegroundColour(const wxColour& colour) override;

  protected:
    /// Without an axis, columns have widths of their own, and rows one height for all.
    AbstractGrid(wxWindow* parent, long style, std::unique_ptr<GridAxis> columnAxis = {},
                 std::unique_ptr<GridAxis> rowAxis = {});

    virtual void drawCell(GridCellRenderInfo& info) { renderer->draw(info); }
    /// Where the editor of a cell goes.
    virtual wxRect editorRect(GridCellRenderInfo& info) const;
    /// Draws over the cells each time that the grid is shown, in the content's coordinates.
    virtual void drawOverlay(wxDC&) {}

    virtual void onCellMouseDown(const GridCellHit& hit);
    virtual void onCellClick(const GridCellHit& hit);
    virtual void onCellDoubleClick(const GridCellHit& hit);
    virtual void onCellDrag(const GridCellHit&) {}
    virtual void onMouse(wxMouseEvent& event);
    virtual void onCaptureLost();
    virtual void onKeyDown(wxKeyEvent& event);
    virtual void onKeyUp(wxKeyEvent& event) { event.Skip(); }
    virtual void onContextMenu(wxContextMenuEvent& event);
    virtual void onSize(wxSizeEvent& event);
    /// True when something was deleted. What it throws is shown to the user.
    virtual bool onDeleteKey() { return false; }
    virtual bool tabMovesBetweenCells() const { return false; }

    /// Null when the cell can't be edited. The editor is a child of the viewport.
    virtual wxWindow* createEditor(int /*row*/, int /*column*/) { return nullptr; }
    virtual void destroyEditor(wxWindow* window, const TrackedCell& edited);
    const TrackedCell& trackedEditedCell() const { return editing.cell(); }

    bool isRowVisible(int row) const;
    /// Though its cells can be selected singly.
    bool selectsRowOfCells() const;

    /// Forgets the press that may become a click or a drag.
    void stopDragging() { mouse.stopDragging(); }

    void OnInternalIdle() override;
    void DoEnable(bool enable) override;
    wxSize DoGetBestSize() const override;
    void DoScroll(int x, int y) override;
    wxSize GetSizeAvailableForScrollTarget(const wxSize& size) override;
    bool SendAutoScrollEvents(wxScrollWinEvent&) const override { return false; }

    quor::ModelSelection selected; ///< heirs fill it

  private:
    friend class CellEditing;
    friend class GridKeyboard;
    friend class GridMouse;
    friend class GridPainter;
    friend class WrappedRows;

    template <class Event>
    void bindInput(const wxEventTypeTag<Event>& type, void (AbstractGrid::*handler)(Event&));
    void bindEvents();
    void onPaint(wxPaintEvent& event);
    void onFocusChanged(wxWindow* window);
    void onEditorKey(wxKeyEvent& event) { editing.onKey(event); }
    void onKey(wxKeyEvent& event);
    void onChar(wxKeyEvent& event) { keyboard.onChar(event); }
    void afterScroll();

    GridCell coveringCell(GridCell cell) const;
    void rowHeightsChanged();
    void layoutViewport();
    void fillClientArea();
    void fitAxesToClient();
    void updateVirtualSize();
    void stretchFreeColumn();
    void onColumnResize(int column);
    void onRowResize(int row);

    void repaintHotCell(GridCell cell);

    Panel* const cells;
    std::unique_ptr<GridAxis> columns;
    std::unique_ptr<GridAxis> rows;
    GridTitles titles;

    quor::RCPtr<IGridCellRenderer> renderer;
    GridPainter painter;
    WrappedRows wrappedRows;
    int stretchedColumn = noColumn;
    int batchDepth = 0;
    bool rowHeightFollowsRenderer = false;
    bool focusInside = false;

    SelectionMode unit = SelectionMode::Cells;
    SelectionPolicy policy = SelectionPolicy::Single;

    CellEditing editing;
    bool cancelsEditOnFocusLoss = false;

    GridMouse mouse;
    GridKeyboard keyboard;
};

} // namespace qwx
