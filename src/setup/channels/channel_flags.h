#pragma once

#include <cstdint>

#include "setup/model/channel_items.h"

class SetupItem;

/// What a channel is: a set of `ChannelFlag` bits.
using ChannelFlags = uint32_t;

namespace ChannelFlag {
inline constexpr ChannelFlags Output = 0x1;    ///< computed by the display
inline constexpr ChannelFlags InputItem = 0x2; ///< measured or received: all that isn't an output
inline constexpr ChannelFlags Hidden = 0x4;
inline constexpr ChannelFlags Predefined = 0x100;
inline constexpr ChannelFlags ValueChannel = 0x200; ///< an output that a user means by "channel"
inline constexpr ChannelFlags Numeric = 0x400;
inline constexpr ChannelFlags Text = 0x800;
inline constexpr ChannelFlags Alarm = 0x1000;
inline constexpr ChannelFlags ErrorText = 0x2000;
inline constexpr ChannelFlags BitmapSelector = 0x4000;
inline constexpr ChannelFlags Internal = 0x8000; ///< of the display's own services
inline constexpr ChannelFlags Can = 0x10000;     ///< received by CAN, or computed from such a channel
inline constexpr ChannelFlags OnChange = 0x20000;
inline constexpr ChannelFlags Filter = 0x40000;
inline constexpr ChannelFlags Timer = 0x80000;
inline constexpr ChannelFlags Stateful = 0x100000; ///< the display remembers its value
inline constexpr ChannelFlags CanTransmit = 0x200000;
inline constexpr ChannelFlags Time = 0x400000;

/// Channels of these have no units.
inline constexpr ChannelFlags WithoutUnits = Text | Timer;
} // namespace ChannelFlag

inline bool isCanInput(ChannelFlags flags) {
    constexpr ChannelFlags both = ChannelFlag::InputItem | ChannelFlag::Can;
    return (flags & both) == both;
}

/// Computes the flags of a channel's item. Those that its input gives are of the input that it has now.
ChannelFlags computeChannelFlags(const SetupItem& channel);

/// Whether an item is received by CAN.
bool isCanItem(const SetupItem& item);
/// Whether items of a TID are measured or received.
bool isInputSourceTid(uint16_t tid);

/// Which channels a list has: bits of `FilterWord`, and the flags of which a channel needs at least one.
using ChannelFilterWord = uint32_t;

namespace FilterWord {
/// Without either of the first two, the list has outputs.
inline constexpr ChannelFilterWord Outputs = 0x1;
inline constexpr ChannelFilterWord Inputs = 0x2;
inline constexpr ChannelFilterWord WithHidden = 0x4;
inline constexpr ChannelFilterWord WithoutPredefined = 0x8;
inline constexpr ChannelFilterWord ValueChannels = 0x10;
} // namespace FilterWord

bool passesFilter(ChannelFilterWord filter, ChannelFlags flags);
