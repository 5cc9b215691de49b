#pragma once

#include "app/automation/automation_interfaces.h"

// What scripts read and change of windows by name: facts about the program, the properties of panels, and the
// state of controls. The options tell the window, as `findAutomationWindow` reads them. A name that the
// window hasn't is an `AutomationError`.

quor::Variant getViewProperty(const Shell& shell, const AutomationOptions& options, const quor::String& name);
/// Without a window in the options, it is the main window.
void setViewProperty(const Shell& shell, const AutomationOptions& options, const quor::String& name,
                     const quor::Variant& value);

/// The properties of a panel, as a JSON object.
quor::Variant getViewProperties(const AutomationOptions& options);
/// Sets those properties of a panel that the values name, or the options beside the window's own name.
void setViewProperties(const AutomationOptions& options, const AutomationOptions& values);

std::vector<AutomationMember> viewMembers();
