#pragma once

#include "framework/base/string.h"

/// Returns the versions of the program and of its libraries, one on each line.
quor::String versionText();
