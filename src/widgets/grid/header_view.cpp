/*
 * Draws a row of column titles and turns mouse events into signals for resizing, sorting, clicking
 * and moving columns. HeaderView keeps the columns, the scroll offset and the sort mark itself,
 * and tells the toolkit about them. HeaderViewGridAdapter connects such a view with a grid: widths
 * dragged by the user go to the grid, and the widths of the grid come back to the view. Receivers
 * of the signals may destroy the view or the adapter, so code that goes on after a signal checks a
 * guard first.
 */
#include "widgets/grid/header_view.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include <wx/dcbuffer.h>
#include <wx/renderer.h>
#include <wx/sizer.h>
#include <wx/utils.h>
#include <wx/wupdlock.h>

#include "framework/models/model.h"
#include "framework/services/help_ids.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/panel.h"

namespace qwx {

using quor::ModelSortMode;

namespace {

// Width in pixels of a column until another one is set.
constexpr int newColumnWidth = 80;
/// The distance at which a press becomes a drag.
constexpr int dragDistance = 5;
// Height of the strip below the titles, where the background of the panel shows as a line.
constexpr int separatorHeight = 2;

/// Returns the tool tip of a column. The model provides it as a text, or as the key of a help record.
quor::String toolTipOf(const quor::Model& model, int column) {
    const quor::String text =
        model.getHeaderValue(quor::ModelIndex(-1, column), quor::ValueRole::SecondText).toString();
    const auto* const record = quor::helpIdRegistry().find(text.toUtf8());
    return record ? record->tip : text;
}

} // namespace

HeaderView::HeaderView(wxWindow* parent)
    : wxHeaderCtrl(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, wxBORDER_NONE,
                   wxString::FromUTF8("headerCtrl")),
      textColour(SmartColour(wxSYS_COLOUR_WINDOWTEXT),
                 [this](const wxColour& colour) { SetForegroundColour(colour); }) {
    bindEvents();
}

// A window must not be destroyed while it has captured the mouse.
HeaderView::~HeaderView() {
    endDrag();
}

// Handlers that skip their event let the toolkit handle it as well. The others replace what the
// toolkit would do, for example painting.
void HeaderView::bindEvents() {
    Bind(wxEVT_PAINT, &HeaderView::onPaint, this);
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        stretchLastColumn();
    });
    Bind(wxEVT_HEADER_BEGIN_RESIZE, [this](wxHeaderCtrlEvent& event) {
        // Tells onLeftUp that the coming release ends the drag of a divider, and is neither a
        // click nor a move.
        pressedColumn = -1;
        // The toolkit reports the width at the mouse, not at the divider. If the column is 100
        // wide and the event says 97, the distance is 3, and a later event with 120 makes the
        // column 123 wide.
        gripDistance = columnWidth(event.GetColumn()) - event.GetWidth();
        stretchLastColumn();
    });
    Bind(wxEVT_HEADER_RESIZING, &HeaderView::onResizing, this);
    Bind(wxEVT_HEADER_END_RESIZE, [this](wxHeaderCtrlEvent& event) {
        const quor::Guard guard(this);
        onResizing(event);
        if (guard.isAlive()) stretchLastColumn();
    });
    Bind(wxEVT_LEFT_DOWN, &HeaderView::onLeftDown, this);
    Bind(wxEVT_LEFT_DCLICK, [this](wxMouseEvent& event) {
        event.SetEventType(wxEVT_LEFT_DOWN); // handles a quick second click or drag like the first one
        onLeftDown(event);
    });
    Bind(wxEVT_LEFT_UP, &HeaderView::onLeftUp, this);
    Bind(wxEVT_RIGHT_UP,
         [this](wxMouseEvent& event) { columnRightClicked.emit(columnAt(event.GetPosition())); });
    Bind(wxEVT_CONTEXT_MENU, [](wxContextMenuEvent&) {}); // or the grid would show the menu of its cells
    Bind(wxEVT_MOTION, [this](wxMouseEvent& event) {
        event.Skip();
        showToolTip(columnAt(event.GetPosition()));
    });
}

