#pragma once

#include "app/automation/automation_interfaces.h"

// These functions simulate what a user does with mouse and keyboard. With the option "deferred", the call
// returns first and the step follows soon afterwards. Scripts need this to open a modal dialog or a menu:
// otherwise, the call would return only when the dialog or menu is closed. Deferred steps run in their order.
// If one fails, its error becomes the last suppressed message.

/// Triggers a command of the main window, such as "actions/fileSave", or of a page. The option "toggle" gives
/// the wanted state of a command that is switched on and off. Throws if the command is disabled.
void invokeAction(const quor::String& name, const AutomationOptions& options);
/// Clicks in a window. Options can restrict this to moving the pointer, pressing or releasing.
void simulateClick(const AutomationOptions& options);
/// Presses keys, types a text, or selects an entry of a list.
void simulateKeyboard(const AutomationOptions& options);

std::vector<AutomationMember> inputMembers();
