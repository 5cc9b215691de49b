#pragma once

#include <map>
#include <optional>
#include <utility>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

/// How an item reads a channel. Checks compare this with their last run.
struct ChannelAsRead {
    quor::String name;
    quor::units::UnitID shown = {};    ///< the units in which it is shown; empty if it has none
    quor::units::UnitID made = {};     ///< the units in which `maker` computes the channel's number
    quor::RCPtr<SetupItem> maker = {}; ///< the channel that computes the number
    bool isMeasured = false;           ///< the number comes from a predefined channel
    quor::units::UnitID taken = {};    ///< the units in which the reader calculates
};

/// The keys are the readers and the numbers of their references.
using ChannelsAsRead = std::map<std::pair<quor::RCPtr<SetupItem>, uint16_t>, ChannelAsRead>;

/// Returns the channel behind the reader's reference, with an empty `taken`.
std::optional<ChannelAsRead> readChannel(const quor::RCPtr<SetupItem>& reader, uint16_t number);
/// Stores the present channel of a reader, and returns the channel that was stored before.
std::optional<ChannelAsRead> noteChannel(ChannelsAsRead& known, const quor::RCPtr<SetupItem>& reader,
                                         uint16_t number, const std::optional<ChannelAsRead>& now);

struct LimitUnits {
    quor::units::UnitID former, now;
};
/// Returns the former and the present units of a limit. `written` are the units stored with the limit.
LimitUnits unitsOfLimit(const std::optional<ChannelAsRead>& last, const std::optional<ChannelAsRead>& now,
                        const quor::units::UnitID& written);