/// Paints the header itself, as the toolkit's arrows are invisible on a dark header.
void HeaderView::onPaint(wxPaintEvent&) {
    wxAutoBufferedPaintDC dc(this);
    const wxSize size = GetClientSize();
    // With an offset of 30, a first column of width 80 is drawn from -30 to 50.
    int x = -scrollOffset;
    for (int column = 0; column < columnCount(); ++column) {
        const wxRect area(x, 0, columnWidth(column), size.y);
        if (area.width > 0) drawTitle(dc, area, column);
        x += area.width;
    }
    const int state = IsEnabled() ? int(wxCONTROL_DIRTY) : int(wxCONTROL_DIRTY) | wxCONTROL_DISABLED;
    // Fills the room to the right of the last column with an empty title.
    if (x < size.x) wxRendererNative::Get().DrawHeaderButton(this, dc, {x, 0, size.x - x, size.y}, state);
}

void HeaderView::drawTitle(wxDC& dc, const wxRect& area, int column) {
    wxHeaderButtonParams title;
    title.m_labelText = columnTitle(column);
    title.m_labelBitmap = columns[column].GetBitmapBundle().GetBitmapFor(this);
    title.m_labelAlignment = columns[column].GetAlignment();
    title.m_arrowColour = GetForegroundColour();
    // Outside the titles columnAt returns -1, which matches no column, so nothing is highlighted.
    const bool isHot = columnAt(ScreenToClient(wxGetMousePosition())) == column;
    int state = column == 0 ? int(wxCONTROL_SPECIAL) : 0;
    // The toolkit marks the last column by this flag.
    if (column == columnCount() - 1) state |= wxCONTROL_DIRTY;
    if (!IsEnabled()) {
        state |= wxCONTROL_DISABLED;
    } else if (isHot) {
        state |= wxCONTROL_CURRENT;
    }
    const ModelSortMode mode = sortIndicator(column);
    const auto arrow = mode == ModelSortMode::Ascending    ? wxHDR_SORT_ICON_UP
                       : mode == ModelSortMode::Descending ? wxHDR_SORT_ICON_DOWN
                                                           : wxHDR_SORT_ICON_NONE;
    wxRendererNative::Get().DrawHeaderButton(this, dc, area, state, arrow, &title);
}

// Columns.

void HeaderView::setModel(quor::Model* newModel) {
    // A drag can't go on, as the pressed column may not exist in the new model.
    endDrag();
    if (model) {
        model->changed.disconnect(this);
        model->columnsInserted.disconnect(this);
        model->columnsRemoved.disconnect(this);
    }
    model = newModel;
    if (!newModel) return setColumnCount(0);
    newModel->changed.connect(this, &HeaderView::followModel);
    newModel->columnsInserted.connect(this, &HeaderView::followModel);
    newModel->columnsRemoved.connect(this, &HeaderView::followModel);
    followModel();
}

// Takes over the number of columns and their titles. It needs a model, and is called by setModel
// and by the signals of the model. Only titles that differ are set, so a change of mere cells
// doesn't repaint the header.
void HeaderView::followModel() {
    const int count = model->columnCount();
    if (count != columnCount()) setColumnCount(count);
    for (int column = 0; column < count; ++column) {
        const quor::String title = model->getHeaderText(column);
        if (title == columnTitle(column)) continue;
        columns[column].SetTitle(title);
        Refresh();
    }
}

// Columns that remain keep their widths and alignments. The vector is resized before the toolkit
// hears of the new count, as the toolkit reads the columns through GetColumn. If the sorted column
// is gone, its mark is removed without a signal.
void HeaderView::setColumnCount(int count) {
    endDrag();
    columns.resize(count, wxHeaderColumnSimple(wxString(), newColumnWidth));
    SetColumnCount(count);
    if (sortedColumn >= count) sortMode = ModelSortMode::None;
}

