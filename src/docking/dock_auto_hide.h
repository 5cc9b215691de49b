#pragma once

#include <array>

#include <wx/timer.h>

#include "docking/dock_auto_hide_panel.h"
#include "docking/dock_auto_hide_strip.h"

/// Handles the windows that are hidden at the edges of the main panel. Each edge has a strip with their tabs.
/// One window at a time slides out in a panel, which closes soon after the user has turned to something else.
class DockAutoHide final : public quor::GuardedObject {
  public:
    explicit DockAutoHide(MainDockPanel& main);

    /// Puts the strips around the area of the layout.
    wxSizer* surround(wxSizer* area) const;
    /// Updates the tabs after windows were hidden or shown. Call it before the layout gets its area.
    void update();
    /// Places the open panel again. Call it after the layout's area has changed.
    void place();

    /// Slides out a window that is hidden at an edge.
    void open(DockedWindow& window);
    void close();
    /// The window that has slid out, or null.
    DockedWindow* openWindow() const { return panel ? panel->window() : nullptr; }
    /// Returns the panel in which the window has slid out, or null if it hasn't.
    wxWindow* panelOf(const DockedWindow& window) const;

  private:
    void onIdle();
    void onFocusChanged(wxWindow* last, wxWindow* focused);
    int filterEvent(wxEvent& event);
    bool isOver(const wxPoint& screenPosition) const;

    MainDockPanel& main;
    const std::array<DockAutoHideStrip*, 4> strips; // left, top, right, bottom
    DockAutoHidePanel* panel = nullptr;
    wxTimer timer; ///< closes the panel
    wxPoint lastPointer;
};
