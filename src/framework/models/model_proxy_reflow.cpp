/*
 * Computes the grid position of each source row by division and remainder, so no table has to be
 * kept up to date.
 */
#include "framework/models/model_proxy_reflow.h"

#include <cstdint>

#include "framework/base/exception.h"

namespace quor {

void ModelProxyReflow::setColumns(int count) {
    if (count < 1) throw Exception("ModelProxyReflow: Invalid number of columns.");
    if (count == columns) return;
    columns = count;
    notifyChanged();
}

int ModelProxyReflow::rowCount(const ModelIndex& parent) const {
    const Model* const source = delegateFor();
    if (!source || parent.isValid()) return 0;
    const int sourceRows = source->rowCount();
    // A partly filled last line counts as well: 7 rows in 3 columns give 2 + 1 = 3 lines.
    return sourceRows / columns + (sourceRows % columns != 0);
}

ModelIndex ModelProxyReflow::mapToDelegate(const ModelIndex& index) const {
    const Model* const source = delegateFor();
    if (!source || index.row() < 0 || index.column() < 0) return {};
    // The product is computed in 64 bits because it could overflow an int. Unused cells of the
    // last line give a null index.
    const std::int64_t row = std::int64_t(columns) * index.row() + index.column();
    return row < source->rowCount() ? ModelIndex(int(row), 0) : ModelIndex();
}

ModelIndex ModelProxyReflow::mapFromDelegate(const ModelIndex& index) const {
    return index.row() < 0 ? ModelIndex() : ModelIndex(index.row() / columns, index.row() % columns);
}

} // namespace quor
