#pragma once

#include <memory>

#include "framework/models/model_proxy.h"

namespace quor {

/// Shows a tree as a list: an expanded row is followed by the rows below it.
///
/// When a row is collapsed, the proxy remembers which rows below it are expanded. The source may also
/// remember the expanded rows, so that they are expanded again after a rebuild.
class ModelProxyTree : public ModelProxy {
  public:
    ModelProxyTree();
    ~ModelProxyTree() override;

    /// Expands or collapses a row. Returns false if nothing changes.
    bool setRowExpanded(const ModelIndex& index, bool expanded);
    void toggleExpanded(const ModelIndex& index);
    void expandAll(bool expanded);
    /// Expands all ancestors of a row of the root model.
    void ensureVisible(const ModelIndex& rootIndex);
    /// Returns by how many steps a row is indented: the number of its ancestors that aren't categories.
    int depth(const ModelIndex& index) const;

    int rowCount(const ModelIndex& parent = {}) const override;
    ModelIndex parent(const ModelIndex&) const override { return {}; }
    bool isShownExpanded(const ModelIndex& index) const override;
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
    /// Returns null if the source's row was never expanded.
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
