#pragma once

#include <optional>

#include "framework/base/string.h"

struct Shell;

/// The commands for the main window as a whole: how it looks and shows things, the audit, help, its end.
void addViewCommands(Shell& shell);

/// When the program has started again by itself: the file of the setup that was open then, which may have had
/// none.
std::optional<quor::String> takeFormerSetup();
