#pragma once

#include "app/automation/automation_interfaces.h"

class wxWindow;

// Functions with which scripts find, focus and close windows. They throw an `AutomationError` when they fail.

/// Returns the window that the options name by "id", "label" or "name". If none is given, returns the
/// fallback.
wxWindow* findAutomationWindow(const AutomationOptions& options, wxWindow* fallback = nullptr);
/// Returns the window as `findAutomationWindow` does, and throws if there is none.
wxWindow& requireAutomationWindow(const AutomationOptions& options, wxWindow* fallback = nullptr);

/// Gives a window the keyboard focus, after waiting a moment for its top-level window to become active.
void focusWithKeyboard(wxWindow& window);
/// Focuses the window like `focusWithKeyboard`, and raises it above its neighbours. Pending events are
/// handled, so the window may be deleted afterwards.
void focusAndRaise(wxWindow& window);
/// Handles all pending events, including simulated input.
void handlePendingEvents();

/// Focuses the window that the options name, or else the main window. Shows the window's page first.
void focusWindow(const Shell& shell, const AutomationOptions& options);
/// Closes a dialog, a docked panel, another top-level window or the open menu. Returns false for a window
/// that can't be closed.
quor::Variant closeWindow(const AutomationOptions& options);

std::vector<AutomationMember> windowMembers();
