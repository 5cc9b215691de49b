#pragma once

#include <functional>

#include "framework/base/log.h"
#include "framework/base/string_list.h"

// The commands that convert and generate setups without a window. Arguments don't include the program's name.

using CommandOutput = std::function<void(quor::logging::Level, const quor::String&)>;

bool isSetupCommand(const quor::StringList& arguments);
/// Runs the command and returns the exit code: 0, or 1 after an error has been written.
int runSetupCommand(const quor::StringList& arguments, const CommandOutput& output);

/// Throws a quor::Exception if the file exists, as the commands replace no files.
void requireNewFile(const quor::String& path);
