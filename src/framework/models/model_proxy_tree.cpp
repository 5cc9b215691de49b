/*
 * Flattens a tree into one list in which the rows below an expanded row follow it directly. A
 * sparse tree of nodes holds the expansion state and the counts of shown rows, from which both
 * mapping directions are computed by binary search on each level. Expanding, collapsing and
 * structural changes first edit the nodes, then recount them, and only then notify listeners. The
 * source is told of each expansion and is asked for it again when the nodes are rebuilt, so the
 * state survives a reset. Signals that the source sends during such work are ignored.
 */
#include "framework/models/model_proxy_tree.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace quor {

/// A row of the source that has been expanded at some time, or the root above all rows. Other rows have no
/// node, so that a long list needs no memory.
struct ModelProxyTree::Node {
    Node* parent = nullptr;
    int row = -1; // of the source
    bool isExpanded = false;
    // This is the row's number in the source plus all rows shown below its earlier siblings. If
    // row 1 is expanded and shows 3 rows, a node for row 4 has position 7. Only `recount` updates
    // it.
    int position = 0;     // how many rows are shown between the parent and this row
    int visibleBelow = 0; // how many rows are shown below this one
    // It tells `onSourceRowsInserted` whether new rows have been counted already.
    int sourceRows = 0;   // how many rows the source had directly below this one at the last count
    // Binary searches rely on this order. Nodes are held by pointer, so a reference to one stays
    // valid when its siblings move.
    std::vector<std::unique_ptr<Node>> children; // ascending rows

    auto lowerBound(int childRow) {
        return std::ranges::lower_bound(children, childRow, {}, [](const auto& child) { return child->row; });
    }
    Node* child(int childRow) {
        const auto found = lowerBound(childRow);
        return found != children.end() && (*found)->row == childRow ? found->get() : nullptr;
    }
    Node& childFor(int childRow) {
        if (Node* const known = child(childRow)) return *known;
        // The new node is collapsed and its counts are 0, so a `recount` has to follow before
        // positions are used.
        auto made = std::make_unique<Node>();
        made->parent = this;
        made->row = childRow;
        return **children.insert(lowerBound(childRow), std::move(made));
    }

    /// True if the rows below this one are shown.
    bool isOpen() const { return !parent || (isExpanded && parent->isOpen()); }
    /// Returns the proxy's row for a child, given by its row in the source.
    int shownRow(int childRow) {
        const auto next = lowerBound(childRow);
        int row = childRow;
        if (next != children.begin()) {
            const Node& before = **std::prev(next);
            // Only the nearest node before the child matters, since its position includes the
            // siblings before it. With row 1 at position 1 and 3 rows shown below it, row 4
            // becomes 4 + 1 + 3 - 1 = 7.
            row += before.position + before.visibleBelow - before.row;
        }
        // On each level, the rows in front of the ancestor are added, and one more for the
        // ancestor's own row.
        for (const Node* above = this; above->parent; above = above->parent) row += above->position + 1;
        return row;
    }
    /// Returns the proxy's row for the last row shown below this child, or else for the child itself.
    int lastShownRow(int childRow) {
        const Node* const node = child(childRow);
        return shownRow(childRow) + (node ? node->visibleBelow : 0);
    }

    void insertRows(int first, int count) {
        // Only the numbers in the source are shifted here; the positions stay outdated until the
        // next `recount`.
        for (auto child = lowerBound(first); child != children.end(); ++child) (*child)->row += count;
    }
    void removeRows(int first, int count) {
        // Erasing a node also frees all nodes below it, and with them their expansion state.
        const auto next = children.erase(lowerBound(first), lowerBound(first + count));
        for (auto child = next; child != children.end(); ++child) (*child)->row -= count;
    }
};

/// A row of the source, given by its parent's node and its number there.
struct ModelProxyTree::Place {
    Node* parent;
    // This row needn't have a node of its own.
    int row;
};

