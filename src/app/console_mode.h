#pragma once

#include "framework/base/string_list.h"

/// Runs a setup command without a display, and answers the program's exit code. Errors go to the standard
/// error stream, all else to the standard output.
int runConsoleMode(const quor::StringList& arguments);
