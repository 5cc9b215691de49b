/*
 * Keeps a sequence of sources by guarded pointers, without owning them. Rows are appended but not
 * removed: a source that is destroyed elsewhere leaves an empty row, and the later rows keep their
 * numbers.
 */
#include "graphics/bitmaps/graphic_list_model.h"

#include "setup/model/setup_item.h"

using quor::GuardedPtr;

GraphicListModel::GraphicListModel(GraphicSourceModel& base) : base(base) {
    base.changed.connect(this, [this] { notifyChanged(); });
}

void GraphicListModel::append(const GuardedPtr<GraphicSource>& source) {
    // Read before the source is added, and therefore the new row's index: with 3 sources, it is 3.
    const int row = rowCount();
    sources.push_back(source);
    announceRowsInserted({}, row, row);
    notifyChanged();
}

int GraphicListModel::rowCount(const quor::ModelIndex& parent) const {
    return parent.isNull() ? static_cast<int>(sources.size()) : 0;
}

GuardedPtr<GraphicSource> GraphicListModel::sourceAt(int row) const {
    return row >= 0 && row < rowCount() ? sources[row] : nullptr;
}

GuardedPtr<GraphicSource> GraphicListModel::sourceForItem(const quor::RCPtr<SetupItem>& item) const {
    for (const GuardedPtr<GraphicSource>& source : sources)
        if (source && source->item() == item) return source;
    return nullptr;
}
