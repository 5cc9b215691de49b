#include "framework/models/model_proxy.h"

namespace quor {

void ModelProxy::setSourceModel(Model* newSource) {
    if (source) {
        source->changed.disconnect(this);
        source->rowsInserted.disconnect(this);
        source->rowsRemoved.disconnect(this);
        source->columnsInserted.disconnect(this);
        source->columnsRemoved.disconnect(this);
        source->layoutAboutToChange.disconnect(this);
        source->layoutChanged.disconnect(this);
    }
    source = newSource;
    if (newSource) {
        newSource->changed.connect(this, &ModelProxy::onSourceChanged);
        newSource->rowsInserted.connect(this, &ModelProxy::onSourceRowsInserted);
        newSource->rowsRemoved.connect(this, &ModelProxy::onSourceRowsRemoved);
        newSource->columnsInserted.connect(this, &ModelProxy::onSourceColumnsInserted);
        newSource->columnsRemoved.connect(this, &ModelProxy::onSourceColumnsRemoved);
        newSource->layoutAboutToChange.connect(this, &ModelProxy::onSourceLayoutAboutToChange);
        newSource->layoutChanged.connect(this, &ModelProxy::onSourceLayoutChanged);
    }
    const Guard self(this);
    notifySourceChanged(newSource);
    if (self.isAlive()) notifyChanged();
}

void ModelProxy::onSourceRowsInserted(const ModelIndex& parent, int first, int last) {
    if (!source || first != last) return;
    const ModelIndex inserted = mapFromDelegate(source->index(first, -1, parent));
    if (inserted.isValid()) rowsInserted.emit(mapFromDelegate(parent), inserted.row(), inserted.row());
}

void ModelProxy::onSourceRowsRemoved(const ModelIndex&, int, int) {}
void ModelProxy::onSourceColumnsInserted(const ModelIndex&, int, int) {}
void ModelProxy::onSourceColumnsRemoved(const ModelIndex&, int, int) {}

void ModelProxy::onSourceLayoutAboutToChange() {
    beginRebuild();
}

void ModelProxy::onSourceLayoutChanged() {
    endRebuild();
}

void ModelProxy::onSourceChanged(const ModelSelection& selection, const Model*) {
    if (selection.isEmpty()) {
        notifyChanged();
        return;
    }
    const ModelSelection mapped = mapSelectionFromDelegate(selection);
    if (!mapped.isEmpty()) notifyChangedSelection(mapped);
}

} // namespace quor
