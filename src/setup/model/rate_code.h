#pragma once

#include <cstdint>

#include "framework/base/string.h"

// How often the display logs a channel or sends a CAN message. Setups hold a code from 0 to 16.

constexpr uint8_t rateCodeCount = 17;

/// "50Hz", or "10s" for what happens less than once a second; "-" for what is no code.
quor::String rateText(uint8_t code);
/// In milliseconds; 0 for what is no code.
uint32_t ratePeriodMs(uint8_t code);
