#pragma once

/// Turns on the checks for all setups that are opened from now on. Called at program start.
void plugInSetupChecks();
