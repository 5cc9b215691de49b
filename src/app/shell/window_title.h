#pragma once

#include "framework/base/string.h"

class Setup;

/// Returns the main window's title for the open setup, or for none.
quor::String windowTitle(const Setup* setup);
