/*
 * Distributes the auto-hidden windows of the layout to four strips and slides out one of them at a
 * time. A tab chosen in a strip leads to `open()`, which makes a new panel. The timer, a press
 * outside, a layout update or the opening of another window leads to `close()`. `panel` is null
 * while nothing is open, and pointer and focus share the one timer.
 */
#include "docking/dock_auto_hide.h"

#include <algorithm>
#include <utility>

#include <wx/sizer.h>

#include "docking/main_dock_panel.h"
#include "widgets/windows/app.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/window_nesting.h"

namespace {

// Milliseconds until the panel closes after the pointer or the focus has left it.
constexpr int afterPointer = 1500;
constexpr int afterFocus = 100;

// Windows are collected in the order of the component tree, which becomes the order of their tabs.
void findHidden(DockComponent& component, DockAutoHideStrip::Windows& found) {
    auto* const window = component.asDockedWindow();
    if (window && window->state() == DockStateAutoHidden) found.emplace_back(window);
    for (auto* child : component.children()) findHidden(*child, found);
}

bool isPress(const wxEvent& event) {
    const auto type = event.GetEventType();
    return type == wxEVT_LEFT_DOWN || type == wxEVT_MIDDLE_DOWN || type == wxEVT_RIGHT_DOWN;
}

} // namespace

DockAutoHide::DockAutoHide(MainDockPanel& main)
    : main(main),
      strips{new DockAutoHideStrip(&main, DockLeft), new DockAutoHideStrip(&main, DockTop),
             new DockAutoHideStrip(&main, DockRight), new DockAutoHideStrip(&main, DockBottom)} {
    for (auto* strip : strips) strip->chosen.connect(this, &DockAutoHide::open);
    main.layoutChanged.connect(this, [this] {
        for (auto* strip : strips) strip->Refresh(); // a title may have changed
    });
    main.Bind(wxEVT_IDLE, [this](wxIdleEvent& event) {
        event.Skip();
        onIdle();
    });
    timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) {
        // The panel stays open while the pointer is over it, even if the focus has left it.
        if (panel && !isOver(wxGetMousePosition())) close();
    });
    qwx::App::focusChanged().connect(this, &DockAutoHide::onFocusChanged);
}

// The left and right strips take the full height, the top and bottom ones only the width between
// them. The area alone has a proportion of 1 in the column, so it gets the height that the strips
// leave.
wxSizer* DockAutoHide::surround(wxSizer* area) const {
    const auto [left, top, right, bottom] = strips;
    auto* const column = new wxBoxSizer(wxVERTICAL);
    column->Add(top, 0, wxEXPAND);
    column->Add(area, 1, wxEXPAND);
    column->Add(bottom, 0, wxEXPAND);
    auto* const row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(left, 0, wxEXPAND);
    row->Add(column, 1, wxEXPAND);
    row->Add(right, 0, wxEXPAND);
    return row;
}

void DockAutoHide::update() {
    DockAutoHideStrip::Windows hidden;
    findHidden(main, hidden);
    for (auto* strip : strips) {
        DockAutoHideStrip::Windows windows;
        std::ranges::copy_if(hidden, std::back_inserter(windows),
                             [&](const auto& window) { return window->dockSide() == strip->side; });
        strip->setWindows(std::move(windows));
    }
    // This also closes the panel of a destroyed window, since its null pointer isn't in the list.
    if (panel && std::ranges::find(hidden, panel->window()) == hidden.end()) close();
}

void DockAutoHide::place() {
    if (panel) panel->place();
}

void DockAutoHide::open(DockedWindow& window) {
    timer.Stop();
    if (openWindow() == &window) return;
    close();
    panel = new DockAutoHidePanel(main, window, window.dockSide());
    // `panelOf()` returns the new panel only once `panel` is set, so this can't come earlier. It
    // must also precede `place()`, which does nothing unless the window's panel is a child of the
    // new one.
    window.followState();
    panel->place();
    qwx::App::addTransientWindow(this, [this](wxEvent& event) { return filterEvent(event); });
}

void DockAutoHide::close() {
    timer.Stop();
    if (!panel) return;
    qwx::App::removeTransientWindow(this);
    // Cleared before `followState()`, so that `panelOf()` no longer returns the closing panel.
    auto* const closed = std::exchange(panel, nullptr);
    if (auto* const window = closed->window()) window->followState();
    closed->Hide();
    qwx::destroyLater(closed); // one of the panel's own buttons may have called this function
}

wxWindow* DockAutoHide::panelOf(const DockedWindow& window) const {
    // The state is checked too: a window that has left the edge gets null even before `update()`
    // closes its panel.
    return openWindow() == &window && window.state() == DockStateAutoHidden ? panel : nullptr;
}

// When to close

/// Keeps the panel open while it has the keyboard's focus, or while the pointer is over it or its tab.
void DockAutoHide::onIdle() {
    if (!panel) return;
    if (qwx::isInside(wxWindow::FindFocus(), panel)) {
        timer.Stop();
        return;
    }
    const wxPoint pointer = wxGetMousePosition();
    // A pointer that hasn't moved neither starts nor stops the timer.
    if (std::exchange(lastPointer, pointer) == pointer) return;
    if (isOver(pointer)) {
        timer.Stop();
    } else if (!timer.IsRunning()) {
        // Further movement outside doesn't restart a running timer. The delay counts from when the
        // pointer was first seen outside, not from its last movement.
        timer.StartOnce(afterPointer);
    }
}

// Needs an open panel, so callers without one must check `panel` first.
bool DockAutoHide::isOver(const wxPoint& screenPosition) const {
    const auto isOverTab = [&](const auto* strip) { return strip->windowAt(screenPosition) == openWindow(); };
    return panel->GetScreenRect().Contains(screenPosition) || std::ranges::any_of(strips, isOverTab);
}

void DockAutoHide::onFocusChanged(wxWindow* last, wxWindow* focused) {
    // This replaces a longer wait that is already running. If no window gets the focus, `focused`
    // is null and nothing starts.
    if (focused && qwx::isInside(last, panel) && !qwx::isInside(focused, panel)) timer.StartOnce(afterFocus);
}

/// Closes the panel at once when the user clicks outside of it.
int DockAutoHide::filterEvent(wxEvent& event) {
    if (!isPress(event)) return qwx::App::Event_Skip;
    const auto* pressed = wxDynamicCast(event.GetEventObject(), wxWindow);
    // A press on the open window's own tab counts as over it and is left to the strip. Otherwise
    // the panel would close and slide out again.
    if (pressed && !qwx::isInside(pressed, panel) && !isOver(wxGetMousePosition())) close();
    return qwx::App::Event_Skip;
}
