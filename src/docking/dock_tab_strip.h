#pragma once

#include "docking/dock_drag.h"
#include "docking/docked_window_info.h"
#include "widgets/windows/panel.h"

/// The tabs below a docked window that shows several windows. A tab can be dragged out, and docked elsewhere.
class DockTabStrip final : public qwx::Panel, public IDragDockSource {
  public:
    DockTabStrip(wxWindow* parent, DockedWindow& owner);

    /// Null between the tabs.
    DockedWindowInfoPtr tabAt(const wxPoint& position) const;
    /// The dragged tab has come back to where it was.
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
