#pragma once

#include "docking/dock_drag.h"
#include "docking/docked_window_info.h"
#include "widgets/windows/panel.h"

/// The tabs below a docked window that shows several windows. The user can drag a tab out to dock its window
/// elsewhere.
class DockTabStrip final : public qwx::Panel, public IDragDockSource {
  public:
    DockTabStrip(wxWindow* parent, DockedWindow& owner);

    /// Returns the tab at a position, or null if there is none.
    DockedWindowInfoPtr tabAt(const wxPoint& position) const;
    /// Shows the dragged tab again. Call it when the tab has been dropped on its own docked window.
    void keepDraggedTab() { dragged = nullptr; }

    std::vector<DockComponentPtr> dropComponents(bool existingOnly) override;
    qwx::DragFrame* beginDrag() override;
    DockLayoutInfo dragLayoutInfo() const override;
    void dragFinished(bool notDropped) override;

  private:
    struct Tab {
        DockedWindowInfoPtr info;
        wxRect area;
    };

    std::vector<Tab> tabs() const;
    void onPress(wxMouseEvent& event);
    void onPaint();
    void drawTab(wxDC& dc, const Tab& tab) const;

    DockedWindow& owner;
    DockedWindowInfoPtr dragged;
};
