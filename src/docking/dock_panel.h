#pragma once

#include <wx/panel.h>
#include <wx/sizer.h>

#include "docking/dock_component.h"

/// Stands for a layout among the sizers of its panel: gives the layout its area.
class DockWxSizerAdapter final : public wxSizer {
  public:
    void setComponent(const DockComponentPtr& top) { component = top; }

    wxSize CalcMin() override;
    void RepositionChildren(const wxSize& minSize) override;
    /// So that the sizers around it give it room, although it has no items.
    bool AreAnyItemsShown() const override { return true; }

  private:
    DockComponentPtr component;
};

namespace detail {

/// Made before the panel's part as a component and destroyed after it: so the pointer reads as null by then,
/// and no owner of the panel ever deletes the window.
struct DockPanelOwner {
    DockComponentPtr panel;
};

} // namespace detail

/// A window with a layout of its own. Its parent window owns it, as any other.
class DockPanel : public wxPanel, private detail::DockPanelOwner, public DockComponent {
  public:
    explicit DockPanel(wxWindow* parent);
    ~DockPanel() override;

    /// All that there are, the oldest first.
    static const std::vector<DockPanel*>& all();

    /// The top of the layout; null while it is empty.
    DockComponent* content() const { return top.get(); }
    /// Takes everything out. Who docks a component again afterwards holds it meanwhile.
    virtual void clear();

    /// The main window's panel that decides about drops and tells of changes; null for a panel on its own.
    MainDockPanel* host() const;
    /// What the user may do in this panel, and in the one that hosts it.
    bool isDragAllowed() const { return isAllowed(&DockPanel::allowDrag); }
    bool isResizeAllowed() const { return isAllowed(&DockPanel::allowResize); }
    bool isCloseAllowed() const { return isAllowed(&DockPanel::allowClose); }
    bool isAutoHideAllowed() const { return isAllowed(&DockPanel::allowAutoHide); }

    /// The window in which docked windows and sashes stand. Layouts count from its top left corner.
    virtual wxWindow* clientWindow() { return this; }
    wxRect layoutToScreen(const wxRect& rect);
    wxPoint screenToLayout(const wxPoint& point);

    /// Whoever changes the layout calls it.
    virtual void notifyLayoutChanged();

    std::vector<DockComponent*> children() const override;
    void setChild(const DockComponentPtr& child) override;
    void replaceChild(const DockComponent* old, const DockComponentPtr& replacement) override;
    void measure() override {}
    void applyLayout() override;
    void show(bool visible) override;
    /// An empty panel takes a window as its content.
    bool canDock(DockPosition position) const override { return position == DockInside; }
    bool dock(IDragDockSource& source, DockPosition position) override;
    void collapse() override;
    /// Never the panel itself.
    DockComponent* hitTest(const wxPoint& point, const DockComponent* skipped) override;
    bool isEmpty() const override { return !top; }
    void serialize(quor::Archive& archive) override;

  protected:
    DockWxSizerAdapter* const sizerAdapter = new DockWxSizerAdapter;

    void setHost(MainDockPanel* panel);
    /// Called before the layout gets its area, and after.
    virtual void beginLayout() {}
    virtual void endLayout();
    /// For destructors of heirs: components ask their panel until they die.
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

/// While it lives, the panel neither lays out nor paints. What was asked for meanwhile is done once, at the
/// end of the outermost one.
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

/// The docked window that shows the window as one of its tabs, in any panel; null when none does.
DockedWindow* findDockedWindow(const wxWindow* window);
/// The same for a window that stands anywhere in such a tab.
DockedWindow* findHostingDockedWindow(const wxWindow* window);
