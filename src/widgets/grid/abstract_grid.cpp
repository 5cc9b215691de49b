#include "widgets/grid/abstract_grid.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include <wx/dcclient.h>
#include <wx/dialog.h>
#include <wx/textctrl.h>
#include <wx/wupdlock.h>

#include "framework/models/model.h"
#include "widgets/actions/context_menu.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/grid_in_use.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/windows/app.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

namespace {

const wxSize minimumSize(128, 16);
constexpr int scrollStep = 16;
constexpr int minimumStretchedWidth = 5;

std::unique_ptr<GridAxis> orDefault(std::unique_ptr<GridAxis> axis, auto makeDefault) {
    return axis ? std::move(axis) : makeDefault();
}

/// Returns the scroll position, in steps, at which as much as possible of an item is visible.
int alignedScroll(int origin, int viewLength, int start, int length, int margin, int step) {
    const int seen = std::min(viewLength, length);
    if (start < origin) return start / step;
    if (origin + viewLength < start + seen - 1) return (start + seen + margin - viewLength + step - 1) / step;
    return origin / step;
}

/// Returns the first selected cell in the visible rows.
std::optional<GridCell> visibleSelection(const AbstractGrid& grid) {
    const auto [first, last] = grid.visibleRowRange();
    for (int row = std::max(first, 0); row <= last; ++row)
        for (int column = 0; column < grid.columnCount(); ++column)
            if (grid.isSelected(row, column)) return GridCell{row, column};
    return std::nullopt;
}

} // namespace

AbstractGrid::AbstractGrid(wxWindow* parent, long style, std::unique_ptr<GridAxis> columnAxis,
                           std::unique_ptr<GridAxis> rowAxis)
    : ScrolledWindow(parent, style | wxWANTS_CHARS, "panel"),
      cells(new Panel(this, wxBORDER_NONE | wxWANTS_CHARS | wxTAB_TRAVERSAL, "gridViewport")),
      columns(orDefault(std::move(columnAxis), std::make_unique<GridAxisVariable>)),
      rows(orDefault(std::move(rowAxis), std::make_unique<GridAxisFixed>)),
      titles(*this),
      renderer(new DefaultGridCellRenderer),
      painter(*this, *cells),
      wrappedRows(*this),
      editing(*this),
      mouse(*this),
      keyboard(*this) {
    cells->setFocusRule(FocusRule::Accepts);
    cells->SetBackgroundStyle(wxBG_STYLE_PAINT);
    SetMinSize(minimumSize);
    DisableKeyboardScrolling();
    SetTargetWindow(cells);
    SetScrollRate(scrollStep, scrollStep);
    bindEvents();
    AbstractGrid::SetFont(wxSystemSettings::GetFont(wxSYS_DEFAULT_GUI_FONT));
    fitRowHeightToRenderer();
}

AbstractGrid::~AbstractGrid() {
    mouse.release();
}

/// Binds a handler that may destroy the grid. The toolkit must not pass the event on to a destroyed grid.
template <class Event>
void AbstractGrid::bindInput(const wxEventTypeTag<Event>& type, void (AbstractGrid::*handler)(Event&)) {
    cells->Bind(type, [this, handler](Event& event) {
        const quor::Guard guard(this);
        (this->*handler)(event);
        if (!guard.isAlive()) event.Skip(false);
    });
}

