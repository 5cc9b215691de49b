#pragma once

#include <wx/panel.h>
#include <wx/sizer.h>

#include "docking/dock_component.h"

/// A sizer that lays out a tree of components. It connects the tree with the sizers of its panel.
class DockWxSizerAdapter final : public wxSizer {
  public:
    void setComponent(const DockComponentPtr& top) { component = top; }

    wxSize CalcMin() override;
    void RepositionChildren(const wxSize& minSize) override;
    /// Always true: as this sizer has no items, the sizers around it would otherwise give it no room.
    bool AreAnyItemsShown() const override { return true; }

  private:
    DockComponentPtr component;
};

namespace detail {

/// Keeps a reference to the panel, so that the window isn't deleted when the last other DockComponentPtr is
/// gone. DockPanel must list this base class before DockComponent.
struct DockPanelOwner {
    DockComponentPtr panel;
};

} // namespace detail

/// A window with a layout of its own. Like other windows, it is owned by its parent window.
class DockPanel : public wxPanel, private detail::DockPanelOwner, public DockComponent {
  public:
    explicit DockPanel(wxWindow* parent);
    ~DockPanel() override;

    /// All existing panels, the oldest first.
    static const std::vector<DockPanel*>& all();

    /// The top of the layout; null while it is empty.
    DockComponent* content() const { return top.get(); }
    /// Removes all components. To dock one again afterwards, hold a DockComponentPtr to it.
    virtual void clear();

    /// The main window's panel, which handles drags in this one; null if there is none.
    MainDockPanel* host() const;
    /// These functions return true if both this panel and its host allow the action.
    bool isDragAllowed() const { return isAllowed(&DockPanel::allowDrag); }
    bool isResizeAllowed() const { return isAllowed(&DockPanel::allowResize); }
    bool isCloseAllowed() const { return isAllowed(&DockPanel::allowClose); }
    bool isAutoHideAllowed() const { return isAllowed(&DockPanel::allowAutoHide); }

    /// The parent of docked windows and sashes. The layout's coordinates begin at its top left corner.
    virtual wxWindow* clientWindow() { return this; }
    wxRect layoutToScreen(const wxRect& rect);
    wxPoint screenToLayout(const wxPoint& point);

    /// Call after each change of the layout.
    virtual void notifyLayoutChanged();

    std::vector<DockComponent*> children() const override;
    void setChild(const DockComponentPtr& child) override;
    void replaceChild(const DockComponent* old, const DockComponentPtr& replacement) override;
    void measure() override {}
    void applyLayout() override;
    void show(bool visible) override;
    bool canDock(DockPosition position) const override { return position == DockInside; }
    bool dock(IDragDockSource& source, DockPosition position) override;
    void collapse() override;
    /// Never returns the panel itself.
    DockComponent* hitTest(const wxPoint& point, const DockComponent* skipped) override;
    bool isEmpty() const override { return !top; }
    void serialize(quor::Archive& archive) override;

  protected:
    DockWxSizerAdapter* const sizerAdapter = new DockWxSizerAdapter;

    void setHost(MainDockPanel* panel);
    /// Called before and after the layout gets its area.
    virtual void beginLayout() {}
    virtual void endLayout();
    /// Destroys all components. Derived classes must call it in their destructors.
    void releaseContent();

  private:
    friend class DockLayoutGuard;

    bool isAllowed(bool DockPanel::* permission) const;

    DockComponentPtr top;
    quor::GuardedPtr<DockComponent> hostLink;
    bool layoutPending = false;
    bool layoutEnabled = true;
    bool allowDrag = true;
    bool allowResize = true;
    bool allowClose = true;
    bool allowAutoHide = true;
};

/// Keeps a panel from laying out and painting while the guard exists. When the outermost guard is destroyed,
/// the panel does both once, if needed.
class DockLayoutGuard {
  public:
    explicit DockLayoutGuard(DockPanel& panel);
    DockLayoutGuard(const DockLayoutGuard&) = delete;
    DockLayoutGuard& operator=(const DockLayoutGuard&) = delete;
    ~DockLayoutGuard();

  private:
    const quor::GuardedPtr<DockPanel> panel;
    const bool wasEnabled;
};

/// Returns the docked window that shows this window as a tab, or null.
DockedWindow* findDockedWindow(const wxWindow* window);
/// Returns the docked window that has this window anywhere in a tab, or null.
DockedWindow* findHostingDockedWindow(const wxWindow* window);