void HeaderView::insertColumn(int column, const quor::String& title) {
    endDrag();
    columns.insert(columns.begin() + column, wxHeaderColumnSimple(title, newColumnWidth));
    // The mark stays with its column: if column 2 is sorted and a column is inserted at 1, the
    // mark moves to 3.
    if (sortedColumn >= column) ++sortedColumn;
    SetColumnCount(columnCount());
}

void HeaderView::setColumnWidth(int column, int width) {
    // Calls from receivers of columnResized end here, which prevents endless recursion. onResizing
    // doesn't set the flag, so a receiver can correct the width during a drag.
    if (isSettingWidth || columnWidth(column) == width) return;
    isSettingWidth = true;
    columns[column].SetWidth(width);
    Refresh();
    const quor::Guard guard(this);
    columnResized.emit(column, width);
    // If a receiver has destroyed the view, the flag must not be written any more.
    if (guard.isAlive()) isSettingWidth = false;
}

void HeaderView::setColumnAlignment(int column, wxAlignment alignment) {
    columns[column].SetAlignment(alignment);
    Refresh();
}

int HeaderView::columnAt(wxPoint position) const {
    if (position.y < 0 || position.y >= GetClientSize().y) return -1;
    // Subtracts widths until the position lies within a column. With an offset of 30 and two
    // columns of 80, x = 60 gives 90, then 10, then -70, so column 1 is hit. A column of width 0
    // can't be hit.
    int rest = position.x + scrollOffset;
    for (int column = 0; rest >= 0 && column < columnCount(); ++column) {
        rest -= columnWidth(column);
        if (rest < 0) return column;
    }
    return -1;
}

void HeaderView::setStretchLastColumn(bool on) {
    stretchesLastColumn = on;
    stretchLastColumn();
}

// Gives the last column what the others leave free, but at least 1 pixel. In a window of 500
// pixels, others of 420 leave 80, and others of 520 leave 1. Without columns there is no last one
// to exclude from the sum.
void HeaderView::stretchLastColumn() {
    if (!stretchesLastColumn || columns.empty()) return;
    const wxWindowUpdateLocker locker(this);
    const int others =
        std::accumulate(columns.begin(), columns.end() - 1, 0,
                        [](int sum, const wxHeaderColumnSimple& column) { return sum + column.GetWidth(); });
    setColumnWidth(columnCount() - 1, std::max(GetClientSize().x - others, 1));
}

void HeaderView::setScrollOffset(int offset) {
    if (offset == scrollOffset) return;
    // The toolkit gets the difference, not the offset. Going from 0 to 30 scrolls by -30, which
    // moves the titles to the left.
    ScrollWindow(scrollOffset - offset, 0);
    scrollOffset = offset;
    Refresh();
}

// Sorting.

ModelSortMode HeaderView::sortIndicator(int column) const {
    return column == sortedColumn ? sortMode : ModelSortMode::None;
}

void HeaderView::setSortIndicator(int column, ModelSortMode mode) {
    // Without a mark, the mode None means the same for all columns, so changing just the column
    // isn't reported.
    if (mode == sortMode && (column == sortedColumn || !hasSortIndicator())) return;
    sortedColumn = column;
    sortMode = mode;
    Refresh();
    // The signal comes last, as a receiver may read the new state or destroy the view.
    sortChanged.emit(column, mode);
}

ModelSortMode HeaderView::firstSortOrder(int column) const {
    const auto first = firstSortOrders.find(column);
    return first == firstSortOrders.end() ? ModelSortMode::None : first->second;
}

