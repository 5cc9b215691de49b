#pragma once

#include "framework/models/model_proxy_tree.h"
#include "widgets/grid/model_grid.h"

namespace qwx {

/// Shows a tree. The first column is indented, and has buttons that expand and collapse the rows.
///
/// The grid has a proxy that turns the tree into a list. Another proxy may be added on top to sort or filter
/// the rows. The grid's model is then the upper proxy.
class AbstractTreeGrid : public AbstractModelGrid {
  public:
    /// Emitted with a row of the grid's model, and true if it is expanded now.
    const quor::Signal<const quor::ModelIndex&, bool> expandedChanged;

    bool doubleClickExpands = true;

    void setModel(quor::Model* tree) override;
    /// Sets the proxy on top, which the caller owns. Null removes it.
    void setTopModel(quor::ModelProxy* proxy);

    void setExpanded(const quor::ModelIndex& index, bool expanded) override;
    void setAllExpanded(bool expanded) override { rows.expandAll(expanded); }
    bool isExpanded(const quor::ModelIndex& index) const;
    /// Expands or collapses a row by its index in the tree. The rows that contain it are expanded, too.
    void setSourceExpanded(const quor::ModelIndex& rootIndex, bool expanded);
    bool isSourceExpanded(const quor::ModelIndex& rootIndex) const;
    void ensureSourceIndexVisible(const quor::ModelIndex& rootIndex) override;
    /// Also expands the rows that contain the selected ones.
    void ensureSourceSelectionVisible(const quor::ModelSelection& selection) override;

    CellStates cellState(int row, int column) const override;
    /// Returns the cell's area without the indentation and the button.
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
    void toggleRow(const quor::ModelIndex& row) { setRowExpanded(row, !rows.isShownExpanded(row)); }
    void revealChildren(const quor::ModelIndex& row);
    void revealRow(const quor::ModelIndex& row);
    wxRect expanderRect(const wxRect& cell, const quor::ModelIndex& index) const;
    int textIndent() const;

    quor::ModelProxyTree rows; // the visible rows of the tree
    quor::GuardedPtr<quor::ModelProxy> topModel;
    const wxSize expanderSize;
};

/// A tree grid whose columns have their own widths.
class TreeGrid : public AbstractTreeGrid {
  public:
    explicit TreeGrid(wxWindow* parent, long style = 0) : AbstractTreeGrid(parent, style) {}
};

/// A tree grid whose columns share the width of the grid.
class TreeGridAuto : public AbstractTreeGrid {
  public:
    explicit TreeGridAuto(wxWindow* parent, long style = 0)
        : AbstractTreeGrid(parent, style, std::make_unique<GridAxisAutoVariable>()) {}
};

} // namespace qwx
