#pragma once

#include <cstdint>
#include <optional>

#include "framework/base/string.h"

class CanPortSetup;
class Setup;

// Who clears a port to import its database anew finds his gauges and conditions again, which know their
// channels by name. Log rates go with their channels, so they are kept apart until the setup is closed.

/// Of all that a port receives.
void keepLogRates(const CanPortSetup& port);
/// Nothing for a channel that wasn't there, or wasn't logged.
std::optional<uint8_t> keptLogRate(const Setup& setup, const quor::String& channel);