// Clicks on one column go from None to the first order, to the opposite order, and back to None. A
// column other than the sorted one counts as None, so it begins with its first order.
ModelSortMode HeaderView::nextSortMode(int column) const {
    const bool beginsDescending = firstSortOrder(column) == ModelSortMode::Descending;
    const auto first = beginsDescending ? ModelSortMode::Descending : ModelSortMode::Ascending;
    const auto second = beginsDescending ? ModelSortMode::Ascending : ModelSortMode::Descending;
    const ModelSortMode current = sortIndicator(column);
    return current == ModelSortMode::None ? first : current == first ? second : ModelSortMode::None;
}

// Mouse.

void HeaderView::onResizing(wxHeaderCtrlEvent& event) {
    // Dragging the divider beyond the left edge of the column gives 0 instead of a negative width.
    const int width = std::max(event.GetWidth() + gripDistance, 0);
    columns[event.GetColumn()].SetWidth(width);
    Refresh();
    columnResized.emit(event.GetColumn(), width);
}

void HeaderView::onLeftDown(wxMouseEvent& event) {
    event.Skip();
    // If the toolkit then finds that a divider was pressed, its begin of resizing sets this back
    // to -1.
    pressedColumn = columnAt(event.GetPosition());
    pressPosition = event.GetPosition();
}

/// Ends a click or a drag. The toolkit would take even a tiny movement for a drag, and ignore the scroll
/// position.
void HeaderView::onLeftUp(wxMouseEvent& event) {
    // The column must be read before endDrag, which resets it.
    const int pressed = std::exchange(pressedColumn, -1);
    if (pressed < 0) return event.Skip(); // the user has dragged a divider
    endDrag();
    const wxPoint position = event.GetPosition();
    // With a press at x = 100, a release at 104 is still a click, and one at 105 is a drag. If
    // columns can't be moved, the distance doesn't matter.
    const bool isDragged =
        HasFlag(wxHD_ALLOW_REORDER) && std::abs(position.x - pressPosition.x) >= dragDistance;
    if (!isDragged) {
        // A release on another column cancels the click.
        if (columnAt(position) == pressed) onClick(pressed);
        return;
    }
    // The height is ignored here, so the user may leave the header during the drag. A drop left of
    // the window means column 0, and a drop beyond the titles means the last column.
    const int hit = position.x < 0 ? 0 : columnAt({position.x, 0});
    const int target = hit < 0 ? columnCount() - 1 : hit;
    if (target != pressed) columnMoved.emit(pressed, target);
}

// The sort mark changes before columnClicked is emitted, so receivers already see the new order.
void HeaderView::onClick(int column) {
    const quor::Guard guard(this);
    if (sortsOnClick && (sortableColumn == -1 || sortableColumn == column)) {
        setSortIndicator(column, nextSortMode(column));
    }
    if (guard.isAlive()) columnClicked.emit(column);
}

void HeaderView::endDrag() {
    pressedColumn = -1;
    // Without the capture there is no drag of the toolkit to end.
    if (!HasCapture()) return;
    ReleaseMouse();
    wxMouseCaptureLostEvent lost(GetId()); // makes the toolkit end its own drag
    HandleWindowEvent(lost);
}

void HeaderView::showToolTip(int column) {
    if (!model) return;
    const quor::String text = column < 0 ? quor::String() : toolTipOf(*model, column);
    // This runs at each mouse movement, so an unchanged text must not set the tip again.
    if (text == GetToolTipText()) return;
    if (text.empty()) {
        UnsetToolTip();
    } else {
        SetToolTip(text);
    }
}

// In a grid.

HeaderViewGridAdapter::HeaderViewGridAdapter(AbstractGrid& grid, Titles titles)
    : grid(grid),
      panel(new Panel(&grid, wxBORDER_NONE)),
      header(new HeaderView(panel)),
      followsModel(titles == Titles::OfModel) {
    panel->setFocusRule(FocusRule::Refuses);
    // The colour of the line below the titles.
    panel->setBackgroundSmartColour(SmartColour(wxSYS_COLOUR_BTNSHADOW));
    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(header, 1, wxEXPAND);
    sizer->AddSpacer(separatorHeight);
    // Also gives the panel its first size, which bestSize returns to the grid.
    panel->SetSizerAndFit(sizer);
    header->columnResized.connect(this, &HeaderViewGridAdapter::onColumnResized);
}

