#pragma once

#include <cstdint>

/// The name of a type of gauge in files, such as "VT_BAR"; empty for types that have none.
const char* gaugeTypeName(uint16_t gaugeType);
/// The name of its icon; empty for types that have none.
const char* gaugeIconName(uint16_t gaugeType);
