#pragma once

#include "app/automation/automation_interfaces.h"

class wxWindow;

// How scripts name windows, focus and close them. What can't be done is an `AutomationError`.

/// The window that the options name by "id", "label" or "name". Of several that are given the last one
/// counts, even if there is no such window. Without any, the answer is the fallback.
wxWindow* findAutomationWindow(const AutomationOptions& options, wxWindow* fallback = nullptr);
/// The same, and there must be one.
wxWindow& requireAutomationWindow(const AutomationOptions& options, wxWindow* fallback = nullptr);

/// Gives a window the keyboard, and waits a little until its top window has it.
void focusWithKeyboard(wxWindow& window);
/// The same, and raises the window among its neighbours. It may be gone afterwards.
void focusAndRaise(wxWindow& window);
/// Handles what has come in meanwhile, input that was simulated among it.
void handlePendingEvents();

/// Shows the page of the window, and focuses it. Without a name it is the main window.
void focusWindow(const Shell& shell, const AutomationOptions& options);
/// Ends a dialog, closes a docked panel or another top window, which may refuse, or the menu that is open.
/// Answers false for a window that can't be closed, and nothing for a menu.
quor::Variant closeWindow(const AutomationOptions& options);

std::vector<AutomationMember> windowMembers();
