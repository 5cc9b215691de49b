#pragma once

#include "app/automation/automation_interfaces.h"

// What a user would do with mouse and keyboard, done by a script. With the option "deferred" it happens soon
// after the call has returned: what opens a modal dialog or a menu would else return only with its end.
// Deferred steps run in their order; what goes wrong then is the last suppressed message.

/// Triggers a command of the main window, such as "actions/fileSave", or of a page. With the option "toggle",
/// one that is switched on and off gets that state. Throws for a command that is disabled.
void invokeAction(const quor::String& name, const AutomationOptions& options);
/// Clicks in a window, or does a part of it.
void simulateClick(const AutomationOptions& options);
/// Presses keys, types a text, or selects an entry of a list.
void simulateKeyboard(const AutomationOptions& options);

std::vector<AutomationMember> inputMembers();
