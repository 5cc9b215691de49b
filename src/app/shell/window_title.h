#pragma once

#include "framework/base/string.h"

class Setup;

/// What the main window is called while it shows the setup, or none.
quor::String windowTitle(const Setup* setup);
/// For the status bar while there is nothing else to tell: which display the setup is for. A new one has no
/// file whose name tells, and the connected display may be of another type.
quor::String usualStatusText(const Setup* setup);
