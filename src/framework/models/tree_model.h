#pragma once

#include <utility>
#include <vector>

#include "framework/models/random_access_model.h"

namespace quor {

/// A node of a tree. It owns its children.
class TreeModelNode : public ModelPrivate {
  public:
    ~TreeModelNode() override;

    /// Null for the root, and for a node in no tree.
    TreeModelNode* parent() const { return parentNode; }
    int childCount() const { return int(children.size()); }
    /// Returns the child in this row, which must exist.
    TreeModelNode* child(int row) const { return children[row].get(); }
    /// Returns the position among the parent's children, or -1 without a parent.
    int row() const;
    /// Returns the node that is shown below this one if all are expanded, or null.
    TreeModelNode* next() const;
    bool isInside(const TreeModelNode* ancestor) const;

    /// Inserts a child without announcing it. A position that doesn't exist means the end. Returns the
    /// child's position.
    int insertChild(int position, RCPtr<TreeModelNode> child);
    void removeChild(int row);

  private:
    TreeModelNode* parentNode = nullptr;
    std::vector<RCPtr<TreeModelNode>> children;
    mutable int lastKnownRow = 0;
};

/// A tree node with the value that it shows.
template <class Value>
class TTreeModelValueNode : public TreeModelNode {
  public:
    explicit TTreeModelValueNode(Value value = {}) : value(std::move(value)) {}

    TTreeModelValueNode* parent() const { return cast(TreeModelNode::parent()); }
    TTreeModelValueNode* child(int row) const { return cast(TreeModelNode::child(row)); }
    TTreeModelValueNode* next() const { return cast(TreeModelNode::next()); }
    /// Appends a child without announcing it.
    TTreeModelValueNode* appendChild(Value childValue) {
        auto* child = new TTreeModelValueNode(std::move(childValue));
        insertChild(-1, child);
        return child;
    }

    Value value;

  private:
    static TTreeModelValueNode* cast(TreeModelNode* node) { return static_cast<TTreeModelValueNode*>(node); }
};

/// The base of trees with nodes of any type, below a root that isn't shown.
class AbstractTreeModel : public Model {
  public:
    int rowCount(const ModelIndex& parent = {}) const override;
    bool hasChildren(const ModelIndex& index) const override { return rowCount(index) > 0; }
    ModelIndex index(int row, int column, const ModelIndex& parent = {}) const override;
    ModelIndex parent(const ModelIndex& index) const override;
    bool isValid(const ModelIndex& index) const override { return nodeOf(index) != nullptr; }

    /// Removes the selected nodes with all below them.
    bool eraseSelection(const ModelSelection& selection) override;
    /// Moves the selected nodes with all below them. Refuses a target within the moved nodes.
    std::optional<ModelSelection> dropSelection(ModelDrop where, const ModelIndex& target,
                                                const ModelSelection& selection) override;

    /// Returns the node's index in column 0, or the invalid index for the root.
    ModelIndex indexOfNode(const TreeModelNode* node) const;
    /// Returns null for an index that doesn't exist, and for the root's index.
    TreeModelNode* nodeOf(const ModelIndex& index) const;
    TreeModelNode* root() const { return rootNode.get(); }

    /// Inserts a node with all below it. A position that doesn't exist means the end. This function and
    /// `removeNode` don't emit `changed`: the caller has to.
    void insertNode(TreeModelNode* parent, int position, RCPtr<TreeModelNode> node);
    /// Takes a node out of the tree.
    void removeNode(TreeModelNode* node);
    /// Removes all nodes.
    void clear();

  protected:
    explicit AbstractTreeModel(RCPtr<TreeModelNode> root) : rootNode(std::move(root)) {}

  private:
    TreeModelNode* containerOf(const ModelIndex& index) const;
    void notifySubtreeInserted(const TreeModelNode* node);
    /// Returns the selected nodes in the order in which they are shown, without those below another selected
    /// node.
    std::vector<RCPtr<TreeModelNode>> topmostNodes(const ModelSelection& selection) const;

    RCPtr<TreeModelNode> rootNode;
};

/// A tree whose nodes hold values of one type.
template <class Value>
class TreeModelBase : public AbstractTreeModel {
  public:
    using Row = Value;
    using Node = TTreeModelValueNode<Value>;

    TreeModelBase() : AbstractTreeModel(new Node) {}

    Node* root() const { return static_cast<Node*>(AbstractTreeModel::root()); }
    Node* nodeOf(const ModelIndex& index) const {
        return static_cast<Node*>(AbstractTreeModel::nodeOf(index));
    }
    Value& rowAt(const ModelIndex& index) const { return nodeOf(index)->value; }

    /// Appends a node under a parent of this tree, or at the top level.
    Node* appendNode(Value value, Node* parent = nullptr) {
        const RCPtr<Node> node(new Node(std::move(value)));
        this->insertNode(parent ? parent : root(), -1, node);
        this->notifyChanged();
        return node.get();
    }
};

/// A tree of values whose columns are described by traits.
template <class Value, class Traits>
class TTreeModel : public ModelAddTraits<TreeModelBase<Value>, Traits> {
  public:
    using ModelAddTraits<TreeModelBase<Value>, Traits>::ModelAddTraits;
};

} // namespace quor
