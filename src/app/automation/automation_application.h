#pragma once

#include "app/automation/automation_interfaces.h"

/// What clients do with the program as a whole: its setups, its tabs and its main window.
std::vector<AutomationMember> applicationMembers();
