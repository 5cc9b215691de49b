#include "setup/model/tid_tree_model.h"

#include <utility>

#include "setup/model/setup_item.h"
#include "setup/model/setup_node_event.h"
#include "setup/store/ids.h"

using quor::ModelIndex;
using quor::RCPtr;

/// The group that contains the row of a model index. It is stored in the index.
class TidTreeModel::GroupNode final : public quor::ModelPrivate {
  public:
    explicit GroupNode(RCPtr<SetupGroup> group) : group(std::move(group)) {}

    static const RCPtr<SetupGroup>& groupOf(const ModelIndex& index) {
        return static_cast<const GroupNode*>(index.node())->group;
    }

    bool equals(const ModelPrivate& other) const override {
        const auto* const node = dynamic_cast<const GroupNode*>(&other);
        return node && node->group == group;
    }
    size_t hash() const override { return std::hash<RCPtr<SetupGroup>>()(group); }

  private:
    const RCPtr<SetupGroup> group;
};

TidTreeModel::~TidTreeModel() {
    if (root) root->removeListener(this);
}

void TidTreeModel::setRoot(RCPtr<SetupGroup> group, std::vector<uint16_t> tids) {
    if (root) root->removeListener(this);
    root = std::move(group);
    levels = std::move(tids);
    if (root) root->addListener(this);
}

// ---- Items and indexes

RCPtr<SetupItem> TidTreeModel::itemAt(const ModelIndex& index) const {
    if (!index.node() || index.row() < 0) return nullptr;
    const RCPtr<SetupItem> item = GroupNode::groupOf(index)->itemAt(static_cast<uint32_t>(index.row()));
    return item && item->isValid() ? item : nullptr;
}

ModelIndex TidTreeModel::indexOfItem(const RCPtr<SetupItem>& item, int column) const {
    for (RCPtr<SetupItem> above = item; above; above = above->getParent())
        if (above->getGroup() == root) return indexIn(item->getGroup(), item->indexInGroup(), column);
    return {};
}

ModelIndex TidTreeModel::indexIn(const RCPtr<SetupGroup>& group, int row, int column) const {
    RCPtr<quor::ModelPrivate>& node = nodes[group.get()];
    if (!node) node = new GroupNode(group);
    return ModelIndex(row, column, node);
}

size_t TidTreeModel::depthOf(const SetupGroup& group) const {
    size_t depth = 0;
    for (const SetupGroup* each = &group; each && each != root.get(); ++depth) {
        const RCPtr<SetupItem> owner = each->getParent();
        each = owner ? owner->getGroup().get() : nullptr;
    }
    return depth;
}

RCPtr<SetupGroup> TidTreeModel::groupBelow(const ModelIndex& parent) const {
    if (parent.isNull()) return root;
    const RCPtr<SetupItem> item = itemAt(parent);
    if (!item) return nullptr;
    const size_t depth = depthOf(*item->getGroup());
    return depth < levels.size() ? item->getGroup(levels[depth]) : nullptr;
}

// ---- The tree

quor::String TidTreeModel::getText(const ModelIndex& index, quor::ValueRole role) const {
    const RCPtr<SetupItem> item = role == quor::ValueRole::Text ? itemAt(index) : nullptr;
    return item ? item->getString(VID_NAME) : quor::String();
}

int TidTreeModel::rowCount(const ModelIndex& parent) const {
    const RCPtr<SetupGroup> group = groupBelow(parent);
    return group ? static_cast<int>(group->count()) : 0;
}

int TidTreeModel::columnCount(const ModelIndex&) const {
    return 1;
}

bool TidTreeModel::hasChildren(const ModelIndex& index) const {
    return rowCount(index) != 0;
}

bool TidTreeModel::mayHaveChildren(const ModelIndex& index) const {
    return index.isNull() || (index.node() && depthOf(*GroupNode::groupOf(index)) < levels.size());
}

ModelIndex TidTreeModel::index(int row, int column, const ModelIndex& parent) const {
    const RCPtr<SetupGroup> group = groupBelow(parent);
    return group ? indexIn(group, row, column) : ModelIndex();
}

ModelIndex TidTreeModel::parent(const ModelIndex& index) const {
    if (!index.node() || GroupNode::groupOf(index) == root) return {};
    return indexOfItem(GroupNode::groupOf(index)->getParent());
}

bool TidTreeModel::isValid(const ModelIndex& index) const {
    return bool(itemAt(index));
}

bool TidTreeModel::isExpanded(const ModelIndex&) const {
    return true;
}

// ---- Changes

void TidTreeModel::onNodeEvent(const SetupNodeEvent& event) {
    using Event = SetupNodeEvent;
    if (event.has(Event::Inserted) || event.has(Event::Removed) || event.has(Event::Moved)) {
        std::erase_if(nodes, [](const auto& each) { return !each.first->isValid(); });
        endRebuild();
    } else if (event.has(Event::ValueChanged)) {
        notifyChangedSelection(quor::ModelSelection(indexOfItem(event.getItem())));
    }
}
