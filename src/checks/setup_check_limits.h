#pragma once

#include <optional>

#include "checks/channel_as_read.h"
#include "setup/model/setup_check_algorithm.h"

struct ChannelLimits;

/// Notes in which units the numbers of a saved setup are, before anything in it is kept up to date. Setups of
/// earlier versions don't tell.
void noteSavedUnits(Setup& setup);

/// Ensures that a change of units doesn't change results. Limits and scales are converted: 110 °C become 230
/// °F. Items that calculate with a channel continue to read it in the former units.
class SetupCheckLimits final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    void follow(const Item& owner);
    void followLimits(SetupItem& owner, const ChannelLimits& limits);
    void convertLimits(SetupItem& owner, const ChannelLimits& limits, const LimitUnits& units);
    void reportLimits(SetupItem& owner, const ChannelLimits& limits, const quor::String& before,
                      const quor::String& after);

    void followInputs(const Item& reader);
    void writeInputUnits(const Item& reader, const quor::units::UnitID& taken);
    void followSentSignals(const Item& channel);
    struct Conversion {
        quor::units::UnitID shown, taken;
    };
    /// Returns the new units of the input, and the units that the reader keeps. Empty if nothing changes.
    /// `label` are the units in which the input was shown before, and `taken` the reader's own input units.
    std::optional<Conversion> unitsToKeep(const std::optional<quor::units::UnitID>& label,
                                          const quor::units::UnitID& taken, const ChannelAsRead& now) const;

    void followReceivedNumbers(const Item& channel);

    ChangedNumbers changes;
};