void AbstractGrid::bindEvents() {
    for (const auto& type : {wxEVT_LEFT_DOWN, wxEVT_LEFT_UP, wxEVT_LEFT_DCLICK, wxEVT_MIDDLE_DOWN,
                             wxEVT_MIDDLE_UP, wxEVT_MIDDLE_DCLICK, wxEVT_RIGHT_DOWN, wxEVT_RIGHT_UP,
                             wxEVT_RIGHT_DCLICK, wxEVT_MOTION, wxEVT_LEAVE_WINDOW}) {
        bindInput(type, &AbstractGrid::onMouse);
    }
    bindInput(wxEVT_KEY_DOWN, &AbstractGrid::onKey);
    bindInput(wxEVT_KEY_UP, &AbstractGrid::onKeyUp);
    bindInput(wxEVT_CHAR, &AbstractGrid::onChar);
    bindInput(wxEVT_CHAR_HOOK, &AbstractGrid::onEditorKey);
    cells->Bind(wxEVT_MOUSEWHEEL, [this](wxMouseEvent& event) {
        event.Skip();
        mouse.forgetPress(); // after scrolling, another row is under the mouse
    });
    cells->Bind(wxEVT_MOUSE_CAPTURE_LOST, [this](wxMouseCaptureLostEvent&) { onCaptureLost(); });
    cells->Bind(wxEVT_PAINT, &AbstractGrid::onPaint, this);
    cells->Bind(EVT_TOOL_TIP_QUERY, [this](QwxToolTipQueryEvent& event) {
        event.Skip();
        if (!mouse.showsToolTips) return;
        const GridCell cell = hitTest(cells->ScreenToClient(wxGetMousePosition()) + viewOriginPixels());
        const bool exists = cell.isValid() && cell.row < rowCount() && cell.column < columnCount();
        const quor::String text = exists ? cellToolTip(cell.row, cell.column) : quor::String();
        if (text.empty()) {
            cells->UnsetToolTip();
        } else if (text != cells->GetToolTipText()) {
            cells->SetToolTip(text);
        }
    });
    Bind(EVT_FIND_SELECTION, [this](FindSelectionEvent& event) {
        const std::optional<GridCell> cell = visibleSelection(*this);
        if (!cell) return event.Skip();
        event.answer(*cells, cellClientRect(cell->row, cell->column));
    });
    Bind(wxEVT_TEXT_ENTER, [](wxCommandEvent&) {}); // Enter in a cell must not end the dialog
    Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent& event) {
        // The text field of a cell has its own menu.
        if (dynamic_cast<wxTextEntryBase*>(event.GetEventObject())) return event.Skip();
        onContextMenu(event);
    });
    Bind(wxEVT_CLOSE_WINDOW, [this](wxCloseEvent& event) {
        event.Skip();
        endEdit(false);
    });
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) { onSize(event); });
    for (const auto type : {wxEVT_SCROLLWIN_TOP, wxEVT_SCROLLWIN_BOTTOM, wxEVT_SCROLLWIN_LINEUP,
                            wxEVT_SCROLLWIN_LINEDOWN, wxEVT_SCROLLWIN_PAGEUP, wxEVT_SCROLLWIN_PAGEDOWN,
                            wxEVT_SCROLLWIN_THUMBTRACK, wxEVT_SCROLLWIN_THUMBRELEASE}) {
        Bind(type, [this](wxScrollWinEvent& event) {
            event.Skip();
            CallAfter([this] { afterScroll(); });
        });
    }
    App::focusChanged().connect(this, [this](wxWindow*, wxWindow* focused) { onFocusChanged(focused); });
}

// Content of the cells.

quor::String AbstractGrid::cellText(int, int) const {
    return {};
}

int AbstractGrid::columnSpan(int, int column) const {
    return column < 0 ? columnCount() : 1;
}

int AbstractGrid::rowSpan(int row, int) const {
    return row < 0 ? rowCount() : 1;
}

CellStates AbstractGrid::cellState(int row, int column) const {
    if (!mouse.tracksHotCell || row < 0) return {};
    const GridCell hot = mouse.hotCell();
    const bool isHotRow = unit == SelectionMode::Rows && hot.row == row;
    return isHotRow || hot == GridCell{row, column} ? CellState::Hot : CellStates();
}

quor::ModelIndex AbstractGrid::indexOf(int row, int column) const {
    return {row, column};
}

quor::ModelIndex AbstractGrid::indexAt(wxPoint position) const {
    const GridCell cell = hitTest(position);
    return indexOf(cell.row, cell.column);
}

// Look.

GridCellColours AbstractGrid::cellColours(const GridCellRenderInfo& info) const {
    return look.cellColours(info);
}

bool AbstractGrid::SetBackgroundColour(const wxColour& colour) {
    setBackgroundSmartColour(colour.IsOk() ? SmartColour(colour) : SmartColour(wxSYS_COLOUR_WINDOW));
    return ScrolledWindow::SetBackgroundColour(colour);
}

bool AbstractGrid::SetForegroundColour(const wxColour& colour) {
    look.setTextColour(colour.IsOk() ? SmartColour(colour) : SmartColour(wxSYS_COLOUR_WINDOWTEXT));
    return ScrolledWindow::SetForegroundColour(colour);
}

void AbstractGrid::setCellRenderer(quor::RCPtr<IGridCellRenderer> newRenderer) {
    if (!newRenderer) newRenderer = new DefaultGridCellRenderer;
    if (renderer == newRenderer) return;
    renderer = std::move(newRenderer);
    fitRowHeightToRenderer();
    wrappedRows.invalidate();
    invalidate();
}

