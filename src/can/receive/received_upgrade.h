#pragma once

#include "framework/services/file_version.h"

class Setup;

/// Upgrades a setup that an older version has saved. Adds missing texts for the values of CAN signals, and
/// removes notes that are no longer used. Call it while loading a setup.
void upgradeReceivedSignals(Setup& setup, const quor::FileVersion& savedBy);
