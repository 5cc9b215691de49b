#pragma once

#include <cstdint>
#include <functional>
#include <map>

#include "framework/base/string.h"

class Setup;

// Who clears a CAN port to import its database anew finds his gauges and conditions again, which know their
// channels by name. Log rates would go with their channels, so the settings of the port keep them.

/// Of all that a port receives. Belongs to the caller's step, like the others.
void keepLogRates(Setup& setup, uint32_t port);
/// Of all ports, by the names of channels.
std::map<quor::String, uint8_t> keptLogRates(const Setup& setup);
void forgetLogRates(Setup& setup, const std::function<bool(const quor::String& channel)>& isOver);
