#include "framework/models/model_proxy_header.h"

namespace quor {

int ModelProxyHeader::rowCount(const ModelIndex&) const {
    const Model* const source = delegateFor();
    return source && orientation == wxVERTICAL ? source->rowCount() : 1;
}

int ModelProxyHeader::columnCount(const ModelIndex&) const {
    const Model* const source = delegateFor();
    return source && orientation == wxHORIZONTAL ? source->columnCount() : 1;
}

String ModelProxyHeader::getText(const ModelIndex& index, ValueRole role) const {
    const Model* const source = delegateFor();
    if (!source) return {};
    const Variant value = orientation == wxVERTICAL
                              ? source->getRowHeaderValue(ModelIndex(index.row(), 0), role)
                              : source->getHeaderValue(ModelIndex(-1, index.column()), role);
    return value.toString();
}

void ModelProxyHeader::followHeaders(wxOrientation changed) {
    if (orientation != changed) return;
    const Guard self(this);
    notifySourceChanged(delegateFor());
    if (self.isAlive()) notifyChanged();
}

void ModelProxyHeader::onSourceRowsInserted(const ModelIndex&, int, int) {
    followHeaders(wxVERTICAL);
}

void ModelProxyHeader::onSourceRowsRemoved(const ModelIndex&, int, int) {
    followHeaders(wxVERTICAL);
}

void ModelProxyHeader::onSourceColumnsInserted(const ModelIndex&, int, int) {
    followHeaders(wxHORIZONTAL);
}

void ModelProxyHeader::onSourceColumnsRemoved(const ModelIndex&, int, int) {
    followHeaders(wxHORIZONTAL);
}

void ModelProxyHeader::onSourceChanged(const ModelSelection&, const Model*) {
    notifyChanged();
}

} // namespace quor
