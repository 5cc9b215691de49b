#pragma once

#include "docking/dock_component.h"
#include "docking/dock_drag.h"
#include "docking/docked_window_info.h"

class DockCaption;
class DockTabStrip;

/// A tool window. It shows one or more of the program's windows as tabs, below a caption with buttons. The
/// user drags it by the caption.
///
/// A docked window doesn't own the windows in its tabs. When a tab is removed, its window is hidden and moved
/// back to its former parent.
class DockedWindow final : public DockComponent, public IDragDockSource {
  public:
    DockedWindow();
    explicit DockedWindow(const DockedWindowInfoPtr& info);
    /// Shows a window as the only tab. The window's present best size is used for the layout.
    DockedWindow(wxWindow* window, const quor::String& title, const qwx::Icon& icon = {},
                 int attributes = DockedWindowAttributesNone);
    ~DockedWindow() override;

    DockedWindowInfoList& windows() { return infos; }
    const DockedWindowInfoList& windows() const { return infos; }
    /// The title and the icon are those of the active tab.
    quor::String title() const;
    qwx::Icon icon() const;
    void setWindowTitle(const DockedWindowInfoPtr& info, const quor::String& title);

    /// Closes a tab. Closing the last tab also closes the docked window. Does nothing if the panel allows no
    /// closing.
    void closeWindow(const DockedWindowInfoPtr& info);
    void closeActive() { closeWindow(infos.active()); }
    /// Closes the tab that contains the window.
    void closeWindowContaining(const wxWindow* window);

    /// The parent of the caption and of all windows in the tabs; null until the docked window is docked.
    wxWindow* panelWindow() const { return holder; }
    /// True while the docked window has the keyboard's focus.
    bool isActive() const;

    void setShowTitleBar(bool shown);
    bool showBorder() const { return border; }
    void setShowBorder(bool shown);

    /// Adds the room for border and caption to a window's sizes.
    void addDecorations(DockLayoutInfo& sizes) const;

    /// Hides the docked window at the edge on its side of the document, or returns it to the layout.
    void setAutoHide(bool hides);
    /// Moves the windows into the layout, or into the panel that slides out of an edge. Call it when that
    /// panel has been opened or closed.
    void followState();

    /// Call when a mouse button has been pressed on the caption.
    void startDrag(int button, const wxPoint& screenPosition);

    DockedWindow* asDockedWindow() override { return this; }
    void measure() override;
    void applyLayout() override;
    void show(bool visible) override;
    bool canDock(DockPosition position) const override { return holder && position != DockInsert; }
    bool dock(IDragDockSource& source, DockPosition position) override;
    void collapse() override;
    DockComponent* findByWindow(const wxWindow* window) override;
    DockComponent* findByInfo(const DockedWindowInfo* info) override;
    bool activateWindow(const wxWindow* window) override;
    bool activateInfo(const DockedWindowInfo* info) override;
    void setFocus() override;
    void updateFlags() override;
    void serialize(quor::Archive& archive) override;
    void afterSerialize(quor::Archive& archive) override;

    std::vector<DockComponentPtr> dropComponents(bool existingOnly) override;
    qwx::DragFrame* beginDrag() override;
    DockLayoutInfo dragLayoutInfo() const override { return layout; }
    void dragFinished(bool notDropped) override;

  protected:
    void onPanelChanged(DockPanel* old, DockPanel* panel) override;
    void onStateChanged(DockState state, DockState old) override;

  private:
    class Holder;

    void createHolder(wxWindow* parent);
    wxWindow* holderParent() const;
    bool isSeen() const;
    void placeWindows(const std::vector<DockedWindowInfoPtr>& placed);
    void showActive();
    void onActiveChanged(const DockedWindowInfoPtr& old, const DockedWindowInfoPtr& active);
    void updateTabStrip();
    bool isHeld(const DockedWindowInfo& info) const;

    bool insertIntoActive(IDragDockSource& source);
    void takeWindowsOf(DockedWindow& other);
    void release(const DockedWindowInfoPtr& info);
    void dropLostWindows();
    void hideIfEmpty();
    void removeItself();
    void storeWindows(quor::Archive& archive) const;
    void loadWindows(quor::Archive& archive);

    DockedWindowInfoList infos;
    wxWeakRef<wxWindow> holder;
    DockCaption* caption = nullptr; ///< destroyed with the holder, like the tab strip
    DockTabStrip* tabStrip = nullptr;
    quor::RCPtr<DockButton> closeButton;
    quor::RCPtr<DockButton> autoHideButton;
    bool titleBar = true;
    bool border = true;
};