/// While this object exists, the proxy ignores the source's signals: a file tree, for example, reads and
/// announces rows only when they are needed.
class ModelProxyTree::Update {
  public:
    // The former value is restored at the end, so updates may be nested: `reset` holds one while
    // `recount` creates another, and the inner one doesn't let signals through too early.
    explicit Update(ModelProxyTree& proxy) : proxy(proxy), wasUpdating(proxy.isUpdating) {
        proxy.isUpdating = true;
    }
    ~Update() { proxy.isUpdating = wasUpdating; }

  private:
    ModelProxyTree& proxy;
    const bool wasUpdating;
};

ModelProxyTree::ModelProxyTree() : root(std::make_unique<Node>()) {}
ModelProxyTree::~ModelProxyTree() = default;

void ModelProxyTree::recount(Node& node, const ModelIndex& sourceIndex) {
    const Model* const source = delegateFor();
    node.sourceRows = source ? source->rowCount(sourceIndex) : 0;
    // Nodes for rows that the source no longer has are dropped, so that it isn't asked for their
    // indexes.
    node.children.erase(node.lowerBound(node.sourceRows), node.children.end());
    node.visibleBelow = node.sourceRows;
    for (const auto& child : node.children) {
        // At this point `visibleBelow` exceeds `sourceRows` by exactly the rows shown below the
        // earlier siblings, so the children must be visited in ascending order.
        child->position = child->row + node.visibleBelow - node.sourceRows;
        if (child->isExpanded) {
            recount(*child, source->index(child->row, 0, sourceIndex));
            node.visibleBelow += child->visibleBelow;
        } else {
            // The nodes further down are kept, so that expanding this row again brings back what
            // was expanded below it. Their counts are outdated until then.
            child->visibleBelow = 0;
        }
    }
}

void ModelProxyTree::recount() {
    // Asking the source for its row counts may make it read and announce rows.
    const Update update(*this);
    recount(*root, {});
}

ModelProxyTree::Place ModelProxyTree::placeOf(int row) const {
    Node* node = root.get();
    for (;;) {
        // This finds the last node that is shown at or before the row. Rows before the first node
        // aren't shifted, so their number is the same in the source.
        const auto next = std::ranges::upper_bound(node->children, row, {},
                                                   [](const auto& child) { return child->position; });
        if (next == node->children.begin()) return {node, row};
        Node& before = **std::prev(next);
        // This counts from the first row below the node, so -1 is the node's own row.
        const int behind = row - before.position - 1;
        if (behind < 0) return {node, before.row};
        // The row lies behind everything shown below the node, so it is a later sibling. With row
        // 1 at position 1 and 3 rows below it, row 7 gives 5 here and thus source row 1 + 1 + 5 -
        // 3 = 4.
        if (behind >= before.visibleBelow) return {node, before.row + 1 + behind - before.visibleBelow};
        node = &before;
        // The row lies inside the expanded part, so the search goes on one level down with a
        // number relative to it. In the same example, row 3 becomes row 1 below the node.
        row = behind;
    }
}

ModelIndex ModelProxyTree::sourceIndexOf(const Node& node) const {
    return node.parent ? delegateFor()->index(node.row, 0, sourceIndexOf(*node.parent)) : ModelIndex();
}

ModelProxyTree::Node* ModelProxyTree::findNode(const ModelIndex& sourceIndex) const {
    if (sourceIndex.isNull()) return root.get();
    // The path is followed from the root downwards. The result is null if the row or one of its
    // ancestors has no node; a collapsed row may well have one.
    Node* const parent = findNode(delegateFor()->parent(sourceIndex));
    return parent ? parent->child(sourceIndex.row()) : nullptr;
}

int ModelProxyTree::rowCount(const ModelIndex&) const {
    return delegateFor() ? root->visibleBelow : 0;
}

ModelIndex ModelProxyTree::mapToDelegate(const ModelIndex& index) const {
    const Model* const source = delegateFor();
    if (!source || index.row() >= rowCount()) return {};
    if (index.row() < 0) return index;
    const Place place = placeOf(index.row());
    return source->index(place.row, index.column(), sourceIndexOf(*place.parent));
}

