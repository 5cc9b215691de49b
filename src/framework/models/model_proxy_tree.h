#pragma once

#include <memory>

#include "framework/models/model_proxy.h"

namespace quor {

/// Shows a tree as a list: each row is followed by those below it while it is expanded.
///
/// A collapsed row remembers what is expanded below it. The source is told of every change, so that one that
/// remembers gets its rows expanded again after a reset and after they were dropped elsewhere.
class ModelProxyTree : public ModelProxy {
  public:
    ModelProxyTree();
    ~ModelProxyTree() override;

    /// Expands or collapses a row of this proxy. False when it already is, or has nothing below it.
    bool setRowExpanded(const ModelIndex& index, bool expanded);
    void toggleExpanded(const ModelIndex& index);
    void expandAll(bool expanded);
    /// Expands all above a row of the root model.
    void ensureVisible(const ModelIndex& rootIndex);
    /// How many steps a row is indented. What stands below a category isn't indented for it.
    int depth(const ModelIndex& index) const;

    int rowCount(const ModelIndex& parent = {}) const override;
    ModelIndex parent(const ModelIndex&) const override { return {}; }
    bool testIndex(const ModelIndex& index) const override;
    ModelIndex mapToDelegate(const ModelIndex& index) const override;
    ModelIndex mapFromDelegate(const ModelIndex& index) const override;
    void notifySourceChanged(Model* source) override;

  protected:
    void onSourceRowsInserted(const ModelIndex& parent, int first, int last) override;
    void onSourceRowsRemoved(const ModelIndex& parent, int first, int last) override;
    void onSourceColumnsInserted(const ModelIndex& parent, int first, int last) override;
    void onSourceColumnsRemoved(const ModelIndex& parent, int first, int last) override;
    void onSourceLayoutChanged() override;
    void onSourceChanged(const ModelSelection& selection, const Model* model) override;

  private:
    struct Node;
    struct Place;
    class Update;

    Place placeOf(int row) const;
    ModelIndex sourceIndexOf(const Node& node) const;
    /// Null when the row of the source was never expanded.
    Node* findNode(const ModelIndex& sourceIndex) const;

    bool markExpanded(Node& node, bool expanded);
    bool expandAbove(const ModelIndex& sourceIndex);
    void expandBelow(Node& node, const ModelIndex& sourceIndex);
    void collapseBelow(Node& node);
    void restoreRow(Node& parent, const ModelIndex& sourceIndex);
    void restoreBelow(Node& node, const ModelIndex& sourceIndex);
    void reset();
    void recount();
    void recount(Node& node, const ModelIndex& sourceIndex);

    const std::unique_ptr<Node> root;
    bool isUpdating = false;
};

} // namespace quor
