#pragma once

#include <cstdint>

#include "framework/base/string.h"

// How often the display logs a channel or sends a CAN message. Setups store a code from 0 to 16.

constexpr uint8_t rateCodeCount = 17;

/// Returns a text such as "50Hz", or "10s" for periods above a second. Returns "-" for an invalid code.
quor::String rateText(uint8_t code);
/// Returns the period in milliseconds, or 0 for an invalid code.
uint32_t ratePeriodMs(uint8_t code);