HeaderViewGridAdapter::~HeaderViewGridAdapter() {
    destroyLater(panel); // otherwise the panel would stay in a grid that gets another header
}

// The proxy must not be null, but the grid may be gone when a click comes, so it is held by a
// guarded pointer. Committing the edit may destroy the proxy, which is checked before sorting.
HeaderView& HeaderViewGridAdapter::attachSortProxy(quor::ModelProxySort& proxy) {
    header->enableSortOnClick();
    header->sortChanged.connect(&proxy,
                                [&proxy, grid = quor::GuardedPtr(&grid)](int column, ModelSortMode mode) {
                                    const quor::Guard guard(&proxy);
                                    if (grid) grid->endEdit(true);
                                    if (guard.isAlive()) proxy.setSort(column, mode);
                                });
    // Shows the present order of the proxy. As the signal is already connected, a new mark also
    // passes this order back to the proxy.
    header->setSortIndicator(proxy.sortColumn(), proxy.sortMode());
    return *header;
}

wxWindow* HeaderViewGridAdapter::window() const {
    return panel;
}

void HeaderViewGridAdapter::setModel(quor::Model* model) {
    if (followsModel) header->setModel(model);
}

wxSize HeaderViewGridAdapter::bestSize() const {
    return panel->GetSize();
}

// While isTold is set, onColumnResized ignores the signal, so a width that comes from the grid
// isn't sent back to it.
void HeaderViewGridAdapter::setItemSize(int index, double size) {
    isTold = true;
    header->setColumnWidth(index, int(size));
    isTold = false;
}

void HeaderViewGridAdapter::setUniformItemSize(double size) {
    for (int column = 0; column < count(); ++column) setItemSize(column, size);
}

void HeaderViewGridAdapter::setRect(const wxRect& area) {
    panel->SetSize(area);
}

void HeaderViewGridAdapter::setItemAlignment(int column, quor::Alignment alignment) {
    // The grid may set alignments for columns that the header doesn't have.
    if (column >= count()) return;
    // The order has to match the values of quor::Alignment, which are used as indexes.
    constexpr wxAlignment flags[]{wxALIGN_LEFT, wxALIGN_CENTRE, wxALIGN_RIGHT};
    header->setColumnAlignment(column, flags[int(alignment)]);
}

// Passes a width from the view to the grid, and then shows the width that the grid really uses. If
// the grid allows no less than 20, a drag to 5 is answered with 20.
void HeaderViewGridAdapter::onColumnResized(int column, int width) {
    if (isTold) return;
    const quor::Guard guard(this);
    grid.setColumnWidthKeepingStretch(column, width);
    if (!guard.isAlive()) return;
    const GridAxis& axis = grid.columnAxis(); // may have limited the width
    setItemSize(column, axis.itemStart(column + 1) - axis.itemStart(column));
}

// The titles are loaded before the grid gets the header, so that it already has columns when the
// grid tells it their widths.
HeaderViewGridAdapter& addHeaderView(AbstractGrid& grid) {
    auto* const adapter = new HeaderViewGridAdapter(grid, HeaderViewGridAdapter::Titles::OfModel);
    adapter->setModel(grid.model());
    grid.setColumnHeader(adapter);
    return *adapter;
}

HeaderViewGridAdapter& addFixedHeaderView(AbstractGrid& grid, const std::vector<quor::String>& titles) {
    auto* const adapter = new HeaderViewGridAdapter(grid, HeaderViewGridAdapter::Titles::Fixed);
    // Inserting at the present count appends, which keeps the order of the titles.
    for (const quor::String& title : titles) adapter->view().insertColumn(adapter->count(), title);
    grid.setColumnHeader(adapter);
    return *adapter;
}

} // namespace qwx
