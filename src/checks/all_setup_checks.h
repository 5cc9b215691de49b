#pragma once

/// Turns on the checks for all setups that are opened from now on.
void plugInSetupChecks();
