#include "framework/models/random_access_model.h"

#include <algorithm>
#include <numeric>

namespace quor {

template class RandomAccessModelBase<String, std::deque<String>>;
template class RandomAccessModelBase<String, std::vector<String>>;

bool AbstractListModel::isValid(const ModelIndex& index) const {
    return index.row() >= 0 && index.row() < rowCount();
}

void AbstractListModel::notifyIndexChanged(const ModelIndex& index) {
    if (isValid(index)) notifyChanged();
}

void AbstractListModel::announceInserted(int first, int last) {
    const Guard self(this);
    announceRowsInserted(ModelIndex(), first, last);
    if (self.isAlive()) notifyChanged();
}

std::vector<int> AbstractListModel::existingRows(const ModelSelection& selection) const {
    std::vector<int> rows = selection.rows();
    rows.erase(std::ranges::lower_bound(rows, rowCount()), rows.end());
    return rows;
}

void AbstractListModel::clear() {
    const int count = rowCount();
    if (count > 0) {
        takeRows(0, count);
        announceRowsRemoved(ModelIndex(), 0, count - 1);
    }
    notifyChanged();
}

void AbstractListModel::removeRow(int row) {
    takeRows(row, 1);
    announceRowsRemoved(ModelIndex(), row, row);
}

bool AbstractListModel::eraseRow(int row) {
    if (row < 0 || row >= rowCount()) return false;
    removeRow(row);
    notifyChanged();
    return true;
}

bool AbstractListModel::eraseSelection(const ModelSelection& selection) {
    if (selection.isEmpty()) return true;
    if (selection.count() == 1) return eraseRow(selection.first().row());
    const std::vector<int> rows = existingRows(selection);
    std::for_each(rows.rbegin(), rows.rend(), [this](int row) { removeRow(row); });
    notifyChanged();
    return true;
}

void AbstractListModel::putInOrder(const std::vector<int>& order) {
    reorderRows(order);
    std::vector<int> places(order.size());
    for (int row = 0; row < int(order.size()); ++row) places[order[row]] = row;
    tellMovedRows({}, [&](int row) { return row < int(places.size()) ? places[row] : row; });
}

bool AbstractListModel::moveSelection(const ModelSelection& selection, int direction) {
    const std::vector<int> rows = existingRows(selection);
    if (rows.empty()) return false;
    const bool isUp = direction < 0;
    if (isUp ? rows.front() == 0 : rows.back() == rowCount() - 1) return false;

    std::vector<int> order(rowCount());
    std::iota(order.begin(), order.end(), 0);
    if (isUp) {
        for (const int row : rows) std::swap(order[row], order[row - 1]);
    } else {
        std::for_each(rows.rbegin(), rows.rend(), [&](int row) { std::swap(order[row], order[row + 1]); });
    }
    putInOrder(order);
    notifyChanged();
    return true;
}

int AbstractListModel::moveRows(const ModelSelection& selection, int target) {
    const std::vector<int> rows = existingRows(selection);
    if (rows.empty()) return -1;
    const int count = rowCount();
    if (target < 0 || target > count) target = count;

    std::vector<int> order(count);
    std::iota(order.begin(), order.end(), 0);
    const auto isSelected = [&](int row) { return std::ranges::binary_search(rows, row); };
    const auto isOther = [&](int row) { return !isSelected(row); };
    const auto middle = order.begin() + target;
    const auto block = std::stable_partition(order.begin(), middle, isOther);
    std::stable_partition(middle, order.end(), isSelected);
    const int first = int(block - order.begin());
    putInOrder(order);
    notifyChanged();
    return first;
}

} // namespace quor
