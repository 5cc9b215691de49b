#pragma once

#include "exchange/command_line/setup_command.h"

/// Runs "--convert-setup <xml|setup|raw|locked> INPUT OUTPUT". If OUTPUT names another type of display, as in
/// "race.wzn510.xml", the setup is converted to that type. Throws a quor::Exception if it fails.
void convertSetupCommand(const quor::StringList& arguments, const CommandOutput& output);