bool AbstractGrid::SetFont(const wxFont& font) {
    if (!ScrolledWindow::SetFont(font)) return false;
    cells->SetFont(font);
    if (rowHeightFollowsRenderer) fitRowHeightToRenderer();
    wrappedRows.invalidate();
    invalidate();
    return true;
}

// Rows and columns.

void AbstractGrid::setColumnAxis(std::unique_ptr<GridAxis> axis) {
    columns = std::move(axis);
    fitAxesToClient();
}

void AbstractGrid::setRowAxis(std::unique_ptr<GridAxis> axis) {
    rows = std::move(axis);
    fitAxesToClient();
}

void AbstractGrid::setColumnCount(int count) {
    columns->setCount(count);
    updateLayout();
}

void AbstractGrid::setRowCount(int count) {
    rows->setCount(count);
    updateLayout();
}

void AbstractGrid::setColumnWidth(int column, double width) {
    const double applied = std::max({width, columns->minimumItemSize(), 0.0});
    const double before = columns->itemSize(column);
    const bool hasChanged = columns->resizeItem(column, applied) && std::abs(applied - before) > 0.0001;
    if (hasChanged) {
        const quor::Guard guard(this);
        onColumnResize(column);
        if (!guard.isAlive()) return;
        updateLayout();
    }
    if (hasChanged || applied != width) titles.updateSizesLater();
}

void AbstractGrid::setColumnWidthKeepingStretch(int column, double width) {
    const double minimum = std::max(columns->minimumItemSize(), 0.0);
    const double applied = std::max(width, minimum);
    if (isStretchColumn(column)) {
        const int last = columnCount() - 1;
        const int growth = int(applied) - int(columns->itemSize(column));
        const double rest = columns->itemSize(last) - growth;
        if (column == last || rest <= 0) return;
        setColumnWidth(last, std::max(rest, minimum));
    }
    setColumnWidth(column, applied);
}

void AbstractGrid::setColumnWidths(std::span<const int> widths) {
    columns->setItemSizes(widths);
    updateLayout();
}

void AbstractGrid::setColumnFractions(std::span<const double> fractions) {
    columns->setItemFractions(fractions);
    updateLayout();
}

void AbstractGrid::setDefaultColumnWidth(double width) {
    columns->setDefaultItemSize(width);
    updateLayout();
}

void AbstractGrid::setMinimumColumnWidth(double width) {
    columns->setMinimumItemSize(width);
    updateLayout();
}

void AbstractGrid::setStretchColumn(int column) {
    stretchedColumn = column;
    stretchFreeColumn();
}

bool AbstractGrid::isStretchColumn(int column) const {
    if (stretchedColumn == noColumn) return false;
    return column == (stretchedColumn == lastColumn ? columnCount() - 1 : stretchedColumn);
}

void AbstractGrid::stretchFreeColumn() {
    const int column = stretchedColumn == lastColumn ? columnCount() - 1 : stretchedColumn;
    if (column < 0 || column >= columnCount()) return;
    const int others = columns->totalLength() - int(columns->itemSize(column));
    setColumnWidth(column, std::max(dataAreaRect().width - others, minimumStretchedWidth));
    updateHeaderLayout();
    updateVirtualSize();
}

void AbstractGrid::setRowHeight(double height) {
    int stepX = 0;
    GetScrollPixelsPerUnit(&stepX, nullptr);
    SetScrollRate(stepX, std::max(int(height), 1));
    rows->setDefaultItemSize(height);
    updateLayout();
}

void AbstractGrid::setRowSize(int row, double height) {
    const double applied = std::max(height, 0.0);
    if (applied == rows->itemSize(row) || !rows->resizeItem(row, applied)) return;
    const quor::Guard guard(this);
    onRowResize(row);
    if (guard.isAlive()) updateLayout();
}

void AbstractGrid::fitRowHeightToRenderer() {
    setRowHeight(renderer->preferredHeight(*cells));
}

void AbstractGrid::setRowHeightFollowsRenderer() {
    rowHeightFollowsRenderer = true;
    fitRowHeightToRenderer();
}

void AbstractGrid::setResizeMargin(int pixels) {
    columns->setResizeMargin(pixels);
    rows->setResizeMargin(pixels);
    updateLayout();
}

void AbstractGrid::wrapColumn(int column) {
    if (column < 0) return;
    separateRowHeights();
    wrappedRows.wrapColumn(column);
}

