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

/// The unit that a click selects.
enum class SelectionMode {
    Cells = 0,
    Rows = 1,
    Columns = 2,
    CellOrRows = 3 ///< a single cell, or whole rows
};

/// The way in which clicks change the selection, alone and with Ctrl or Shift.
enum class SelectionPolicy {
    None = 0,
    Single = 1,
    Toggle = 2,
    Range = 3,    ///< Shift selects a range
    Extended = 4, ///< Shift selects a range, Ctrl toggles
    Additive = 5  ///< Shift adds a range, and clicks without Shift toggle
};

/// Shows cells in rows and columns. Derived classes define what cells contain, what is selected, and how
/// cells are edited.
///
/// Cells are painted in a child window, the viewport. Positions are pixels from the first cell, unless stated
/// otherwise.
///
/// The receivers of any signal may destroy the grid.
class AbstractGrid : public ScrolledWindow, public quor::GridColumns, public quor::ModelEditorHost {
  public:
    static constexpr int noColumn = -1;
    static constexpr int lastColumn = -2;

    ~AbstractGrid() override = 0;

    const quor::Signal<int, int> scrolled; ///< the point of the content in the upper left corner, in pixels
    const quor::Signal<const GridCellHit&> cellMouseDown;
    const quor::Signal<const GridCellHit&> cellClicked;
    const quor::Signal<const GridCellHit&> cellDoubleClicked;
    const quor::Signal<wxPoint> contextMenuRequested; ///< in the client area; `wxDefaultPosition` for a key
    const quor::Signal<int, int> columnResized;       ///< the column and its width
    const quor::Signal<int, int> rowResized;          ///< the row and its height
    /// Emitted when an editor closes. The second value is true if the edited value is taken. A slot can set
    /// the third value to true to keep the editor.
    const quor::Signal<wxWindow*, bool, bool&> editorClosing;

    GridLook look{*this};

    // Content of the cells.
    virtual quor::String cellText(int row, int column) const;
    virtual quor::String cellToolTip(int row, int column) const { return cellText(row, column); }
    /// Return how many columns or rows the cell covers. 0 if another cell covers it.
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
    /// Sets the width of a column, but at least the minimum width.
    void setColumnWidth(int column, double width) override;
    /// Sets the width of a column. If it is the stretched column, the last column shrinks or grows in turn.
    void setColumnWidthKeepingStretch(int column, double width);
    void setColumnWidths(std::span<const int> widths);
    void setColumnFractions(std::span<const double> fractions);
    void setDefaultColumnWidth(double width);
    void setMinimumColumnWidth(double width);
    /// Sets the column that takes the free room: its number, `noColumn` or `lastColumn`.
    void setStretchColumn(int column);
    bool isStretchColumn(int column) const;

    /// Sets the height of all rows, unless they have their own heights.
    void setRowHeight(double height);
    void setRowSize(int row, double height);
    void fitRowHeightToRenderer();
    /// Makes all rows as high as the font needs, also after it changes.
    void setRowHeightFollowsRenderer();
    /// Lets each row have its own height.
    void separateRowHeights();
    /// Sets the width of the lines between the cells. The user drags them to resize rows and columns.
    void setResizeMargin(int pixels);
    /// Wraps long texts in a column. Each row is as high as its texts need.
    void wrapColumn(int column);
    bool isWrappedColumn(int column) const { return wrappedRows.isWrapped(column); }
    quor::String wrappedText(const GridCellRenderInfo& info) { return wrappedRows.linesOf(info); }

    // Headers, which the grid owns.
    void setColumnHeader(GridTitles::Header header);
    void setRowHeader(GridTitles::Header header);
    GridHeader* columnHeader() const { return titles.ofColumns(); }
    GridHeader* rowHeader() const { return titles.ofRows(); }
    void updateHeaderLayout();

    // Positions.
    virtual wxRect cellRect(int row, int column) const;
    wxRect rowRect(int row) const;
    /// Returns the upper left corner of a cell, even if another cell covers it.
    wxPoint cellStart(GridCell cell) const;
    /// Returns the area of a cell in the viewport.
    wxRect cellClientRect(int row, int column) const;
    /// Returns the part of the client area that the headers leave free.
    wxRect dataAreaRect() const;
    /// Returns the cell at a position. Its row is -1 above the cells and `rowCount()` below them, and its
    /// column likewise.
    GridCell hitTest(wxPoint position) const;
    std::pair<int, int> visibleRowRange() const;
    bool isCellVisible(int row, int column) const;
    /// Scrolls to a cell. With column -1 it scrolls only vertically, and with row -1 only horizontally.
    void ensureVisible(int row, int column);
    virtual void ensureIndexVisible(const quor::ModelIndex&) {}
    /// Scrolls to the selection.
    virtual void revealSelection() {}
    void scrollToPixels(wxPoint origin);
    Panel& viewport() const { return *cells; }

