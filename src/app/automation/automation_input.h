#pragma once

#include "app/automation/automation_interfaces.h"

// These functions simulate what a user does with mouse and keyboard. With the option "deferred", the call
// returns before the step runs. Scripts need this for a step that opens a modal dialog or a menu, as the call
// would otherwise wait for its end. If a deferred step fails, its error becomes the last suppressed message.

/// Triggers a command of the main window, such as "actions/fileSave", or of a page. The option "toggle" turns
/// a setting on or off. Throws if the command is disabled.
void invokeAction(const quor::String& name, const AutomationOptions& options);
/// Clicks in a window, or only moves the pointer, presses or releases.
void simulateClick(const AutomationOptions& options);
/// Presses keys, types a text, or selects an entry of a list.
void simulateKeyboard(const AutomationOptions& options);

std::vector<AutomationMember> inputMembers();
