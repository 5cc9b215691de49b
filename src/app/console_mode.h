#pragma once

#include "framework/base/string_list.h"

/// Runs a setup command without windows, and returns the program's exit code. Errors are written to the
/// standard error stream, all other messages to the standard output.
int runConsoleMode(const quor::StringList& arguments);
