#pragma once

#include "exchange/command_line/setup_command.h"

/// "--convert-setup <xml|setup|raw|locked> INPUT OUTPUT". An output that is named like the files of another
/// type of display gets a setup for that one, with resized gauges. Throws a quor::Exception when it fails.
void convertSetupCommand(const quor::StringList& arguments, const CommandOutput& output);
