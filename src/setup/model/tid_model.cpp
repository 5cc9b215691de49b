#include "setup/model/tid_model.h"

#include <utility>

#include "framework/base/exception.h"
#include "setup/model/setup_item.h"
#include "setup/store/ids.h"

using quor::RCPtr;

TidModel::TidModel(RCPtr<SetupGroup> group) {
    setGroup(std::move(group));
}

TidModel::~TidModel() {
    setGroup({});
}

void TidModel::setGroup(RCPtr<SetupGroup> newGroup) {
    if (group) group->removeListener(this);
    group = std::move(newGroup);
    if (group) group->addListener(this);
}

bool TidModel::isValidRow(int row) const {
    return group && row >= 0 && static_cast<uint32_t>(row) < group->count();
}

RCPtr<SetupItem> TidModel::itemAt(int row) const {
    return isValidRow(row) ? group->itemAt(static_cast<uint32_t>(row)) : nullptr;
}

int TidModel::rowOf(const RCPtr<SetupItem>& item) const {
    return item && group && item->getGroup() == group ? item->indexInGroup() : -1;
}

RCPtr<SetupItem> TidModel::appendItem() {
    if (!group) throw quor::InternalException("TidModel::appendItem group not set");
    return group->append();
}

bool TidModel::eraseRow(int row) {
    if (!group) throw quor::InternalException("TidModel::eraseRow group not set");
    if (!isValidRow(row)) return false;
    group->remove(static_cast<uint32_t>(row));
    return true;
}

quor::String TidModel::getText(const quor::ModelIndex& index, quor::ValueRole role) const {
    if (role != quor::ValueRole::Text) return {};
    const RCPtr<SetupItem> item = itemAt(index.row());
    return item ? item->getString(VID_NAME) : quor::String();
}

int TidModel::rowCount(const quor::ModelIndex& parent) const {
    return parent.isNull() && group ? static_cast<int>(group->count()) : 0;
}

int TidModel::columnCount(const quor::ModelIndex&) const {
    return 1;
}

void TidModel::onNodeEvent(const SetupNodeEvent&) {
    notifyChanged();
}
