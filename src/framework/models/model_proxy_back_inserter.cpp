#include "framework/models/model_proxy_back_inserter.h"

namespace quor {

void ModelProxyBackInserter::setEnabled(bool on) {
    if (enabled == on) return;
    beginRebuild();
    enabled = on;
    endRebuild();
}

ModelIndex ModelProxyBackInserter::extraRowIndex() const {
    const Model* const source = delegateFor();
    return source && enabled ? ModelIndex(source->rowCount(), 0) : ModelIndex();
}

bool ModelProxyBackInserter::isExtraRow(const ModelIndex& index) const {
    const Model* const source = delegateFor();
    return source && enabled && !index.node() && index.row() == source->rowCount();
}

int ModelProxyBackInserter::rowCount(const ModelIndex& parent) const {
    const Model* const source = delegateFor();
    if (!source) return 0;
    return source->rowCount(parent) + (enabled && parent.isNull() ? 1 : 0);
}

ModelIndex ModelProxyBackInserter::index(int row, int column, const ModelIndex& parent) const {
    const Model* const source = delegateFor();
    if (!source) return {};
    const ModelIndex index(row, column);
    return parent.isNull() && isExtraRow(index) ? index : source->index(row, column, parent);
}

int ModelProxyBackInserter::getFlags(const ModelIndex& index) const {
    return isExtraRow(index) ? ModelFlag::OrdinaryCell : ModelProxy::getFlags(index);
}

bool ModelProxyBackInserter::setValue(const ModelIndex& index, ValueRole role, const Variant& value) {
    if (isExtraRow(index)) delegateFor()->insertRow(-1, {});
    return ModelProxy::setValue(index, role, value);
}

void ModelProxyBackInserter::notifyIndexChanged(const ModelIndex& index) {
    if (isExtraRow(index)) delegateFor()->insertRow(-1, {});
    ModelProxy::notifyIndexChanged(index);
}

void ModelProxyBackInserter::onSourceRowsInserted(const ModelIndex& parent, int first, int last) {
    rowsInserted.emit(parent, first, last);
}

void ModelProxyBackInserter::onSourceRowsRemoved(const ModelIndex& parent, int first, int last) {
    rowsRemoved.emit(parent, first, last);
}

void ModelProxyBackInserter::onSourceColumnsInserted(const ModelIndex& parent, int first, int last) {
    columnsInserted.emit(parent, first, last);
}

void ModelProxyBackInserter::onSourceColumnsRemoved(const ModelIndex& parent, int first, int last) {
    columnsRemoved.emit(parent, first, last);
}

} // namespace quor
