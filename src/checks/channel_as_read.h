#pragma once

#include <map>
#include <optional>
#include <utility>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

/// A channel as one of its readers has it. Checks compare it with how it was the last time.
struct ChannelAsRead {
    quor::String name;
    quor::units::UnitID shown = {};    ///< none while the channel has none
    quor::units::UnitID made = {};     ///< of the number that comes, before it is converted for the display
    quor::RCPtr<SetupItem> maker = {}; ///< of that number: the channel, or what it passes on
    bool isMeasured = false;           ///< the channel only passes on an input of the display
    quor::units::UnitID taken = {};    ///< in which a reader that computes takes it
};

/// By readers and the numbers of their references.
using ChannelsAsRead = std::map<std::pair<quor::RCPtr<SetupItem>, uint16_t>, ChannelAsRead>;

/// In the units in which the channel is shown. Nothing without a channel.
std::optional<ChannelAsRead> readChannel(const quor::RCPtr<SetupItem>& reader, uint16_t number);
/// Returns what the reader had the last time, and notes what it has now: of a missing channel, the name.
std::optional<ChannelAsRead> noteChannel(ChannelsAsRead& known, const quor::RCPtr<SetupItem>& reader,
                                         uint16_t number, const std::optional<ChannelAsRead>& now);

struct LimitUnits {
    quor::units::UnitID former, now;
};
/// A limit is in the units in which its channel is shown. While that has none, it is the number that the
/// channel gives. While the channel is missing, it stays as it was. `written` are the units that stand beside
/// the limit.
LimitUnits unitsOfLimit(const std::optional<ChannelAsRead>& last, const std::optional<ChannelAsRead>& now,
                        const quor::units::UnitID& written);
