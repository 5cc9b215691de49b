#pragma once

#include "exchange/command_line/setup_command.h"

/// Runs "--convert-setup <xml|setup|raw|locked> INPUT OUTPUT". If the output's name is that of another type
/// of display, the setup is converted to that type, and its gauges are resized. Throws a quor::Exception if
/// it fails.
void convertSetupCommand(const quor::StringList& arguments, const CommandOutput& output);
