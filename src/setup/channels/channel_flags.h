#pragma once

#include <cstdint>

#include "setup/model/channel_items.h"

class SetupItem;

/// The properties of a channel: a set of `ChannelFlag` bits.
using ChannelFlags = uint32_t;

namespace ChannelFlag {
inline constexpr ChannelFlags Output = 0x1;    ///< computed by the display
inline constexpr ChannelFlags InputItem = 0x2; ///< measured or received: all channels that aren't outputs
inline constexpr ChannelFlags Hidden = 0x4;
inline constexpr ChannelFlags Predefined = 0x100;
inline constexpr ChannelFlags ValueChannel = 0x200; ///< an output that users regard as a channel
inline constexpr ChannelFlags Numeric = 0x400;
inline constexpr ChannelFlags Text = 0x800;
inline constexpr ChannelFlags Alarm = 0x1000;
inline constexpr ChannelFlags ErrorText = 0x2000;
inline constexpr ChannelFlags BitmapSelector = 0x4000;
inline constexpr ChannelFlags Internal = 0x8000; ///< used by the display itself
inline constexpr ChannelFlags Can = 0x10000;     ///< the channel or its source is received by CAN
inline constexpr ChannelFlags OnChange = 0x20000;
inline constexpr ChannelFlags Filter = 0x40000;
inline constexpr ChannelFlags Timer = 0x80000;
inline constexpr ChannelFlags Stateful = 0x100000; ///< the display remembers its value
inline constexpr ChannelFlags CanTransmit = 0x200000;
inline constexpr ChannelFlags Time = 0x400000;

/// Channels with any of these flags have no units.
inline constexpr ChannelFlags WithoutUnits = Text | Timer;
} // namespace ChannelFlag

inline bool isCanInput(ChannelFlags flags) {
    constexpr ChannelFlags both = ChannelFlag::InputItem | ChannelFlag::Can;
    return (flags & both) == both;
}

ChannelFlags computeChannelFlags(const SetupItem& channel);

/// True if the item is received by CAN.
bool isCanItem(const SetupItem& item);
/// True if items of this TID are measured or received.
bool isInputSourceTid(uint16_t tid);

/// Selects the channels of a list by bits of `FilterWord` and by flags. One matching flag is enough.
using ChannelFilterWord = uint32_t;

namespace FilterWord {
/// Outputs are the default.
inline constexpr ChannelFilterWord Outputs = 0x1;
inline constexpr ChannelFilterWord Inputs = 0x2;
inline constexpr ChannelFilterWord WithHidden = 0x4;
inline constexpr ChannelFilterWord WithoutPredefined = 0x8;
inline constexpr ChannelFilterWord ValueChannels = 0x10;
} // namespace FilterWord

bool passesFilter(ChannelFilterWord filter, ChannelFlags flags);
