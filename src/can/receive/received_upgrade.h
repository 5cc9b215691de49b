#pragma once

#include "framework/services/file_version.h"

class Setup;

/// Upgrades a setup that an older version has saved. Adds the missing numbers to the texts of CAN databases:
/// older versions added them only while sending the setup to the display. Also removes notes that older
/// versions kept in references, ports and sources. Call it while loading a setup.
void upgradeReceivedSignals(Setup& setup, const quor::FileVersion& savedBy);
