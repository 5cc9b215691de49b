#pragma once

#include "framework/base/string.h"

struct Shell;

/// The commands for the main window as a whole: how it looks and shows things, the audit, help, its end.
void addViewCommands(Shell& shell);

/// The file that the command line names, or that of the setup that was open when the program has started
/// again by itself.
quor::String fileToBeginWith(const quor::String& named);
