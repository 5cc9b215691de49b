#pragma once

#include <cstdint>

#include "setup/store/ids.h"

class SetupItem;

/// The TIDs of all channels, in the order in which they are listed.
inline constexpr uint16_t channelTids[] = {
    TID_A2D, TID_SOURCE, TID_SPEED_SSR, TID_DUDAZ_CAN_SOURCE, TID_UBLOX_GPS_SOURCE, TID_OUTPUT};

/// What a hidden channel does with a value before another channel uses it. Conversions are applied first,
/// then filters, then gradients.
enum class ModifierKind : int8_t { Conversion = -100, None = 0, Filter = 1, Gradient = 2 };
ModifierKind modifierKindOf(const SetupItem& item);
