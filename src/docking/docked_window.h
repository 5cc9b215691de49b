#pragma once

#include "docking/dock_component.h"
#include "docking/dock_drag.h"
#include "docking/docked_window_info.h"

class DockCaption;
class DockTabStrip;

/// A tool window: one or more windows of the program as tabs, below a caption with buttons. The user drags it
/// by the caption.
///
/// It shows windows and doesn't own them: what is closed goes back, hidden, to the parent that it came from.
class DockedWindow final : public DockComponent, public IDragDockSource {
  public:
    DockedWindow();
    explicit DockedWindow(const DockedWindowInfoPtr& info);
    /// With the window's best size as it is now.
    DockedWindow(wxWindow* window, const quor::String& title, const qwx::Icon& icon = {},
                 int attributes = DockedWindowAttributesNone);
    ~DockedWindow() override;

    DockedWindowInfoList& windows() { return infos; }
    const DockedWindowInfoList& windows() const { return infos; }
    /// Those of the active tab.
    quor::String title() const;
    qwx::Icon icon() const;
    void setWindowTitle(const DockedWindowInfoPtr& info, const quor::String& title);

    /// Closes a tab, and the docked window with its last one, if the panel lets its user do so.
    void closeWindow(const DockedWindowInfoPtr& info);
    void closeActive() { closeWindow(infos.active()); }
    /// Closes the tab in which the window stands.
    void closeWindowContaining(const wxWindow* window);

    /// Everything that belongs to the docked window stands in it; null until it is docked.
    wxWindow* panelWindow() const { return holder; }
    /// Whether the keyboard's focus is in it.
    bool isActive() const;

    void setShowTitleBar(bool shown);
    bool showBorder() const { return border; }
    void setShowBorder(bool shown);

    /// What a window needs with border and caption around it.
    void addDecorations(DockLayoutInfo& sizes) const;

    /// Hides at the edge on its side of the document, or stands in the layout again. Without such a side
    /// nothing happens.
    void setAutoHide(bool hides);
    /// Moves everything to where its state wants it: into the layout, or into the panel that slides out with
    /// it. Whoever opens or closes that panel calls it.
    void followState();

    /// A button went down on the caption.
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
    DockCaption* caption = nullptr; ///< lives as long as the holder, like the tab strip
    DockTabStrip* tabStrip = nullptr;
    quor::RCPtr<DockButton> closeButton;
    quor::RCPtr<DockButton> autoHideButton;
    bool titleBar = true;
    bool border = true;
};
