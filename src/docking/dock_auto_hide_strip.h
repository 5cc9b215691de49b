#pragma once

#include <vector>

#include <wx/timer.h>

#include "docking/docked_window.h"
#include "widgets/windows/panel.h"

class wxDC;

/// The tabs at one edge of the main panel, one for each window that hides there. Its window is shown when the
/// pointer rests on a tab, or when that is clicked.
class DockAutoHideStrip final : public qwx::Panel {
  public:
    using Windows = std::vector<quor::GuardedPtr<DockedWindow>>;

    /// The side is one of the four edges.
    DockAutoHideStrip(wxWindow* parent, DockPosition side);

    const DockPosition side;
    /// The user wants to see the window.
    const quor::Signal<DockedWindow&> chosen;

    /// Without visible tabs the strip hides.
    void setWindows(Windows windows);
    /// The window whose tab is there; null between the tabs.
    DockedWindow* windowAt(const wxPoint& screenPosition) const;

  private:
    struct Tab {
        DockedWindow* window = nullptr;
        DockedWindowInfoPtr info;
        wxRect area;
    };

    bool isUpright() const { return side == DockLeft || side == DockRight; }
    int lengthOf(const DockedWindowInfo& info) const;
    std::vector<Tab> tabs() const;
    Tab tabAt(const wxPoint& position) const;
    void choose(const Tab& tab);
    void hover(const DockedWindowInfoPtr& info);

    void onPaint();
    void drawTab(wxDC& dc, const Tab& tab) const;
    void onMove(wxMouseEvent& event);
    void onPress(wxMouseEvent& event);

    Windows windows;
    DockedWindowInfoPtr hovered;
    wxTimer rest; ///< runs while the pointer rests on a tab
};
