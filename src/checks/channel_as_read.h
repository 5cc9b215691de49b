#pragma once

#include <map>
#include <optional>
#include <utility>

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

/// A channel's properties as one item reads them. Checks compare them with those of their last run.
struct ChannelAsRead {
    quor::String name;
    quor::units::UnitID shown = {};    ///< the units in which it is shown; empty if it has none
    quor::units::UnitID made = {};     ///< the units in which `maker` computes the number
    quor::RCPtr<SetupItem> maker = {}; ///< the channel that computes the number; may be an input of this one
    bool isMeasured = false;           ///< the channel only passes on a predefined one
    quor::units::UnitID taken = {};    ///< the units in which a reader calculates with it
};

/// The keys are the readers and the numbers of their references.
using ChannelsAsRead = std::map<std::pair<quor::RCPtr<SetupItem>, uint16_t>, ChannelAsRead>;

/// Returns the channel behind the reader's reference, without `taken`. Empty if there is none.
std::optional<ChannelAsRead> readChannel(const quor::RCPtr<SetupItem>& reader, uint16_t number);
/// Stores the present channel of a reader, and returns the channel that was stored before. If the channel is
/// missing, only its name is stored.
std::optional<ChannelAsRead> noteChannel(ChannelsAsRead& known, const quor::RCPtr<SetupItem>& reader,
                                         uint16_t number, const std::optional<ChannelAsRead>& now);

struct LimitUnits {
    quor::units::UnitID former, now;
};
/// Returns the former and the present units of a limit. A limit has the units in which its channel is shown.
/// If the channel has no units, the limit applies to the channel's unconverted number. If the channel is
/// missing, the limit keeps its units. `written` are the units that are stored with the limit.
LimitUnits unitsOfLimit(const std::optional<ChannelAsRead>& last, const std::optional<ChannelAsRead>& now,
                        const quor::units::UnitID& written);
