#pragma once

#include "app/automation/automation_interfaces.h"

// Scripts read and set properties by name: facts about the program, values that a panel defines, and the
// state of a window or control. The options name the window, as for `findAutomationWindow`. Functions for a
// single property throw an `AutomationError` if the window doesn't have it.

quor::Variant getViewProperty(const Shell& shell, const AutomationOptions& options, const quor::String& name);
/// Changes a property of the named window, or of the main window if the options name none.
void setViewProperty(const Shell& shell, const AutomationOptions& options, const quor::String& name,
                     const quor::Variant& value);

/// Returns the properties of a panel as a JSON object.
quor::Variant getViewProperties(const AutomationOptions& options);
/// Sets properties of a panel. Scripts may pass the new values in either argument.
void setViewProperties(const AutomationOptions& options, const AutomationOptions& values);

std::vector<AutomationMember> viewMembers();
