#pragma once

#include <cstdint>
#include <memory>

#include "exchange/command_line/setup_command.h"

class Setup;

/// Makes a setup with a channel of each kind that the display supports, and with four variants of each of its
/// gauges.
std::shared_ptr<Setup> createTestSetup(uint16_t displayType);

/// Runs "--generate-test-setup DISPLAY OUTPUT_STEM", which writes the test setup as a setup file and as XML.
/// Throws a quor::Exception if it fails.
void generateTestSetupCommand(const quor::StringList& arguments, const CommandOutput& output);
