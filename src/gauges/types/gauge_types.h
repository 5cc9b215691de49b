#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "gauges/gauge_type.h"

std::span<const GaugeType> gaugeTypes();
/// Returns the type with this code. The type for an unknown code has no `make`.
const GaugeType& gaugeType(uint16_t code);
/// Returns the code of the type with this name in files; 0 if there is none. Case doesn't matter.
uint16_t gaugeTypeFromName(std::string_view name);
