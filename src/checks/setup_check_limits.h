#pragma once

#include <optional>
#include <unordered_map>

#include "checks/channel_as_read.h"
#include "setup/channels/signal_numbers.h"
#include "setup/model/setup_check_algorithm.h"

struct ChannelLimits;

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

    void followInputs(const Item& reader);
    void writeInputUnits(const Item& reader, const quor::units::UnitID& taken);
    void followSentSignals(const Item& channel);
    struct Conversion {
        quor::units::UnitID shown, taken;
    };
    /// Returns the new units of the input, and the units that the reader keeps. Empty if nothing changes.
    std::optional<Conversion> unitsToKeep(const Item& reader, uint16_t number, const ChannelAsRead& now);

    void followReceivedNumbers(const Item& channel);
    void forgetRemovedReaders();

    ChannelsAsRead compared, computed;
    size_t knownAfterPurge = 0;
    std::unordered_map<Item, SignalScaling> received; // the keys are channels
};
