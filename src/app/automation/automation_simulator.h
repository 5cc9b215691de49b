#pragma once

#include "app/automation/automation_interfaces.h"

/// Returns the members with which test benches use the simulator: they start and stop it, feed its channels,
/// bind its CAN ports, and put a model into the open setup.
std::vector<AutomationMember> simulatorMembers();
