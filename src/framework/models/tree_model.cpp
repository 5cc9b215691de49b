/*
 * Keeps a tree of reference-counted nodes and presents it as a model. An index holds a row and the
 * node that contains this row, with null in place of the root; nodeOf and indexOfNode translate
 * between indexes and nodes. Edits change the nodes first and announce the rows afterwards.
 * Erasing and dropping first reduce the selection to its topmost nodes, then pass them to
 * removeNode and insertNode, and emit one change at the end.
 */
#include "framework/models/tree_model.h"

#include <algorithm>

namespace quor {

TreeModelNode::~TreeModelNode() {
    // A child can outlive its parent if something else still holds a reference to it, so its back
    // pointer must not dangle.
    for (const auto& child : children) child->parentNode = nullptr;
}

int TreeModelNode::row() const {
    if (!parentNode) return -1;
    const auto& siblings = parentNode->children;
    // The stored row is only a hint, since edits among the siblings don't update it. If a node at
    // row 2 gets a new sibling in front, siblings[2] is another node, and the search finds 3.
    if (lastKnownRow >= int(siblings.size()) || siblings[lastKnownRow] != this) {
        lastKnownRow = int(std::ranges::find(siblings, this, &RCPtr<TreeModelNode>::get) - siblings.begin());
    }
    return lastKnownRow;
}

TreeModelNode* TreeModelNode::next() const {
    if (!children.empty()) return children.front().get();
    // Climbs until the node or one of its ancestors has a following sibling. The root has no
    // parent, so the climb ends there.
    for (const TreeModelNode* node = this; node->parentNode; node = node->parentNode) {
        const int nextRow = node->row() + 1;
        if (nextRow < node->parentNode->childCount()) return node->parentNode->child(nextRow);
    }
    return nullptr;
}

bool TreeModelNode::isInside(const TreeModelNode* ancestor) const {
    // A node counts as inside itself. topmostNodes uses this to drop duplicates, and dropSelection
    // to refuse a drop onto a moved node.
    const TreeModelNode* node = this;
    while (node && node != ancestor) node = node->parentNode;
    return node != nullptr;
}

int TreeModelNode::insertChild(int position, RCPtr<TreeModelNode> child) {
    if (position < 0 || position > childCount()) position = childCount();
    child->parentNode = this;
    child->lastKnownRow = position;
    children.insert(children.begin() + position, std::move(child));
    return position;
}

void TreeModelNode::removeChild(int row) {
    const RCPtr<TreeModelNode> removed = children[row];
    removed->parentNode = nullptr;
    children.erase(children.begin() + row);
}

TreeModelNode* AbstractTreeModel::containerOf(const ModelIndex& index) const {
    return index.node() ? static_cast<TreeModelNode*>(index.node()) : root();
}

TreeModelNode* AbstractTreeModel::nodeOf(const ModelIndex& index) const {
    const TreeModelNode* container = containerOf(index);
    return index.row() >= 0 && index.row() < container->childCount() ? container->child(index.row())
                                                                     : nullptr;
}

ModelIndex AbstractTreeModel::indexOfNode(const TreeModelNode* node) const {
    if (!node || !node->parent()) return {};
    TreeModelNode* parentNode = node->parent();
    return ModelIndex(node->row(), 0, parentNode == root() ? nullptr : parentNode);
}

int AbstractTreeModel::rowCount(const ModelIndex& parent) const {
    const TreeModelNode* node = parent.isNull() ? root() : nodeOf(parent);
    return node ? node->childCount() : 0;
}

ModelIndex AbstractTreeModel::index(int row, int column, const ModelIndex& parent) const {
    TreeModelNode* container = parent.isNull() ? root() : nodeOf(parent);
    if (!container || row < -1 || row >= container->childCount()) return {};
    return ModelIndex(row, column, container == root() ? nullptr : container);
}

ModelIndex AbstractTreeModel::parent(const ModelIndex& index) const {
    return index.node() ? indexOfNode(containerOf(index)) : ModelIndex();
}

void AbstractTreeModel::insertNode(TreeModelNode* parent, int position, RCPtr<TreeModelNode> node) {
    const int row = parent->insertChild(position, node);
    announceRowsInserted(indexOfNode(parent), row, row);
    notifySubtreeInserted(node.get());
}

void AbstractTreeModel::notifySubtreeInserted(const TreeModelNode* node) {
    if (node->childCount() == 0) return;
    // The announcement covers rows under a single parent, so each level gets its own, parents
    // before children.
    announceRowsInserted(indexOfNode(node), 0, node->childCount() - 1);
    for (int row = 0; row < node->childCount(); ++row) notifySubtreeInserted(node->child(row));
}

void AbstractTreeModel::removeNode(TreeModelNode* node) {
    TreeModelNode* parent = node->parent();
    if (!parent) return;
    // The parent and the row must be read before the removal, which resets the node's parent and
    // may destroy the node.
    const int row = node->row();
    parent->removeChild(row);
    announceRowsRemoved(indexOfNode(parent), row, row);
}

void AbstractTreeModel::clear() {
    const int count = root()->childCount();
    for (int row = count - 1; row >= 0; --row) root()->removeChild(row);
    if (count > 0) announceRowsRemoved(ModelIndex(), 0, count - 1);
    notifyChanged();
}

std::vector<RCPtr<TreeModelNode>> AbstractTreeModel::topmostNodes(const ModelSelection& selection) const {
    std::vector<std::pair<std::vector<int>, TreeModelNode*>> paths;
    for (const ModelIndex& index : selection) {
        TreeModelNode* selected = nodeOf(index);
        if (!selected) continue;
        std::vector<int> path;
        for (const TreeModelNode* node = selected; node->parent(); node = node->parent()) {
            path.push_back(node->row());
        }
        std::ranges::reverse(path);
        paths.emplace_back(std::move(path), selected);
    }
    // Row paths sort in display order, with an ancestor ahead of its descendants. {1}, {0,2}, {0}
    // become {0}, {0,2}, {1}; the second lies inside the first and is skipped. Comparing with the
    // last kept node is therefore enough.
    std::ranges::sort(paths);

    std::vector<RCPtr<TreeModelNode>> nodes;
    for (const auto& [path, node] : paths) {
        if (nodes.empty() || !node->isInside(nodes.back().get())) nodes.emplace_back(node);
    }
    return nodes;
}

bool AbstractTreeModel::eraseSelection(const ModelSelection& selection) {
    const auto nodes = topmostNodes(selection);
    if (nodes.empty()) return false;
    // Going backwards, no removal shifts the row of a node that is still to be removed.
    std::for_each(nodes.rbegin(), nodes.rend(), [this](const auto& node) { removeNode(node.get()); });
    notifyChanged();
    return true;
}

std::optional<ModelSelection> AbstractTreeModel::dropSelection(ModelDrop where, const ModelIndex& target,
                                                               const ModelSelection& selection) {
    // All checks come before the first removal, so a refused drop leaves the tree as it was.
    const auto nodes = topmostNodes(selection);
    TreeModelNode* const targetNode = target.isNull() ? root() : nodeOf(target);
    if (nodes.empty() || !targetNode) return std::nullopt;
    if (where != ModelDrop::Into && targetNode == root()) return std::nullopt;
    const auto holdsTarget = [&](const auto& node) { return targetNode->isInside(node.get()); };
    if (std::ranges::any_of(nodes, holdsTarget)) return std::nullopt;

    std::for_each(nodes.rbegin(), nodes.rend(), [this](const auto& node) { removeNode(node.get()); });
    // The place is computed after the removal, which can shift the target. With rows A, B, C and A
    // dropped after C, C has moved to row 1, so A goes to row 2.
    TreeModelNode* const parent = where == ModelDrop::Into ? targetNode : targetNode->parent();
    int row = where == ModelDrop::Into     ? parent->childCount()
              : where == ModelDrop::Before ? targetNode->row()
                                           : targetNode->row() + 1;
    ModelSelection moved;
    for (const auto& node : nodes) {
        insertNode(parent, row++, node);
        moved.add(indexOfNode(node.get()));
    }
    moved.setRange(moved.first(), moved.indexAt(moved.count() - 1));
    notifyChanged();
    return moved;
}

} // namespace quor