ModelIndex ModelProxyTree::mapFromDelegate(const ModelIndex& index) const {
    const Model* const source = delegateFor();
    if (!source) return {};
    if (index.row() < 0) return index.node() ? ModelIndex() : index;
    Node* const parent = findNode(source->parent(index));
    // Below a collapsed row, or one that has no node, nothing is shown, so there is no row to
    // return.
    return parent && parent->isOpen() ? ModelIndex(parent->shownRow(index.row()), index.column())
                                      : ModelIndex();
}

bool ModelProxyTree::isShownExpanded(const ModelIndex& index) const {
    if (index.row() < 0 || index.row() >= rowCount()) return false;
    const Place place = placeOf(index.row());
    const Node* const node = place.parent->child(place.row);
    return node && node->isExpanded;
}

int ModelProxyTree::depth(const ModelIndex& index) const {
    const Model* const source = delegateFor();
    if (!source) return 0;
    int depth = 0;
    for (ModelIndex above = source->parent(mapToDelegate(index)); above.isValid();
         above = source->parent(above)) {
        // Category rows add no level, so the rows below them aren't indented any further.
        if (!(source->getFlags(above) & ModelFlag::Category)) ++depth;
    }
    return depth;
}

bool ModelProxyTree::markExpanded(Node& node, bool expanded) {
    if (node.isExpanded == expanded) return false;
    node.isExpanded = expanded;
    // The source keeps the state for `restoreRow`. It may send signals in return, so callers hold
    // an `Update` around this.
    delegateFor()->setExpanded(sourceIndexOf(node), expanded);
    return true;
}

bool ModelProxyTree::setRowExpanded(const ModelIndex& index, bool expanded) {
    if (index.row() < 0 || index.row() >= rowCount() || !mayHaveChildren(index)) return false;
    if (isShownExpanded(index) == expanded) return false;
    {
        // The block ends the update before listeners are notified, so that signals they cause in
        // the source are handled again.
        const Update update(*this);
        const Place place = placeOf(index.row());
        markExpanded(place.parent->childFor(place.row), expanded);
        recount();
    }
    notifyChanged();
    return true;
}

void ModelProxyTree::toggleExpanded(const ModelIndex& index) {
    if (hasChildren(index)) setRowExpanded(index, !isShownExpanded(index));
}

void ModelProxyTree::expandBelow(Node& node, const ModelIndex& sourceIndex) {
    const Model* const source = delegateFor();
    // The count is asked for anew in each pass, so rows that the source appends during the walk
    // are visited, too.
    for (int row = 0; row < source->rowCount(sourceIndex); ++row) {
        const ModelIndex index = source->index(row, 0, sourceIndex);
        if (!source->mayHaveChildren(index)) continue;
        Node& child = node.childFor(row);
        markExpanded(child, true);
        expandBelow(child, index);
    }
}

void ModelProxyTree::collapseBelow(Node& node) {
    // Rows without a node have never been expanded, so visiting the nodes is enough. The nodes
    // themselves remain.
    for (const auto& child : node.children) {
        collapseBelow(*child);
        markExpanded(*child, false);
    }
}

void ModelProxyTree::expandAll(bool expanded) {
    if (!delegateFor()) return;
    {
        const Update update(*this);
        if (expanded) {
            expandBelow(*root, {});
        } else {
            collapseBelow(*root);
        }
        recount();
    }
    notifyChanged();
}

bool ModelProxyTree::expandAbove(const ModelIndex& sourceIndex) {
    const ModelIndex parent = delegateFor()->parent(sourceIndex);
    if (parent.isNull()) return false;
    // The outer ancestors go first, because this call creates the node that `findNode` looks up in
    // the next statement.
    const bool isChangedAbove = expandAbove(parent);
    // `markExpanded` has to be the left operand: behind a true `isChangedAbove` it would be
    // skipped and the parent would stay collapsed.
    return markExpanded(findNode(delegateFor()->parent(parent))->childFor(parent.row()), true) ||
           isChangedAbove;
}

void ModelProxyTree::ensureVisible(const ModelIndex& rootIndex) {
    const Model* const source = delegateFor();
    if (!source) return;
    {
        const Update update(*this);
        if (!expandAbove(source->mapFromRoot(rootIndex))) return;
        recount();
    }
    notifyChanged();
}

