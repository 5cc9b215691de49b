#pragma once

#include "framework/models/model_proxy_tree.h"
#include "widgets/grid/model_grid.h"

namespace qwx {

/// Shows a tree: the first column is indented and has buttons that expand and collapse the rows.
///
/// The tree is shown as a list by a proxy of the grid. Another proxy, which sorts or filters the rows, may
/// stand on top of it: that one is the grid's model then.
class AbstractTreeGrid : public AbstractModelGrid {
  public:
    /// Tells the row in the grid's model, and whether it is expanded now.
    const quor::Signal<const quor::ModelIndex&, bool> expandedChanged;

    bool doubleClickExpands = true;

    /// The tree.
    void setModel(quor::Model* tree) override;
    /// Null takes it away. It belongs to the caller.
    void setTopModel(quor::ModelProxy* proxy);

    void setExpanded(const quor::ModelIndex& index, bool expanded) override;
    void setAllExpanded(bool expanded) override { rows.expandAll(expanded); }
    bool isExpanded(const quor::ModelIndex& index) const;
    /// The same for a row of the tree; all above it are expanded, too.
    void setSourceExpanded(const quor::ModelIndex& rootIndex, bool expanded);
    bool isSourceExpanded(const quor::ModelIndex& rootIndex) const;
    void ensureSourceIndexVisible(const quor::ModelIndex& rootIndex) override;
    /// Expands what is above any of the rows.
    void ensureSourceSelectionVisible(const quor::ModelSelection& selection) override;

    CellStates cellState(int row, int column) const override;
    /// Leaves out the indentation and the button.
    wxRect cellRect(int row, int column) const override;

  protected:
    AbstractTreeGrid(wxWindow* parent, long style, std::unique_ptr<GridAxis> columnAxis = {});

    virtual void drawExpanderBackground(GridCellRenderInfo& info, const wxRect& area);
    virtual void drawExpander(GridCellRenderInfo& info, const wxRect& area, bool isExpanded);

    wxRect markerRect(const wxRect& cell, const quor::ModelIndex& index) const override;
    void drawCell(GridCellRenderInfo& info) override;
    void onCellMouseDown(const GridCellHit& hit) override;
    void onCellDoubleClick(const GridCellHit& hit) override;

  private:
    quor::ModelIndex rowOf(const quor::ModelIndex& index) const;
    void setRowExpanded(const quor::ModelIndex& row, bool expanded);
    void toggleRow(const quor::ModelIndex& row) { setRowExpanded(row, !rows.testIndex(row)); }
    void revealChildren(const quor::ModelIndex& row);
    void revealRow(const quor::ModelIndex& row);
    wxRect expanderRect(const wxRect& cell, const quor::ModelIndex& index) const;
    int textIndent() const;

    quor::ModelProxyTree rows; // of the tree that are seen
    quor::GuardedPtr<quor::ModelProxy> topModel;
    const wxSize expanderSize;
};

/// Its columns have widths of their own.
class TreeGrid : public AbstractTreeGrid {
  public:
    explicit TreeGrid(wxWindow* parent, long style = 0) : AbstractTreeGrid(parent, style) {}
};

/// Its columns share the width of the grid.
class TreeGridAuto : public AbstractTreeGrid {
  public:
    explicit TreeGridAuto(wxWindow* parent, long style = 0)
        : AbstractTreeGrid(parent, style, std::make_unique<GridAxisAutoVariable>()) {}
};

} // namespace qwx