void AbstractGrid::separateRowHeights() {
    if (dynamic_cast<GridAxisVariableResize*>(rows.get())) return;
    auto axis = std::make_unique<GridAxisVariableResize>();
    axis->setDefaultItemSize(rows->defaultItemSize());
    axis->setResizeMargin(rows->resizeMargin());
    axis->setCount(rows->count());
    setRowAxis(std::move(axis));
}

void AbstractGrid::rowHeightsChanged() {
    updateVirtualSize();
    titles.updateSizes();
    editing.updatePosition();
    invalidate();
}

void AbstractGrid::onColumnResize(int column) {
    const quor::Guard guard(this);
    columnResized.emit(column, int(columns->itemSize(column)));
    if (!guard.isAlive()) return;
    updateHeaderLayout();
    if (isStretchColumn(column)) {
        updateVirtualSize();
    } else {
        stretchFreeColumn();
    }
    editing.updatePosition();
    titles.updateSizesLater();
}

void AbstractGrid::onRowResize(int row) {
    const quor::Guard guard(this);
    rowResized.emit(row, int(rows->itemSize(row)));
    if (!guard.isAlive()) return;
    updateHeaderLayout();
    editing.updatePosition();
}

// Layout.

int AbstractGrid::batchUpdate(bool begin) {
    if (begin) {
        ++batchDepth;
    } else if (batchDepth > 0) {
        --batchDepth;
    }
    return batchDepth;
}

void AbstractGrid::updateLayout() {
    if (isBatchUpdating()) return;
    wrappedRows.invalidate();
    invalidate();
    titles.updateSizes();
    stretchFreeColumn();
    updateVirtualSize();
    editing.updatePosition();
}

void AbstractGrid::invalidate() {
    painter.invalidate();
    Refresh();
}

void AbstractGrid::invalidate(const quor::ModelSelection& changed) {
    if (changed.isEmpty()) {
        invalidate();
        updateLayout();
        return;
    }
    painter.invalidate(changed);
    wrappedRows.invalidate(changed);
    cells->Refresh();
}

void AbstractGrid::layoutViewport() {
    cells->SetSize(dataAreaRect());
}

void AbstractGrid::updateVirtualSize() {
    cells->SetVirtualSize(columns->totalLength(), rows->totalLength());
    AdjustScrollbars();
}

void AbstractGrid::fitAxesToClient() {
    layoutViewport();
    const wxSize before(columns->totalLength(), rows->totalLength());
    const wxRect area = dataAreaRect();
    columns->stretchToLength(area.width);
    rows->stretchToLength(area.height);
    updateVirtualSize();
    if (before == wxSize(columns->totalLength(), rows->totalLength())) return;
    invalidate();
    titles.updateSizes();
    editing.updatePosition();
}

void AbstractGrid::onSize(wxSizeEvent& event) {
    event.Skip();
    fillClientArea();
}

void AbstractGrid::fillClientArea() {
    const wxWindowUpdateLocker locker(this);
    layoutViewport();
    stretchFreeColumn();
    fitAxesToClient();
    wrappedRows.invalidate();
    updateHeaderLayout();
    editing.updatePosition();
}

/// Adapts the layout after scroll bars have appeared or disappeared. The toolkit sends no event for the final
/// size.
void AbstractGrid::OnInternalIdle() {
    ScrolledWindow::OnInternalIdle();
    if (IsShownOnScreen() && cells->GetRect() != dataAreaRect()) fillClientArea();
}

wxSize AbstractGrid::GetSizeAvailableForScrollTarget(const wxSize& size) {
    const wxSize taken = titles.room();
    return {std::max(size.x - taken.x, 0), std::max(size.y - taken.y, 0)};
}

wxRect AbstractGrid::dataAreaRect() const {
    const wxSize taken = titles.room();
    const wxSize client = GetClientSize();
    return {taken.x, taken.y, std::max(client.x - taken.x, 0), std::max(client.y - taken.y, 0)};
}

wxSize AbstractGrid::DoGetBestSize() const {
    return wxSize(columns->totalLength(), rows->totalLength()) + titles.room();
}

// Headers.

void AbstractGrid::setColumnHeader(GridTitles::Header header) {
    titles.setOfColumns(std::move(header));
    updateHeaderLayout();
    updateLayout();
}

void AbstractGrid::setRowHeader(GridTitles::Header header) {
    titles.setOfRows(std::move(header));
    updateHeaderLayout();
    updateLayout();
}

void AbstractGrid::updateHeaderLayout() {
    titles.layOut();
    layoutViewport();
}

// Positions.

