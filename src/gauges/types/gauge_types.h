#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "gauges/gauge_type.h"

std::span<const GaugeType> gaugeTypes();
/// For a code that the table lacks, the type of unknown gauges, which has no maker.
const GaugeType& gaugeType(uint16_t code);
/// The code of a name in files, in any case of letters; 0 for what names no type.
uint16_t gaugeTypeFromName(std::string_view name);
