#pragma once

#include <optional>
#include <unordered_map>

#include "framework/units/unit_id.h"
#include "framework/units/unit_scaling.h"
#include "setup/channels/signal_numbers.h"
#include "setup/model/setup_item.h"

/// The number that a channel computes: its units, and how it is made of the number in a CAN frame.
struct ChannelNumber {
    quor::units::UnitID units;
    std::optional<SignalScaling> scaling;

    bool operator==(const ChannelNumber&) const = default;
};

/// Finds the channels whose numbers have changed since the last run of a check.
class ChangedNumbers {
  public:
    /// Begins a run that looks at these channels.
    void follow(const std::vector<quor::RCPtr<SetupItem>>& channels);
    /// Notes that a channel has got other units in this run. The next run finds the change, too.
    void noteUnits(const quor::RCPtr<SetupItem>& channel);
    /// Returns the number before the change; nothing if it hasn't changed.
    std::optional<ChannelNumber> before(const quor::RCPtr<SetupItem>& channel) const;

  private:
    std::unordered_map<quor::RCPtr<SetupItem>, ChannelNumber> known, former;
    size_t countAfterPurge = 0;
};

/// How an item reads a channel.
struct ChannelAsRead {
    quor::units::UnitID shown;      ///< the units in which it is shown; empty if it has none
    quor::units::UnitID made;       ///< the units of the number before it is converted for the display
    quor::units::UnitID madeBefore; ///< the same before the last change
    bool isSameNumber = true;       ///< false if the factor of a signal has changed
    bool isPassedOn = false;        ///< the channel has the units of its input

    /// Returns the units of a number that an item keeps for this channel. They may be a text of an earlier
    /// import, such as "Psi", which means a unit once the channel has one of the same quantity.
    quor::units::UnitID meaningOf(const quor::units::UnitID& label) const;
};

/// Returns the channel behind the reader's reference.
std::optional<ChannelAsRead> readChannel(const quor::RCPtr<SetupItem>& reader, uint16_t number,
                                         const ChangedNumbers& changes);

/// The units of a limit before and after a change of its channel. The limit has to be converted by `scaling`.
struct LimitUnits {
    quor::units::UnitID former, now;
    quor::units::UnitScaling scaling = {};
};
/// Compares a limit in the units `label` with its channel. `reference` leads to the channel, and remembers
/// whether the limit waits for it.
LimitUnits followUnits(SetupItem& reference, const std::optional<ChannelAsRead>& now,
                       const quor::units::UnitID& label);