wxRect AbstractGrid::cellRect(int row, int column) const {
    const int firstRow = std::max(row, 0);
    const int firstColumn = std::max(column, 0);
    const wxPoint start = cellStart({row, column});
    const wxPoint end(columns->itemStart(firstColumn + columnSpan(row, column)) - columns->resizeMargin(),
                      rows->itemStart(firstRow + rowSpan(row, column)) - rows->resizeMargin());
    return {start, wxSize(std::max(end.x - start.x, 0), std::max(end.y - start.y, 0))};
}

wxRect AbstractGrid::rowRect(int row) const {
    if (row < 0) return {};
    const int span = rowSpan(row, 0);
    const int start = rows->itemStart(row);
    return {0, start, columns->totalLength(),
            rows->itemStart(row + span) - span * rows->resizeMargin() - start};
}

wxPoint AbstractGrid::cellStart(GridCell cell) const {
    return {columns->itemStart(std::max(cell.column, 0)), rows->itemStart(std::max(cell.row, 0))};
}

wxRect AbstractGrid::cellClientRect(int row, int column) const {
    wxRect area = cellRect(row, column);
    area.Offset(-viewOriginPixels());
    return area;
}

GridCell AbstractGrid::coveringCell(GridCell cell) const {
    while (cell.column > 0 && columnSpan(cell.row, cell.column) == 0) --cell.column;
    while (cell.row > 0 && rowSpan(cell.row, cell.column) == 0) --cell.row;
    return cell;
}

GridCell AbstractGrid::hitTest(wxPoint position) const {
    const GridCell cell{rows->indexAt(position.y), columns->indexAt(position.x)};
    const bool exists = cell.isValid() && cell.row < rowCount() && cell.column < columnCount();
    return exists ? coveringCell(cell) : cell;
}

std::pair<int, int> AbstractGrid::visibleRowRange() const {
    const int top = viewOriginPixels().y;
    return {rows->indexAt(top), std::min(rows->indexAt(top + cells->GetClientSize().y), rowCount() - 1)};
}

bool AbstractGrid::isCellVisible(int row, int column) const {
    return cellClientRect(row, column).Intersects(wxRect(cells->GetClientSize()));
}

void AbstractGrid::ensureVisible(int row, int column) {
    const wxRect cell = cellRect(row, column);
    const wxPoint origin = viewOriginPixels();
    const wxSize view = cells->GetClientSize();
    int stepX = 0;
    int stepY = 0;
    GetScrollPixelsPerUnit(&stepX, &stepY);
    Scroll(column < 0 ? origin.x / stepX
                      : alignedScroll(origin.x, view.x, cell.x, cell.width, columns->resizeMargin(), stepX),
           row < 0 ? origin.y / stepY
                   : alignedScroll(origin.y, view.y, cell.y, cell.height, rows->resizeMargin(), stepY));
}

void AbstractGrid::scrollToPixels(wxPoint origin) {
    int stepX = 0;
    int stepY = 0;
    GetScrollPixelsPerUnit(&stepX, &stepY);
    Scroll(origin.x / stepX, origin.y / stepY);
}

void AbstractGrid::DoScroll(int x, int y) {
    const wxPoint before = viewOriginPixels();
    ScrolledWindow::DoScroll(x, y);
    if (viewOriginPixels() != before) afterScroll();
}

void AbstractGrid::afterScroll() {
    updateHeaderLayout();
    editing.updatePosition();
    // The mouse hasn't moved, but is over another cell.
    if (mouse.hotCell() != GridCell() && !cells->HasCapture()) {
        wxMouseEvent moved(wxEVT_MOTION);
        moved.SetPosition(cells->ScreenToClient(wxGetMousePosition()));
        mouse.handle(moved);
    }
    const wxPoint origin = viewOriginPixels();
    scrolled.emit(origin.x, origin.y);
}

void AbstractGrid::onPaint(wxPaintEvent&) {
    wxPaintDC dc(cells);
    painter.paint(dc);
    // Shows the focus by a frame if no selected cell is visible.
    if (!cells->HasFocus() || visibleSelection(*this)) return;
    dc.SetDeviceOrigin(0, 0);
    dc.SetPen(systemColour(wxSYS_COLOUR_HIGHLIGHT));
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    dc.DrawRectangle(cells->GetClientSize());
}

void AbstractGrid::DoEnable(bool enable) {
    ScrolledWindow::DoEnable(enable);
    invalidate();
}

// Selection.

