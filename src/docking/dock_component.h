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

/// Why a component gets another area.
enum class DockLayoutMode {
    Ordinary,
    SashMoved, ///< the child beside the edge that moved takes the change
    Fractions  ///< the area is also kept as shares of the whole layout
};

/// A node of a layout: a splitter, or a leaf that shows windows. A dock panel owns the tree; links to parents
/// and panels are weak. What a component doesn't know itself, it asks its children.
///
/// The panel measures the tree, hands out areas from the top with `setRect`, and then lets everybody move
/// their windows with `applyLayout`.
class DockComponent : public quor::RefCountedGuardedObject {
  public:
    DockComponent* parent() const { return parentLink.get(); }
    void setParent(DockComponent* parent) { parentLink = parent; }
    /// Takes the component out of its parent. Hold it meanwhile.
    void leaveParent();

    /// The panel in whose layout the component is, or null.
    DockPanel* dockPanel() const;
    void setDockPanel(DockPanel* panel);
    /// The main window's panel, or null.
    MainDockPanel* mainPanel() const;
    /// The window in which the components' own windows stand; null without a panel.
    wxWindow* contentParent() const;

    virtual std::vector<DockComponent*> children() const { return {}; }
    /// Makes the component the only child. Leaves have none.
    virtual void setChild(const DockComponentPtr&) {}
    /// Puts the replacement where the old child was; null only takes that out.
    virtual void replaceChild(const DockComponent* /*old*/, const DockComponentPtr& /*replacement*/) {}
    virtual DockSplit orientation() const { return DockSplit::Undivided; }
    /// The side of the document on which the component lies; `DockNone` when that can't be said.
    DockPosition dockSide() const;

    const DockLayoutInfo& layoutInfo() const { return layout; }
    /// Takes over the area too, without moving anything.
    void setLayoutInfo(const DockLayoutInfo& info) { layout = info; }
    wxRect rect() const { return layout.rect(); }
    virtual void setRect(const wxRect& rect, DockLayoutMode mode = DockLayoutMode::Ordinary);
    /// Finds out what the component needs.
    virtual void measure() = 0;
    virtual void applyLayout() = 0;
    /// The rectangle with a size that the component can have.
    wxRect constrainSize(wxRect rect) const;
    /// The component slides out of its edge with the size that it has now.
    void rememberAutoHideSize();

    DockState state() const { return currentState; }
    void setState(DockState state);
    /// Where a hidden component returns to.
    DockState unhiddenState() const { return unhidden; }
    /// Where a component returns to when its drag is cancelled.
    DockState stateBeforeDrag() const { return lastState; }
    bool isDocked() const { return currentState == DockStateDocked; }

    /// Shows or hides the windows, and leaves the state alone.
    virtual void show(bool visible) = 0;
    /// The same. A component that was hidden returns to where it was.
    void showComponent(bool visible);
    void hideComponent();

    virtual bool canDock(DockPosition) const { return false; }
    /// Docks what the user has dragged, or what a program adds. False when nothing was docked.
    virtual bool dock(IDragDockSource& source, DockPosition position) = 0;
    /// Takes out what has become empty, this component too.
    virtual void collapse() {}
    /// The innermost component at a point of the layout. The skipped one and all in it don't count.
    virtual DockComponent* hitTest(const wxPoint& point, const DockComponent* skipped);
    virtual bool isEmpty() const { return false; }

    virtual DockedWindow* asDockedWindow() { return nullptr; }
    /// The component that shows the window, or null.
    virtual DockComponent* findByWindow(const wxWindow* window);
    virtual DockComponent* findByInfo(const DockedWindowInfo* info);
    DockedWindow* dockedWindowFor(const wxWindow* window);
    /// Brings the window to the front. False when it isn't here.
    virtual bool activateWindow(const wxWindow* window);
    virtual bool activateInfo(const DockedWindowInfo* info);
    virtual void setFocus() {}

    /// Looks again at what the panel allows its user.
    virtual void updateFlags();

    void setSelected(bool on) { selected = on; }
    bool isSelected() const { return selected; }

    /// Moves the component out of the archive's current element, or into it. Heirs begin with
    /// `serializeLayout`.
    virtual void serialize(quor::Archive& archive) = 0;
    /// Called on every component once the whole layout was loaded or stored.
    virtual void afterSerialize(quor::Archive& archive);

  protected:
    DockLayoutInfo layout;

    void serializeLayout(quor::Archive& archive);
    /// Either may be null.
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
