#pragma once

#include "app/automation/automation_interfaces.h"

class wxMenuBar;

/// What the user documentation is made from, as a JSON object: the menus, the help texts, and what each type
/// of display can do. Without a menu bar there are no menus.
quor::String describeHelp(const wxMenuBar* menus);

std::vector<AutomationMember> helpMembers();