/// Expands the row, and the rows below it, if the source remembers them as expanded.
void ModelProxyTree::restoreRow(Node& parent, const ModelIndex& sourceIndex) {
    const Model* const source = delegateFor();
    if (!source->mayHaveChildren(sourceIndex) || !source->isExpanded(sourceIndex)) return;
    Node& node = parent.childFor(sourceIndex.row());
    // The flag is set directly, without `markExpanded`, because the source already has this state.
    node.isExpanded = true;
    restoreBelow(node, sourceIndex);
}

void ModelProxyTree::restoreBelow(Node& node, const ModelIndex& sourceIndex) {
    const Model* const source = delegateFor();
    const int count = source->rowCount(sourceIndex);
    for (int row = 0; row < count; ++row) restoreRow(node, source->index(row, 0, sourceIndex));
}

void ModelProxyTree::reset() {
    const Update update(*this);
    // The root node itself is kept; the expanded rows are then read back from the source.
    root->children.clear();
    if (delegateFor()) restoreBelow(*root, {});
    recount();
}

void ModelProxyTree::notifySourceChanged(Model* source) {
    // The nodes belong to the former source or its former content, so they are rebuilt before the
    // base class passes the news on.
    reset();
    ModelProxy::notifySourceChanged(source);
}

void ModelProxyTree::onSourceLayoutChanged() {
    if (isUpdating) return;
    reset();
    endRebuild();
}

void ModelProxyTree::onSourceChanged(const ModelSelection& selection, const Model* model) {
    if (isUpdating) return;
    recount();
    ModelProxy::onSourceChanged(selection, model);
}

void ModelProxyTree::onSourceRowsInserted(const ModelIndex& parent, int first, int last) {
    // A parent without a node has never been expanded, so its new rows change nothing that is
    // shown.
    Node* const node = isUpdating ? nullptr : findNode(parent);
    if (!node) return;
    const Model* const source = delegateFor();
    // Rows that were inserted together with their parent have already been counted.
    const int count = source->rowCount(parent);
    if (std::exchange(node->sourceRows, count) == count) return;
    {
        const Update update(*this);
        // Existing nodes have to move first. Otherwise `restoreRow` would find the node of an old
        // row under the number of a new one.
        node->insertRows(first, last - first + 1);
        for (int row = first; row <= last; ++row) restoreRow(*node, source->index(row, 0, parent));
        recount();
    }
    if (node->isOpen()) {
        // The range is computed after the recount and includes rows restored as expanded. If
        // top-level rows 2 and 3 are inserted with nothing expanded before them, and row 3 shows 4
        // rows below it, rows 2 to 7 are announced.
        rowsInserted.emit(ModelIndex(), node->shownRow(first), node->lastShownRow(last));
    } else {
        notifyChanged();
    }
}

void ModelProxyTree::onSourceRowsRemoved(const ModelIndex& parent, int first, int last) {
    Node* const node = isUpdating ? nullptr : findNode(parent);
    if (!node) return;
    // The shown range has to be computed while the nodes and counts still describe the state
    // before the removal.
    const int firstShown = node->shownRow(first);
    const int lastShown = node->lastShownRow(last);
    node->removeRows(first, last - first + 1);
    // `recount` doesn't visit rows below a collapsed one, so the count is stored here. With an old
    // count, the next insertion could be mistaken for one already counted.
    node->sourceRows = delegateFor()->rowCount(parent);
    recount();
    if (node->isOpen()) {
        rowsRemoved.emit(ModelIndex(), firstShown, lastShown);
    } else {
        notifyChanged();
    }
}

void ModelProxyTree::onSourceColumnsInserted(const ModelIndex&, int first, int last) {
    // All rows of this proxy are on the top level, so the source's parent is replaced by a null
    // index.
    columnsInserted.emit(ModelIndex(), first, last);
}

void ModelProxyTree::onSourceColumnsRemoved(const ModelIndex&, int first, int last) {
    columnsRemoved.emit(ModelIndex(), first, last);
}

} // namespace quor
