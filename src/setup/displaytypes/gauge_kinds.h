#pragma once

#include <cstdint>

/// Returns the name of a type of gauge in files, such as "VT_BAR". Empty if it has none.
const char* gaugeTypeName(uint16_t gaugeType);
/// Returns the name of the icon for a type of gauge. Empty if it has none.
const char* gaugeIconName(uint16_t gaugeType);
