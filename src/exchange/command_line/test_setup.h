#pragma once

#include <cstdint>
#include <memory>

#include "exchange/command_line/setup_command.h"

class Setup;

/// Makes a setup with every kind of channel and gauge that the display supports.
std::shared_ptr<Setup> createTestSetup(uint16_t displayType);

/// Runs "--generate-test-setup DISPLAY OUTPUT_STEM", which writes the test setup as a setup file and as XML.
/// Throws a quor::Exception if it fails.
void generateTestSetupCommand(const quor::StringList& arguments, const CommandOutput& output);
