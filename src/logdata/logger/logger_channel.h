#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/base/string_list.h"
#include "setup/channels/channel.h"

class RecordTable;

/// How often the display logs a channel. It logs what is measured or received, each of these sources as often
/// as the fastest of the channels that need it; each channel keeps the rate that the user gave it. One that
/// isn't scaled or computed from such sources is empty: it isn't logged, and takes no rate. Filters aren't
/// logged.
class LoggerChannel {
  public:
    /// Of the other codes, the larger one is the slower rate.
    static constexpr uint8_t notLogged = 255;
    /// No display logs less than once a second.
    static constexpr uint8_t slowestRate = 9;

    explicit LoggerChannel(Channel* channel = nullptr);

    /// All that a setup can log, in the order of its channels. None for a display without a logger.
    static std::vector<LoggerChannel> listAll(Setup& setup);
    /// The user's channels that aren't among them.
    static quor::StringList namesOfOthers(Setup& setup, std::span<const LoggerChannel> listed);

    explicit operator bool() const { return bool(channel); }
    /// Null for an empty one.
    Channel* getChannel() const { return channel.get(); }

    /// Of a computed channel the one that it was given, of all others that of the slowest source.
    uint8_t rate() const;
    /// Also for all logged channels that are scaled from the same source. One undo step.
    void setRate(uint8_t code) const;
    /// Whether it needs a formula: a log holds what that reads, and not the channel.
    bool isComputed() const;
    /// The computed channel for whose sake it is logged at its rate; null when that is the user's choice.
    Channel* findCause() const;
    /// What it is scaled from: all channels that are share one rate. Null for a computed one.
    quor::RCPtr<SetupItem> findSource() const;
    /// Whether the logger takes all that it is read from. It may have a rate also when it doesn't.
    bool isRecorded(const RecordTable& table) const;

    quor::String name() const;
    /// As files of rates call it: a text by the number behind it.
    quor::String storedName() const;

  private:
    quor::GuardedPtr<Channel> channel;
};

/// Has the display log the sources of these channels, and those sources themselves, as often as is needed
/// now.
void updateLoggedSources(std::span<const quor::RCPtr<SetupItem>> channels);
/// For a setup in which only sources have rates: gives these to the channels that are read from them.
void adoptSourceRates(Setup& setup);
/// Ends the logging of everything.
void clearLogRates(Setup& setup);

struct LoggedChannel {
    LoggerChannel channel;
    uint8_t rate;
};

/// Those that are logged for their own sake, the slowest first. Channels share sources: in this order,
/// setting their rates again gives each its own, also in programs that set those of the sources alone.
std::vector<LoggedChannel> listLogged(std::span<const LoggerChannel> channels);

struct LogRateChoice {
    uint8_t code;
    quor::String text;
};

/// The rates that a user can choose, from the fastest to the slowest, and last `LoggerChannel::notLogged`.
std::vector<LogRateChoice> logRateChoices();
