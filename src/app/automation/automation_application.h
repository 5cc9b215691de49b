#pragma once

#include "app/automation/automation_interfaces.h"

/// Returns the members with which clients work on the program as a whole: its setups, tabs and main window.
std::vector<AutomationMember> applicationMembers();
