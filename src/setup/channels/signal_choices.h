#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "framework/base/string.h"
#include "setup/channels/channel_units.h"
#include "setup/model/setup_item.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

/// What the numbers of a received channel mean, which may show texts for them.
struct ReceivedNumbers {
    std::pair<double, double> scaling{1, 0}; ///< factor and offset
    std::map<uint64_t, quor::String> texts;
};

/// What the user gave received signals, and no database tells: their channels' names, log rates, units,
/// filters and waveforms, initial values, comments. Signals that are replaced leave it to the next ones. Of
/// those that only go, the settings of their port keep it until a database brings them back.
///
/// It is known by the names of the channels, by which gauges and conditions know them, too. Whatever writes
/// to the setup belongs to the caller's step.
class SignalChoices {
  public:
    using Item = quor::RCPtr<SetupItem>;

    /// Knows what the setup keeps, first of all that of a port.
    SignalChoices(Setup& setup, uint32_t port);

    /// Adds what an item has that is about to go: a channel, or the source that it reads.
    void note(const quor::String& name, const Item& item);
    /// A signal goes on under another name than its channel had.
    void rename(const quor::String& former, const quor::String& name);

    std::optional<ReceivedNumbers> numbers(const quor::String& name) const;
    /// Of the number behind a text, which others read by it; empty for the usual one.
    quor::String numberName(const quor::String& name) const;
    /// How often the message is expected, in milliseconds; 0 when nobody knows.
    uint64_t messageRate(const quor::String& name) const;

    void giveToSource(const quor::String& name, SetupItem& source) const;
    /// The channel has its units, and reads its source.
    void giveToChannel(const quor::String& name, const Item& channel) const;

    /// Gives a received channel, which the user has just called as one that went, what the setup keeps of
    /// that one, as those who read it find the channel by the name. What it was given itself stays, and so
    /// does its conversion.
    static void giveBack(const Item& channel);

    /// Has the port keep what was noted of those that haven't come back, and drops what has. What it kept of
    /// earlier ones is dropped when it has other signals for the second time.
    void keep(
        const std::function<bool(const quor::String& name)>& isBack = [](const auto&) { return false; },
        bool hasOtherSignals = true);

    /// The signals of which a setup keeps something, first of all those of a port. Such an item has the name
    /// of the channel, and of its source the identifiers; "Name:Value" is its VID_DISPLAY_NAME when the user
    /// chose the name.
    static std::vector<Item> keptSignals(const Setup& setup, uint32_t port);
    static void forgetLogRates(Setup& setup);

  private:
    SetupItemAdaptor find(const quor::String& name) const;

    Setup& setup;
    const uint32_t port;
    Velmora5::Session store; // of what was noted
    std::map<quor::String, SetupItemAdaptor> noted;
    std::unordered_map<quor::String, SetupItemAdaptor> kept;
    std::unordered_set<quor::String> renamed;
};
