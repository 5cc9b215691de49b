/*
 * Shows a tree as a list of rows, with an indentation and a button in the first column. Indexes
 * come from three models: the tree, the list proxy `rows`, and the grid's model, which is `rows`
 * or the proxy on top of it. They must be mapped before they pass from one to another. Clicks and
 * the calls that expand a single row meet in setRowExpanded, which also scrolls and emits
 * expandedChanged. Model changes and signals may destroy the grid, so guards are checked between
 * such steps.
 */
#include "widgets/grid/tree_grid.h"

#include <algorithm>

#include <wx/dc.h>
#include <wx/renderer.h>
#include <wx/wupdlock.h>

#include "widgets/windows/panel.h"

namespace qwx {

using quor::ModelIndex;

namespace {

constexpr int indentation = 10; // of each level
constexpr int expanderGap = 3;  // on both sides of the button

} // namespace

AbstractTreeGrid::AbstractTreeGrid(wxWindow* parent, long style, std::unique_ptr<GridAxis> columnAxis)
    : AbstractModelGrid(parent, style, std::move(columnAxis)),
      expanderSize(wxRendererNative::Get().GetExpanderSize(this)) {
    setRowHeightFollowsRenderer();
}

// The tree and its rows.

void AbstractTreeGrid::setModel(quor::Model* tree) {
    const quor::Guard guard(this);
    // The selection belongs to the old tree, so it is dropped before the source changes.
    clearSelection();
    if (guard.isAlive()) rows.setSourceModel(tree);
    // topModel is a guarded pointer: if its owner has destroyed the proxy, the grid shows `rows`
    // directly.
    if (guard.isAlive()) AbstractModelGrid::setModel(topModel ? topModel.get() : &rows);
}

void AbstractTreeGrid::setTopModel(quor::ModelProxy* proxy) {
    topModel = proxy;
    // The proxy gets its source first, so that the grid receives it with its rows in place.
    if (proxy) proxy->setSourceModel(&rows);
    AbstractModelGrid::setModel(proxy ? proxy : &rows);
}

/// Returns the index in `rows` for an index of the grid's model.
ModelIndex AbstractTreeGrid::rowOf(const ModelIndex& index) const {
    return model() ? model()->mapToModel(index, &rows) : ModelIndex();
}

void AbstractTreeGrid::setRowExpanded(const ModelIndex& row, bool expanded) {
    const quor::Guard guard(this);
    // If `rows` reports no success, there is neither a scroll nor a signal.
    if (!rows.setRowExpanded(row, expanded) || !guard.isAlive()) return;
    if (expanded) revealChildren(row);
    if (guard.isAlive() && model()) expandedChanged.emit(model()->mapFromModel(&rows, row), expanded);
}

void AbstractTreeGrid::setExpanded(const ModelIndex& index, bool expanded) {
    setRowExpanded(rowOf(index), expanded);
}

bool AbstractTreeGrid::isExpanded(const ModelIndex& index) const {
    return rows.isShownExpanded(rowOf(index));
}

void AbstractTreeGrid::setSourceExpanded(const ModelIndex& rootIndex, bool expanded) {
    const quor::Guard guard(this);
    // A row inside a collapsed one isn't in `rows`. The rows around it must be expanded before its
    // index can be mapped.
    rows.ensureVisible(rootIndex);
    if (guard.isAlive()) setRowExpanded(rows.mapFromRoot(rootIndex), expanded);
}

bool AbstractTreeGrid::isSourceExpanded(const ModelIndex& rootIndex) const {
    return rows.isShownExpanded(rows.mapFromRoot(rootIndex));
}

void AbstractTreeGrid::ensureSourceIndexVisible(const ModelIndex& rootIndex) {
    const quor::Guard guard(this);
    rows.ensureVisible(rootIndex);
    if (guard.isAlive()) AbstractModelGrid::ensureSourceIndexVisible(rootIndex);
}

void AbstractTreeGrid::ensureSourceSelectionVisible(const quor::ModelSelection& selection) {
    const quor::Guard guard(this);
    // Expands around all the selected rows first, and scrolls once at the end, when the list has
    // its final rows.
    for (const ModelIndex& index : selection) {
        rows.ensureVisible(index);
        if (!guard.isAlive()) return;
    }
    AbstractModelGrid::ensureSourceSelectionVisible(selection);
}

/// Scrolls so that as many of the row's children as possible are visible below it.
void AbstractTreeGrid::revealChildren(const ModelIndex& row) {
    const quor::Model* const tree = rows.delegateFor();
    const ModelIndex parent = rows.mapToDelegate(row);
    const int count = tree->rowCount(parent);
    if (count == 0) return;
    const quor::Guard guard(this);
    const wxWindowUpdateLocker locker(&viewport());
    // The order matters. The last child is scrolled into view first, and then the row itself,
    // which wins if they don't all fit. With room for 10 rows and 30 children, the row and its
    // first 9 children stay visible. The locker hides the position in between.
    revealRow(rows.mapFromDelegate(tree->index(count - 1, 0, parent)));
    if (guard.isAlive()) revealRow(row);
}

void AbstractTreeGrid::revealRow(const ModelIndex& row) {
    const ModelIndex index = model()->mapFromModel(&rows, row);
    // The upper proxy may leave the row out, and then there is nothing to scroll to.
    if (index.isValid()) ensureVisible(index.row(), -1);
}

// Positions.

/// Returns the distance between the indentation and the text.
int AbstractTreeGrid::textIndent() const {
    // A button 9 pixels wide gives 9 + 6 - 1 = 14.
    return expanderSize.x + 2 * expanderGap - 1;
}

wxRect AbstractTreeGrid::markerRect(const wxRect& cell, const ModelIndex& index) const {
    // A row at depth 2 is indented by 20 pixels. In a column narrower than that the width stops at
    // 0.
    const int indent = rows.depth(rowOf(index)) * indentation;
    return {cell.x + indent, cell.y, std::max(0, cell.width - indent), cell.height};
}

wxRect AbstractTreeGrid::cellRect(int row, int column) const {
    wxRect cell = AbstractModelGrid::cellRect(row, column);
    if (column != 0) return cell;
    // At depth 2 and with a text indent of 14, a cell 100 pixels wide loses 20 and then 14: its
    // text starts 34 pixels further right and is 66 wide.
    cell = markerRect(cell, indexOf(row, column));
    cell.x += textIndent();
    cell.width = std::max(0, cell.width - textIndent());
    return cell;
}

wxRect AbstractTreeGrid::expanderRect(const wxRect& cell, const ModelIndex& index) const {
    const wxRect area = markerRect(cell, index);
    // In a row 20 pixels high, a button of 9 starts 5 pixels down. A button taller than the row
    // starts at its top edge, and not above it.
    return {wxPoint(area.x + expanderGap, area.y + std::max(0, (area.height - expanderSize.y) / 2)),
            expanderSize};
}

// Painting.

CellStates AbstractTreeGrid::cellState(int row, int column) const {
    const CellStates state = AbstractModelGrid::cellState(row, column);
    // Only the first column gets this state, as drawCell reads it there to choose the shape of the
    // button.
    return column == 0 && isExpanded(indexOf(row, column)) ? state | CellState::Expanded : state;
}

void AbstractTreeGrid::drawCell(GridCellRenderInfo& info) {
    if (info.column == 0 && model()) {
        const ModelIndex index = info.index();
        // The bounds still cover the whole cell here, while cellRect gives only the text part. The
        // difference is the strip for the indentation and the button.
        const wxRect text = cellRect(info.row, info.column);
        const wxRect beside(info.bounds.x, info.bounds.y, text.x - info.bounds.x, info.bounds.height);
        const wxRect expander = expanderRect(info.bounds, index);
        // Must be set before the strip is painted, as drawExpanderBackground takes its brush from
        // it.
        info.backgroundColour = cellColours(info).background;
        drawExpanderBackground(info, beside);
        if (rows.mayHaveChildren(rowOf(index))) {
            drawExpander(info, expander, info.state.has(CellState::Expanded));
        }
        // The base class gets the text part alone, so that it draws beside the button and not over
        // it.
        info.bounds = info.cell = info.content =
            wxRect(text.x, info.bounds.y, text.width, info.bounds.height);
    }
    AbstractModelGrid::drawCell(info);
}

void AbstractTreeGrid::drawExpanderBackground(GridCellRenderInfo& info, const wxRect& area) {
    info.dc->SetPen(*wxTRANSPARENT_PEN);
    info.dc->SetBrush(wxBrush(info.backgroundColour));
    info.dc->DrawRectangle(area);
}

void AbstractTreeGrid::drawExpander(GridCellRenderInfo& info, const wxRect& area, bool isExpanded) {
    wxRendererNative::Get().DrawTreeItemButton(this, *info.dc, area,
                                               isExpanded ? int(wxCONTROL_EXPANDED) : 0);
}

// Mouse.

void AbstractTreeGrid::onCellMouseDown(const GridCellHit& hit) {
    const quor::Guard guard(this);
    AbstractModelGrid::onCellMouseDown(hit);
    // The base class may run code that destroys the grid. The default cell then makes the next
    // line return before a member is used.
    const GridCell cell = guard.isAlive() ? hit.cell() : GridCell();
    if (cell.row < 0 || cell.column != 0 || !hit.event->LeftDown()) return;
    const ModelIndex index = indexOf(cell.row, cell.column);
    // Asks the base class for the whole cell, as this class's own cellRect leaves out the button.
    // The gap is added on each side, so a button of 9 pixels reacts to clicks in an area of 15.
    wxRect button = expanderRect(AbstractModelGrid::cellRect(cell.row, cell.column), index);
    if (button.Inflate(expanderGap).Contains(hit.position())) toggleRow(rowOf(index));
}

void AbstractTreeGrid::onCellDoubleClick(const GridCellHit& hit) {
    const quor::Guard guard(this);
    AbstractModelGrid::onCellDoubleClick(hit);
    // A double-click below the rows also gives the default cell, and so toggles nothing.
    const GridCell cell = guard.isAlive() && !hit.isBelowRows ? hit.cell() : GridCell();
    if (cell.isValid() && doubleClickExpands) toggleRow(rowOf(indexOf(cell.row, cell.column)));
}

} // namespace qwx
