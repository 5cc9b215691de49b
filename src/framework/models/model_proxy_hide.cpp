/*
 * Filters the top level of a source model through two lists that mirror each other: one leads from
 * shown rows to source rows, the other back. Rebuilding asks the hide function about each source
 * row and swaps both lists in together, and the index mapping then only looks rows up. Signals
 * from the source pass through here, so that the lists are renewed before listeners hear of a
 * change. Rows below the top level keep the source's own indexes.
 */
#include "framework/models/model_proxy_hide.h"

#include <utility>

namespace quor {

void ModelProxyHide::setEnabled(bool on) {
    enabled = on;
    rebuildRows();
    // When the proxy is switched off, `rebuildRows` returns before it compares anything, so the
    // change has to be announced here.
    notifyChanged();
}

bool ModelProxyHide::showRows(std::vector<int> rows) {
    if (rows == visibleRows) return false;
    visibleRows = std::move(rows);
    // The rows ascend, so the last one is the largest and sets the size. For the visible rows {1,
    // 3}, `positions` becomes {-1, 0, -1, 1}.
    positions.assign(visibleRows.empty() ? 0 : visibleRows.back() + 1, -1);
    for (int row = 0; row < int(visibleRows.size()); ++row) positions[visibleRows[row]] = row;
    return true;
}

void ModelProxyHide::rebuildRows() {
    Model* const source = delegateFor();
    if (!source) {
        showRows({});
        return;
    }
    // The lists stay as they are while nothing is filtered, since `rowCount` and the mapping
    // bypass them then.
    if (!isHiding()) return;
    std::vector<int> rows;
    const int count = source->rowCount();
    for (int row = 0; row < count; ++row) {
        if (!hideFunction(source, row)) rows.push_back(row);
    }
    if (showRows(std::move(rows))) notifyChanged();
}

void ModelProxyHide::dropHiddenRows() {
    Model* const source = delegateFor();
    if (!source || !isHiding()) return;
    // Only rows that are still shown are tested, so a hidden row can't come back here; that takes
    // `rebuildRows`. Erasing keeps the ascending order that `showRows` needs.
    std::vector<int> rows = visibleRows;
    std::erase_if(rows, [&](int row) { return hideFunction(source, row); });
    showRows(std::move(rows));
}

int ModelProxyHide::sourceRowOf(int row) const {
    return row >= 0 && row < int(visibleRows.size()) ? visibleRows[row] : -1;
}

int ModelProxyHide::proxyRowOf(int sourceRow) const {
    if (sourceRow < 0) return sourceRow;
    // `positions` ends at the last visible row, so a larger source row is a hidden one.
    return sourceRow < int(positions.size()) ? positions[sourceRow] : -1;
}

bool ModelProxyHide::isFiltered(const ModelIndex& index) const {
    const bool isTopLevel = !index.node() || delegateFor()->parent(index).isNull();
    return isHiding() && index.row() >= 0 && isTopLevel;
}

int ModelProxyHide::rowCount(const ModelIndex& parent) const {
    const bool isCountedHere = isHiding() && parent.isNull() && delegateFor();
    return isCountedHere ? int(visibleRows.size()) : ModelProxy::rowCount(parent);
}

ModelIndex ModelProxyHide::index(int row, int column, const ModelIndex& parent) const {
    // A top-level index carries no node and isn't checked against the row count. `mapToDelegate`
    // translates it later and returns a null index if the row doesn't exist.
    if (parent.isNull()) return ModelIndex(row, column);
    const Model* const source = delegateFor();
    return source ? source->index(row, column, mapToDelegate(parent)) : ModelIndex();
}

ModelIndex ModelProxyHide::mapToDelegate(const ModelIndex& index) const {
    const Model* const source = delegateFor();
    if (!source) return {};
    if (!isFiltered(index)) return index;
    const int row = sourceRowOf(index.row());
    return row < 0 ? ModelIndex() : source->index(row, index.column());
}

ModelIndex ModelProxyHide::mapFromDelegate(const ModelIndex& index) const {
    if (!delegateFor()) return {};
    if (!isFiltered(index)) return index;
    const int row = proxyRowOf(index.row());
    return row < 0 ? ModelIndex() : ModelIndex(row, index.column());
}

void ModelProxyHide::notifySourceChanged(Model* source) {
    // Listeners called during the rebuild may delete this proxy, so its members may be used
    // afterwards only if it is still alive.
    const Guard self(this);
    rebuildRows();
    if (self.isAlive()) sourceChanged.emit(this, source);
}

void ModelProxyHide::followRows(const Signal<const ModelIndex&, int, int>& signal, const ModelIndex& parent,
                                int first, int last) {
    // One range in the source may be shown only in part, so changes on the top level are announced
    // as a rebuild instead of a range.
    if (enabled && parent.isNull()) {
        beginRebuild();
        rebuildRows();
        endRebuild();
        return;
    }
    const ModelIndex shownParent = mapFromDelegate(parent);
    // Rows below a hidden parent aren't shown, so their changes are dropped.
    if (parent.isNull() || shownParent.isValid()) signal.emit(shownParent, first, last);
}

void ModelProxyHide::onSourceRowsInserted(const ModelIndex& parent, int first, int last) {
    followRows(rowsInserted, parent, first, last);
}

void ModelProxyHide::onSourceRowsRemoved(const ModelIndex& parent, int first, int last) {
    followRows(rowsRemoved, parent, first, last);
}

void ModelProxyHide::onSourceColumnsInserted(const ModelIndex& parent, int first, int last) {
    columnsInserted.emit(mapFromDelegate(parent), first, last);
}

void ModelProxyHide::onSourceColumnsRemoved(const ModelIndex& parent, int first, int last) {
    columnsRemoved.emit(mapFromDelegate(parent), first, last);
}

void ModelProxyHide::onSourceChanged(const ModelSelection& selection, const Model* model) {
    rebuildRows();
    ModelProxy::onSourceChanged(selection, model);
}

} // namespace quor