void AbstractGrid::setSelectionMode(SelectionMode mode) {
    clearSelection();
    unit = mode;
}

void AbstractGrid::setSelectionPolicy(SelectionPolicy newPolicy) {
    clearSelection();
    policy = newPolicy;
}

bool AbstractGrid::selectsRowOfCells() const {
    return selectionMode() == SelectionMode::CellOrRows && !selected.isEmpty() &&
           selected.first().column() < 0;
}

bool AbstractGrid::isRowVisible(int row) const {
    const wxRect area = cellClientRect(row, -1);
    return row >= 0 && area.y < viewport().GetClientSize().y && area.GetBottom() >= 0;
}

/// Checks only the visible rows, as thousands of rows may be selected.
bool AbstractGrid::isSelectionVisible() const {
    if (selected.isEmpty()) return false;
    const auto [first, last] = visibleRowRange();
    for (int row = std::max(first, 0); row <= last; ++row) {
        if (selected.contains(indexOf(row, -1)) && isRowVisible(row)) return true;
    }
    return false;
}

// Editing.

wxWindow* AbstractGrid::editCell(int row, int column, bool focus) {
    return editing.open({row, column}, focus);
}

void AbstractGrid::destroyEditor(wxWindow* window, const TrackedCell&) {
    destroyLater(window);
}

// Focus.

bool AbstractGrid::HasFocus() const {
    return ScrolledWindow::HasFocus() || cells->HasFocus();
}

void AbstractGrid::SetFocus() {
    cells->SetFocus();
}

void AbstractGrid::onFocusChanged(wxWindow* focused) {
    if (!focused) {
        // The list of an open editor may have the focus.
        if (gridInUse() == this && !openEditor()) gridInUse() = nullptr;
        return;
    }
    // The editor may have opened this dialog, and waits for its result.
    const auto* const dialog = dynamic_cast<const wxDialog*>(wxGetTopLevelParent(focused));
    if (openEditor() && dialog && dialog->IsModal() && dialog != wxGetTopLevelParent(this)) return;
    const bool isNowInside = IsShownOnScreen() && isInside(focused, this);
    if (!isNowInside && gridInUse() == this) gridInUse() = nullptr;
    if (!isNowInside && gridInSearch() == this) gridInSearch() = nullptr;
    if (isNowInside == focusInside) return;
    focusInside = isNowInside;
    invalidate();
    if (!focusInside && cancelsEditOnFocusLoss) endEdit(false);
}

// Mouse.

void AbstractGrid::onMouse(wxMouseEvent& event) {
    event.Skip();
    const quor::Guard guard(this);
    mouse.handle(event);
    // If the press has opened an editor, the toolkit must not take the focus from the editor.
    if (guard.isAlive() && event.ButtonDown() && openEditor() &&
        isInside(wxWindow::FindFocus(), openEditor()))
        event.Skip(false);
}

void AbstractGrid::onCaptureLost() {
    mouse.captureLost();
}

void AbstractGrid::setToolTipsEnabled(bool on) {
    mouse.showsToolTips = on;
    if (!on) cells->UnsetToolTip();
}

void AbstractGrid::repaintHotCell(GridCell cell) {
    if (cell.row < 0) return;
    quor::ModelIndex index = indexOf(cell.row, std::max(cell.column, 0));
    if (unit == SelectionMode::Rows) index.setColumn(-1);
    painter.invalidate(quor::ModelSelection(index));
    cells->Refresh();
}

void AbstractGrid::onCellMouseDown(const GridCellHit& hit) {
    editing.onPress(hit);
}

void AbstractGrid::onCellClick(const GridCellHit& hit) {
    const quor::Guard guard(this);
    editing.onClick(hit);
    if (guard.isAlive()) cellClicked.emit(hit);
}

void AbstractGrid::onCellDoubleClick(const GridCellHit& hit) {
    editing.onDoubleClick(hit);
}

void AbstractGrid::onKey(wxKeyEvent& event) {
    gridInUse() = this;
    if (keyboard.isTypedSpace(event)) return event.Skip(); // `onChar` handles the space
    onKeyDown(event);
}

void AbstractGrid::onKeyDown(wxKeyEvent& event) {
    keyboard.onKeyDown(event);
}

void AbstractGrid::onContextMenu(wxContextMenuEvent& event) {
    if (!contextMenuRequested.hasSlots()) return event.Skip();
    const wxPoint position = event.GetPosition();
    contextMenuRequested.emit(position == wxDefaultPosition ? position : ScreenToClient(position));
}

} // namespace qwx
