#pragma once

#include <functional>

#include "framework/base/log.h"
#include "framework/base/string_list.h"

// The program as a tool that converts and generates setups, without a window. Arguments are those behind the
// program's name.

using CommandOutput = std::function<void(quor::logging::Level, const quor::String&)>;

bool isSetupCommand(const quor::StringList& arguments);
/// Answers the exit code: 0, or 1 once the reason has been put out as an error.
int runSetupCommand(const quor::StringList& arguments, const CommandOutput& output);

/// Throws a quor::Exception when there is such a file: no tool replaces any.
void requireNewFile(const quor::String& path);
