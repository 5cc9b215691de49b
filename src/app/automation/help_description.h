#pragma once

#include "app/automation/automation_interfaces.h"

class wxMenuBar;

/// Describes the program for the user documentation, as a JSON object: its menus, its help texts, and what
/// each type of display can do. Without a menu bar, the menus are left out.
quor::String describeHelp(const wxMenuBar* menus);

std::vector<AutomationMember> helpMembers();
