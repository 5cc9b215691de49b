#pragma once

#include "app/automation/automation_interfaces.h"

// Scripts read and change windows by the names of properties: facts about the program, the properties of
// panels, and the state of controls. The options name the window, as for `findAutomationWindow`. A property
// that the window doesn't have throws an `AutomationError`.

quor::Variant getViewProperty(const Shell& shell, const AutomationOptions& options, const quor::String& name);
/// Changes a property of the named window, or of the main window if the options name none.
void setViewProperty(const Shell& shell, const AutomationOptions& options, const quor::String& name,
                     const quor::Variant& value);

/// Returns the properties of a panel as a JSON object.
quor::Variant getViewProperties(const AutomationOptions& options);
/// Sets properties of a panel. Their values are in `values`, or among the options that name the window.
void setViewProperties(const AutomationOptions& options, const AutomationOptions& values);

std::vector<AutomationMember> viewMembers();
