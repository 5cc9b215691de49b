#pragma once

#include <functional>
#include <optional>
#include <set>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "framework/units/unit_id.h"
#include "setup/channels/signal_numbers.h"
#include "setup/model/setup_check_algorithm.h"

class SetupItemAdaptor;
struct ChannelLimits;

/// Keeps what is compared with a channel, drawn over its values or sent of it the same when the channel gets
/// other units: 110 °C become 230 °F. Logic channels store the units of their limits, and follow by their own
/// check. Tells which limits were chosen by a text that has another number now.
class SetupCheckLimits final : public SetupCheckAlgorithm {
  public:
    using SetupCheckAlgorithm::SetupCheckAlgorithm;

    void run() override;

  private:
    /// What a reader had the last time. Another channel brings other numbers.
    struct Known {
        quor::String channel;
        quor::units::UnitID units;
        quor::String warning = {}; ///< that they are others now
    };

    /// How the user wanted a number shown, in which units, and what the program made of it since.
    struct Format {
        quor::String typed;
        quor::units::UnitID units;
        quor::String made;
    };

    /// In which units the numbers of a reader are, and in which its channel comes now.
    struct Change {
        quor::units::UnitID label; ///< none unless the reference told them
        quor::units::UnitID now;
    };
    /// Takes the label.
    Change readUnits(const SetupItemAdaptor& reference, const Item& channel,
                     const quor::units::UnitID& shown);

    /// It may come back in other units, also after the setup was closed.
    void waitForChannel(const Item& reader, const SetupItemAdaptor& reference);

    void follow(const Item& owner);
    void followLimits(SetupItem& owner, const ChannelLimits& limits);
    void followGauge(SetupItem& owner, const ChannelLimits& limits, const quor::units::UnitID& former,
                     const quor::units::UnitID& now);
    void tellOfShownUnits(const Item& reader, const ChannelLimits& shown);
    void tellOfGauge(const Item& gauge, const quor::units::UnitID& former, const quor::units::UnitID& now,
                     bool hasOtherFormat);
    void tellOfOtherNumbers(const Item& reader, const quor::String& channel,
                            const quor::units::UnitID& former, const quor::units::UnitID& now,
                            bool hasOtherFormat = false);
    /// When they went back into units that the list tells as gone.
    void takeBackOtherNumbers(const Item& reader, const quor::String& channel,
                              const quor::units::UnitID& last, const quor::units::UnitID& label);
    /// Whether the list tells that they come in these units now.
    bool isToldOfNumbers(const Item& reader, const quor::String& channel,
                         const quor::units::UnitID& units) const;
    /// Also when the reader takes the channel in several places.
    using Tell = std::function<quor::String(const quor::String& from, const quor::String& to)>;
    void tellOnce(const Tell& tell, const quor::String& from, const quor::String& to, const Item& reader);
    void warnOfInputs(const Item& reader);
    bool isListed(const quor::String& warning) const;
    /// As long as it comes in other units than at first.
    void warnOfInput(const Item& reader, uint16_t number);
    void followReceivedNumbers(const Item& channel);
    void followSentSignals(const Item& channel);
    void followMessages(const Item& notification);
    quor::String fittingFormat(const Item& holder, const quor::String& present,
                               const quor::units::UnitID& former, const quor::units::UnitID& now);
    bool fitFormat(const Item& gauge, const quor::units::UnitID& former, const quor::units::UnitID& now);
    /// The units that a reader's numbers are in, if those are others now.
    std::optional<quor::units::UnitID> noteUnits(const Item& reader, const Known& now,
                                                 const quor::units::UnitID& label = {});
    void forgetRemovedReaders();

    std::unordered_map<Item, Known> known; // by references, filters, and signals that are sent
    size_t knownAfterPurge = 0;
    std::unordered_map<Item, SignalScaling> received; // by channels
    /// By what holds numbers: these, and how they were typed before their channel last lost its factor.
    std::unordered_map<Item, std::pair<std::vector<std::optional<double>>, SignalScaling>> typedBefore;
    std::unordered_map<Item, Format> formats; // by gauges, and messages of notifications
    std::set<std::tuple<quor::String, quor::String, quor::String>> toldChanges; ///< in this run
};
