#pragma once

/// Has the setups checked that are opened from now on. Called at program start.
void plugInSetupChecks();
