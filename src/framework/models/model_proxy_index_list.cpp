/*
 * Translates rows through a stored list of source indexes: directly towards the source, and by a
 * linear search on the way back.
 */
#include "framework/models/model_proxy_index_list.h"

#include <algorithm>

namespace quor {

void ModelProxyIndexList::setSource(Model* model) {
    entries.clear();
    source = model;
}

ModelIndex ModelProxyIndexList::mapToDelegate(const ModelIndex& index) const {
    return source && index.row() >= 0 && index.row() < rowCount() ? entries[index.row()] : ModelIndex();
}

ModelIndex ModelProxyIndexList::mapFromDelegate(const ModelIndex& index) const {
    // If an index was entered twice, its first row is returned.
    const auto found = std::ranges::find(entries, index);
    return found == entries.end() ? ModelIndex() : ModelIndex(int(found - entries.begin()), index.column());
}

} // namespace quor
