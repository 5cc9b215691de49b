#pragma once

#include <vector>

#include <wx/timer.h>

#include "docking/docked_window.h"
#include "widgets/windows/panel.h"

class wxDC;

/// The tabs at one edge of the main panel, one for each window that is hidden there. The window slides out
/// when the pointer rests on its tab, or when the tab is clicked.
class DockAutoHideStrip final : public qwx::Panel {
  public:
    using Windows = std::vector<quor::GuardedPtr<DockedWindow>>;

    /// The side is one of the four edges.
    DockAutoHideStrip(wxWindow* parent, DockPosition side);

    const DockPosition side;
    /// Emitted when the user has chosen a tab, by a click or by resting on it.
    const quor::Signal<DockedWindow&> chosen;

    /// Sets the docked windows whose tabs are shown. Without any tab, the strip hides.
    void setWindows(Windows windows);
    /// Returns the window whose tab is at this position, or null if there is no tab.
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
