#pragma once

#include "framework/services/file_version.h"

class Setup;

/// Gives the texts of CAN databases the numbers that earlier versions added on the way to the display, and
/// drops what these noted of signals that had gone. A part of loading a setup that such a version has saved.
void upgradeReceivedSignals(Setup& setup, const quor::FileVersion& savedBy);
