#pragma once

#include <cstdint>
#include <memory>

#include "exchange/command_line/setup_command.h"

class Setup;

/// A setup with a channel of each kind that a type of display has, and four variants of each of its gauges.
std::shared_ptr<Setup> createTestSetup(uint16_t displayType);

/// "--generate-test-setup DISPLAY OUTPUT_STEM" writes it as a setup and as XML. Throws a quor::Exception when
/// it fails.
void generateTestSetupCommand(const quor::StringList& arguments, const CommandOutput& output);
