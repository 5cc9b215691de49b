/*
 * Shows the top-level rows of a source in sorted order by means of a permutation and its inverse,
 * and passes indexes through unchanged while no sort mode is set. Changes merely mark the order as
 * outdated. The two mapping methods renew it on demand, by sorting with the former orders first
 * and the current one last. Row counts and proxy indexes don't depend on the order, so asking for
 * them costs no sort.
 */
#include "framework/models/model_proxy_sort.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "framework/models/settings_properties.h"
#include "framework/serial/xml/archive_xml.h"

namespace quor {

template <>
const EnumTraits<ModelSortMode>& EnumTraits<ModelSortMode>::instance() {
    static const EnumTraits traits(ModelSortMode::None, {{ModelSortMode::None, "None"},
                                                         {ModelSortMode::Ascending, "Ascending"},
                                                         {ModelSortMode::Descending, "Descending"}});
    return traits;
}

void ModelSortPolicyGeneric::sort(const Model& source, std::vector<int>& rows, int column,
                                  ModelSortMode mode) const {
    if (mode == ModelSortMode::None) return;
    const Comparison& isBefore = mode == ModelSortMode::Ascending ? ascending : descending;
    // The sort is stable, so rows for which neither comes before the other keep the order left by
    // earlier sorts. The comparison has to be a strict ordering: it must return false for equal
    // rows.
    std::ranges::stable_sort(rows,
                             [&](int left, int right) { return isBefore(source, column, left, right); });
}

void ModelSortPolicyGenericFixed::sort(const Model& source, std::vector<int>& rows, int,
                                       ModelSortMode mode) const {
    if (mode == ModelSortMode::None) return;
    std::ranges::stable_sort(rows, [&](int left, int right) { return comparison(source, left, right); });
}

void ModelProxySort::setSort(int newColumn, ModelSortMode newMode) {
    constexpr size_t mostFormer = 2;
    if (newMode == ModelSortMode::None) {
        former.clear(); // the source's order is shown from now on
    } else if (isSorting() && newColumn != column) {
        // The order that was current so far becomes the latest former one, so this must happen
        // before `column` and `mode` are overwritten. Sorting by columns 0, 1, 2 and 3 in turn
        // leaves 1 and 2 here. A new direction for the same column changes nothing in the list.
        former.push_back({column, mode});
        // The new column is about to be the main one, so an older entry for it would only cost a
        // useless sort.
        std::erase_if(former, [&](const Order& order) { return order.column == newColumn; });
        if (former.size() > mostFormer) former.erase(former.begin());
    }
    column = newColumn;
    mode = newMode;
    isSorted = false;
    notifyChanged();
}

void ModelProxySort::sortBy(const Model& source, Order order) const {
    if (policy) return policy->sort(source, rows, order.column, order.mode);
    // Each key is fetched once, not at every comparison. The keys are indexed by source row, not
    // by place, because `rows` may already have been reordered by a former column.
    std::vector<ModelSortKey> keys;
    keys.reserve(rows.size());
    for (int row = 0; row < int(rows.size()); ++row)
        keys.push_back(source.sortKey(source.index(row, order.column)));
    // Equal keys compare as 0 in both directions, so descending order doesn't reverse equal rows
    // and the former orders survive.
    const int direction = order.mode == ModelSortMode::Ascending ? 1 : -1;
    std::ranges::stable_sort(
        rows, [&](int left, int right) { return keys[left].compare(keys[right]) * direction < 0; });
}

void ModelProxySort::ensureSorted() const {
    if (isSorted) return;
    const Model* const source = delegateFor();
    rows.resize(source ? source->rowCount() : 0);
    // The order stays marked as outdated, so the next call tries again.
    if (!source) return;
    std::iota(rows.begin(), rows.end(), 0);
    // Each stable sort overrules the ones before it, so the main column has to come last. With
    // column 0 as the former and column 1 as the current one, rows that are equal in column 1
    // remain ordered by column 0.
    for (const Order& order : former) sortBy(*source, order);
    sortBy(*source, {column, mode});
    positions.resize(rows.size());
    // This inverts the permutation: `rows` {2, 0, 1} gives `positions` {1, 2, 0}, so source row 2
    // is shown first.
    for (int row = 0; row < int(rows.size()); ++row) positions[rows[row]] = row;
    isSorted = true;
}

int ModelProxySort::rowCount(const ModelIndex& parent) const {
    const Model* const source = delegateFor();
    if (!source || (isSorting() && !parent.isNull())) return 0;
    return source->rowCount(parent);
}

ModelIndex ModelProxySort::index(int row, int column, const ModelIndex& parent) const {
    if (isSorting()) return parent.isNull() ? ModelIndex(row, column) : ModelIndex();
    const Model* const source = delegateFor();
    return source ? source->index(row, column, parent) : ModelIndex();
}

ModelIndex ModelProxySort::mapToDelegate(const ModelIndex& index) const {
    const Model* const source = delegateFor();
    if (!source) return {};
    if (!isSorting() || index.row() < 0) return index;
    ensureSorted();
    return index.row() < int(rows.size()) ? source->index(rows[index.row()], index.column()) : ModelIndex();
}

ModelIndex ModelProxySort::mapFromDelegate(const ModelIndex& index) const {
    const Model* const source = delegateFor();
    if (!source) return {};
    if (!isSorting() || index.row() < 0) return index;
    ensureSorted();
    // `positions` covers top-level rows only. Without this test, a child row would be taken for
    // the top-level row with the same number.
    const bool isTopLevel = !index.node() || source->parent(index).isNull();
    return isTopLevel && index.row() < int(positions.size())
               ? ModelIndex(positions[index.row()], index.column())
               : ModelIndex();
}

void ModelProxySort::notifySourceChanged(Model* source) {
    isSorted = false;
    ModelProxy::notifySourceChanged(source);
}

void ModelProxySort::onSourceRowsInserted(const ModelIndex& parent, int first, int last) {
    if (!isSorting()) {
        rowsInserted.emit(parent, first, last);
        return;
    }
    // Inserted rows may end up scattered over the sorted list, so no single range could describe
    // them. The order is marked as outdated first, so that rows requested during `endRebuild` are
    // sorted anew.
    isSorted = false;
    endRebuild();
}

void ModelProxySort::onSourceRowsRemoved(const ModelIndex& parent, int first, int last) {
    if (!isSorting()) {
        rowsRemoved.emit(parent, first, last);
        return;
    }
    isSorted = false;
    endRebuild();
}

void ModelProxySort::onSourceColumnsInserted(const ModelIndex& parent, int first, int last) {
    columnsInserted.emit(parent, first, last);
}

void ModelProxySort::onSourceColumnsRemoved(const ModelIndex& parent, int first, int last) {
    columnsRemoved.emit(parent, first, last);
}

void ModelProxySort::onSourceLayoutChanged() {
    isSorted = false;
    ModelProxy::onSourceLayoutChanged();
}

void ModelProxySort::onSourceChanged(const ModelSelection& selection, const Model* model) {
    isSorted = false;
    if (isSorting()) {
        notifyChanged(); // any row may have moved
    } else {
        ModelProxy::onSourceChanged(selection, model);
    }
}

std::shared_ptr<SettingsProperty> ModelProxySort::stateSetting(String key) {
    // The setting is shared and may outlive the proxy, so it holds a guarded pointer and does
    // nothing once the proxy is gone.
    return lenientXmlSetting(std::move(key), [self = GuardedPtr(this)](ArchiveXml& archive) {
        const ArchiveScope sorting("sorting", archive);
        if (sorting && self) self->serializeState(archive);
    });
}

void ModelProxySort::serializeState(Archive& archive) {
    // The archive works on copies, so `setSort` still sees the old order and can keep it as a
    // former one. If the values come back unchanged, nothing is sorted or announced.
    int newColumn = column;
    ModelSortMode newMode = mode;
    archive.serializeAttribute("col", newColumn);
    archive.serializeAttribute("mode", newMode);
    if (newColumn != column || newMode != mode) setSort(newColumn, newMode);
}

} // namespace quor
