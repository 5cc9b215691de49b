#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/base/string_list.h"
#include "setup/channels/channel.h"
#include "setup/channels/log_sources.h"

class RecordTable;

/// How often the display logs a channel. Only what is measured or received has a rate: a channel that is
/// scaled or computed from such sources shares theirs with all others that are. One that reads anything else
/// is empty: it isn't logged, and takes no rate. Filters aren't logged.
class LoggerChannel {
  public:
    /// Of the other codes, the larger one is the slower rate.
    static constexpr uint8_t notLogged = notLoggedRate;
    /// No display logs less than once a second.
    static constexpr uint8_t slowestRate = 9;

    explicit LoggerChannel(Channel* channel = nullptr);

    /// All that a setup can log, in the order of its channels. None for a display without a logger.
    static std::vector<LoggerChannel> listAll(Setup& setup);

    explicit operator bool() const { return bool(channel); }
    /// Null for an empty one.
    Channel* getChannel() const { return channel.get(); }

    /// That of its slowest source.
    uint8_t rate() const;
    /// For all its sources, in one undo step.
    void setRate(uint8_t code) const;
    /// Whether the logger takes all that it is read from. It may have a rate also when it doesn't.
    bool isRecorded(const RecordTable& table) const;

    quor::String name() const;
    /// As files of rates call it: a text by the number behind it.
    quor::String storedName() const;

  private:
    quor::GuardedPtr<Channel> channel;
};

/// Takes the rates from those sources of a channel that the display can't log. Whether there were any.
bool endImpossibleLogging(const Channel& channel);
/// Ends the logging of everything.
void clearLogRates(Setup& setup);

struct LoggedChannel {
    LoggerChannel channel;
    uint8_t rate;
};

/// Those that are logged, the slowest first. Channels share sources: in this order, setting their rates again
/// gives each its own.
std::vector<LoggedChannel> listLogged(std::span<const LoggerChannel> channels);

struct LogRateChoice {
    uint8_t code;
    quor::String text;
};

/// The rates that a user can choose, from the fastest to the slowest, and last `LoggerChannel::notLogged`.
std::vector<LogRateChoice> logRateChoices();
