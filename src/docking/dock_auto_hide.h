#pragma once

#include <array>

#include <wx/timer.h>

#include "docking/dock_auto_hide_panel.h"
#include "docking/dock_auto_hide_strip.h"

/// The edges of the main panel, with the windows that hide there: a strip of tabs at each edge, and the panel
/// in which one of them at a time slides out. That closes soon after the user has turned to something else.
class DockAutoHide final : public quor::GuardedObject {
  public:
    explicit DockAutoHide(MainDockPanel& main);

    /// Puts the strips around the area of the layout.
    wxSizer* surround(wxSizer* area) const;
    /// Looks again which windows hide, before the layout gets its area.
    void update();
    /// The area has changed.
    void place();

    /// Shows a window that hides.
    void open(DockedWindow& window);
    void close();
    /// The window that is shown, or null.
    DockedWindow* openWindow() const { return panel ? panel->window() : nullptr; }
    /// The panel in which the window has slid out; null while it hides or has another state.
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
