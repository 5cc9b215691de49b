#pragma once

#include "app/automation/automation_interfaces.h"

/// What a test bench does with the simulator: it starts and stops it, feeds its channels, binds its CAN
/// ports, and puts a model into the open setup.
std::vector<AutomationMember> simulatorMembers();
