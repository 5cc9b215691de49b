#pragma once

#include "docking/dock_component.h"
#include "docking/dock_sash.h"

/// Divides its area between two children, with a sash between them. When the area changes, the child with the
/// higher priority grows or shrinks. Children with the same priority both do.
class DockSplitter final : public DockComponent, private IDockSashHandler {
  public:
    ~DockSplitter() override;

    /// Replaces both children. Either may be null.
    void setChildren(DockComponentPtr first, DockComponentPtr second, DockSplit split);
    /// Adds a component beside the only child. Returns false if nothing was added.
    bool insertAt(const DockComponentPtr& component, DockPosition position);
    /// Divides the area in this proportion.
    void setSizes(int first, int second, DockLayoutMode mode = DockLayoutMode::Ordinary);
    int firstSize() const { return placed.first; }
    int secondSize() const { return placed.second; }

    std::vector<DockComponent*> children() const override;
    void setChild(const DockComponentPtr& child) override;
    void replaceChild(const DockComponent* old, const DockComponentPtr& replacement) override;
    DockSplit orientation() const override { return split; }
    void setRect(const wxRect& rect, DockLayoutMode mode = DockLayoutMode::Ordinary) override;
    void measure() override;
    void applyLayout() override;
    void show(bool visible) override;
    bool dock(IDragDockSource& source, DockPosition position) override;
    void collapse() override;
    /// Never returns the splitter itself.
    DockComponent* hitTest(const wxPoint& point, const DockComponent* skipped) override;
    void updateFlags() override;
    void serialize(quor::Archive& archive) override;

  protected:
    void onPanelChanged(DockPanel* old, DockPanel* panel) override;
    void onStateChanged(DockState state, DockState old) override;

  private:
    /// The lengths of the children, along the axis that is split.
    struct Sizes {
        int first = 1;
        int second = 1;
    };

    void sashMoved(const wxPoint& position) override;
    wxPoint constrainSashPosition(const wxPoint& position) const override;
    int sashOffset(const wxPoint& screenPosition) const;

    std::vector<DockComponent*> dockedChildren() const;
    bool hasBoth() const { return first && second; }
    void updateSash();
    void followChildren();

    /// The length for both children together.
    int available() const { return layout.along(split).size - (sash ? DockSash::thickness : 0); }
    wxRect part(int offset, int size) const;
    Sizes wantedSizes(bool hadBoth) const;
    Sizes sharedSizes() const;
    Sizes withMinimums(const Sizes& wanted) const;
    void setShare(const Sizes& given);
    void takeChange(DockLayoutMode mode, bool nearEdgeMoved);
    void arrange(DockLayoutMode mode);

    DockComponentPtr first; ///< the left or upper child, or the only one
    DockComponentPtr second;
    DockSplit split = DockSplit::SideBySide;
    double share = 0.5; ///< the first child's fraction of the length
    Sizes sizes;        ///< the wanted lengths
    Sizes placed;       ///< the real lengths, which respect the minimum sizes
    wxWeakRef<DockSash> sash;
};
