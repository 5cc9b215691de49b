#pragma once

#include "framework/base/string.h"

class Setup;

/// What the main window is called while it shows the setup, or none.
quor::String windowTitle(const Setup* setup);