    // Look.
    void setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer);
    IGridCellRenderer& cellRenderer() const { return *renderer; }
    void setBackgroundSmartColour(const SmartColour& colour) { look.setBackgroundColour(colour); }
    void setHotTracking(bool on) { mouse.tracksHotCell = on; }
    void setToolTipsEnabled(bool on);

    // Selection and behaviour.
    virtual void setSelectionMode(SelectionMode mode);
    SelectionMode selectionMode() const { return unit; }
    virtual void setSelectionPolicy(SelectionPolicy policy);
    SelectionPolicy selectionPolicy() const { return policy; }
    const quor::ModelSelection& selection() const { return selected; }
    virtual void setSelection(const quor::ModelSelection&) {}
    virtual void clearSelection() {}
    virtual bool isSelected(int /*row*/, int /*column*/) const { return false; }
    bool isSelectionVisible() const;
    /// Moves the selection. If nothing is selected, selects the first or the last row. Returns false if there
    /// is no cell in that direction.
    virtual bool moveSelection(int /*columns*/, int /*rows*/) { return false; }
    void setEditTriggers(EditTriggers triggers) { editing.triggers = triggers; }
    bool editsOnTyping() const { return editing.triggers.has(EditTrigger::Typing); }
    /// Decides whether dragging beyond the edges keeps scrolling.
    void setAutoScroll(bool on) { mouse.autoScrolls = on; }
    /// Decides whether Delete and Backspace erase the selection.
    void setDeleteKeyEnabled(bool on) { keyboard.deletes = on; }
    /// Decides whether typing selects the next row that begins with the typed text.
    void setFindsByTyping(bool on) { keyboard.finds = on; }

    // Editing. The grid has at most one editor.
    virtual wxWindow* editCell(int row, int column, bool focus);
    virtual void editCurrentCell(bool /*focus*/) {}
    /// Returns the column to which keys apply. For a selected row, it is the first column.
    int keyColumn() const { return std::max(selected.first().column(), 0); }
    /// True if a single cell, or a single row of a list, is selected.
    bool isOneSelected() const { return selected.count() == 1 && !selectsRowOfCells(); }
    void endEdit(bool commit) override { editing.end(commit); }
    wxWindow* openEditor() const { return editing.editor(); }
    /// The present place of the cell that is being edited, or was edited last.
    GridCell editedCell() const { return editing.cell().cell(); }
    /// The column in which the user began to edit this row. Tab may have led on from there.
    int firstEditedColumn() const { return editing.firstColumn(); }
    void setCancelsEditOnFocusLoss(bool on) { cancelsEditOnFocusLoss = on; }
    /// Edit the next or the previous cell. Return false if there is none.
    bool nextCell() { return editing.openNeighbour(1); }
    bool previousCell() { return editing.openNeighbour(-1); }

    // Changes. Enclose several changes in `batchUpdate(true)` and `batchUpdate(false)`, and then call
    // `updateLayout`.
    /// Begins or ends a batch. Returns how many are still open.
    int batchUpdate(bool begin);
    bool isBatchUpdating() const { return batchDepth > 0; }
    /// Call when rows, columns or their sizes have changed.
    virtual void updateLayout();
    /// Repaints everything.
    void invalidate();
    /// Repaints some cells. An empty selection means that anything may have changed.
    virtual void invalidate(const quor::ModelSelection& cells);

    bool isFocusInside() const { return focusInside; }
    bool HasFocus() const override;
    void SetFocus() override;
    bool SetFont(const wxFont& font) override;
    bool SetBackgroundColour(const wxColour& colour) override;
    bool SetForegroundColour(const wxColour& colour) override;

  protected:
    /// Without a column axis, each column has its own width. Without a row axis, all rows have the same
    /// height.
    AbstractGrid(wxWindow* parent, long style, std::unique_ptr<GridAxis> columnAxis = {},
                 std::unique_ptr<GridAxis> rowAxis = {});

    virtual void drawCell(GridCellRenderInfo& info) { renderer->draw(info); }
    /// Draws over the cells.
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
    /// Deletes the selection. Returns true if something was deleted. Exceptions are shown to the user.
    virtual bool onDeleteKey() { return false; }
    virtual bool tabMovesBetweenCells() const { return false; }

    /// Creates the editor of a cell as a child of the viewport. Returns null if the cell can't be edited.
    virtual wxWindow* createEditor(int /*row*/, int /*column*/) { return nullptr; }
    virtual void destroyEditor(wxWindow* window, const TrackedCell& edited);
    const TrackedCell& trackedEditedCell() const { return editing.cell(); }

    bool isRowVisible(int row) const;
    /// True if a whole row is selected, although single cells can be selected.
    bool selectsRowOfCells() const;

    /// Ends the present drag over the cells.
    void stopDragging() { mouse.stopDragging(); }

    void OnInternalIdle() override;
    void DoEnable(bool enable) override;
    wxSize DoGetBestSize() const override;
    void DoScroll(int x, int y) override;
    wxSize GetSizeAvailableForScrollTarget(const wxSize& size) override;
    bool SendAutoScrollEvents(wxScrollWinEvent&) const override { return false; }

    quor::ModelSelection selected; ///< set by derived classes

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
