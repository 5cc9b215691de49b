#pragma once

#include <vector>

#include "docking/dock_layout_info.h"
#include "framework/base/guarded_object.h"
#include "framework/base/rc_object.h"
#include "framework/base/string.h"

class DockComponent;
class DockPanel;
class DockedWindow;
class DockedWindowInfo;
class IDragDockSource;
class MainDockPanel;
class wxWindow;

/// Shares the ownership of a component.
using DockComponentPtr = quor::RefCountedGuardedPtr<DockComponent>;

/// The reason why a component gets another area.
enum class DockLayoutMode {
    Ordinary,
    SashMoved, ///< only the child beside the moved sash grows or shrinks
    Fractions  ///< the area is also stored as fractions of the whole layout
};

/// A node in the tree of a layout: a splitter, or a leaf that shows windows. A dock panel owns the tree;
/// links to parents and panels are weak.
///
/// To lay out, the panel calls `measure` on the tree, `setRect` from the top down, and then `applyLayout`,
/// which moves the windows.
class DockComponent : public quor::RefCountedGuardedObject {
  public:
    DockComponent* parent() const { return parentLink.get(); }
    void setParent(DockComponent* parent) { parentLink = parent; }
    /// Takes the component out of its parent. The caller must hold a DockComponentPtr, or the component may
    /// be destroyed.
    void leaveParent();

    /// The panel whose layout contains the component, or null.
    DockPanel* dockPanel() const;
    void setDockPanel(DockPanel* panel);
    /// The main window's panel, or null.
    MainDockPanel* mainPanel() const;
    /// The parent for the windows of components; null without a panel.
    wxWindow* contentParent() const;

    virtual std::vector<DockComponent*> children() const { return {}; }
    /// Makes the given component the only child.
    virtual void setChild(const DockComponentPtr&) {}
    /// Replaces the old child. With a null replacement, the old child is only removed.
    virtual void replaceChild(const DockComponent* /*old*/, const DockComponentPtr& /*replacement*/) {}
    virtual DockSplit orientation() const { return DockSplit::Undivided; }
    /// The side of the document on which the component lies; `DockNone` if it lies on none.
    DockPosition dockSide() const;

    const DockLayoutInfo& layoutInfo() const { return layout; }
    /// Sets the area and the sizes, but moves no window.
    void setLayoutInfo(const DockLayoutInfo& info) { layout = info; }
    wxRect rect() const { return layout.rect(); }
    virtual void setRect(const wxRect& rect, DockLayoutMode mode = DockLayoutMode::Ordinary);
    /// Finds the sizes that the component needs, and stores them in `layoutInfo`.
    virtual void measure() = 0;
    virtual void applyLayout() = 0;
    /// Returns the rectangle with its size limited to what the component allows.
    wxRect constrainSize(wxRect rect) const;
    /// Stores the present size for when the component slides out of an edge.
    void rememberAutoHideSize();

    DockState state() const { return currentState; }
    void setState(DockState state);
    /// The state that a hidden component gets when it is shown again.
    DockState unhiddenState() const { return unhidden; }
    /// The state that a dragged component gets back when the drag is cancelled.
    DockState stateBeforeDrag() const { return lastState; }
    bool isDocked() const { return currentState == DockStateDocked; }

    /// Shows or hides the component's windows, without a change of its state.
    virtual void show(bool visible) = 0;
    /// Shows or hides the component's windows. A hidden component gets its `unhiddenState` when shown.
    void showComponent(bool visible);
    void hideComponent();

    virtual bool canDock(DockPosition) const { return false; }
    /// Docks the source's components at this one. Returns false if nothing was docked.
    virtual bool dock(IDragDockSource& source, DockPosition position) = 0;
    /// Removes empty components from the layout, including this one.
    virtual void collapse() {}
    /// Returns the innermost component at a point of the layout. Ignores `skipped` and all components in it.
    virtual DockComponent* hitTest(const wxPoint& point, const DockComponent* skipped);
    virtual bool isEmpty() const { return false; }

    virtual DockedWindow* asDockedWindow() { return nullptr; }
    /// Returns the component that shows the window, or null.
    virtual DockComponent* findByWindow(const wxWindow* window);
    virtual DockComponent* findByInfo(const DockedWindowInfo* info);
    DockedWindow* dockedWindowFor(const wxWindow* window);
    /// Brings the window to the front. Returns false if this component doesn't show it.
    virtual bool activateWindow(const wxWindow* window);
    virtual bool activateInfo(const DockedWindowInfo* info);
    virtual void setFocus() {}

    /// Updates buttons and sashes to what the panel allows.
    virtual void updateFlags();

    void setSelected(bool on) { selected = on; }
    bool isSelected() const { return selected; }

    /// Loads or stores the component in the archive's current element. Implementations call
    /// `serializeLayout`.
    virtual void serialize(quor::Archive& archive) = 0;
    /// Called on every component after the whole layout has been loaded or stored.
    virtual void afterSerialize(quor::Archive& archive);

  protected:
    DockLayoutInfo layout;

    void serializeLayout(quor::Archive& archive);
    /// Called when the component has got another panel. Either panel may be null.
    virtual void onPanelChanged(DockPanel* /*old*/, DockPanel* /*panel*/) {}
    virtual void onStateChanged(DockState /*state*/, DockState /*old*/) {}

  private:
    void keepFractions();

    quor::GuardedPtr<DockComponent> parentLink;
    quor::GuardedPtr<DockComponent> panelLink;
    DockState currentState = DockStateDocked;
    DockState unhidden = DockStateDocked;
    DockState lastState = DockStateDocked;
    bool selected = false;
};
