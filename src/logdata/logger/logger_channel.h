#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/base/string_list.h"
#include "setup/channels/channel.h"
#include "setup/channels/log_sources.h"

class RecordTable;

/// A channel, and how often the display logs it. Only sources have a rate: values that are measured or
/// received. All channels that read a source share its rate. If a channel can't be logged, the LoggerChannel
/// is empty.
class LoggerChannel {
  public:
    /// The code for no rate. Of the other codes, a larger one stands for a slower rate.
    static constexpr uint8_t notLogged = notLoggedRate;
    /// The code of the slowest rate, which is once a second.
    static constexpr uint8_t slowestRate = 9;

    explicit LoggerChannel(Channel* channel = nullptr);

    /// Returns all channels that a setup can log. Empty for a display without a logger.
    static std::vector<LoggerChannel> listAll(Setup& setup);

    explicit operator bool() const { return bool(channel); }
    /// Null if this is empty.
    Channel* getChannel() const { return channel.get(); }

    /// Returns the rate of the slowest source.
    uint8_t rate() const;
    /// Sets the rate of all sources of the channel, in one undo step.
    void setRate(uint8_t code) const;
    /// False if the logger leaves out one of the channel's sources, although that source has a rate.
    bool isRecorded(const RecordTable& table) const;

    quor::String name() const;
    /// Returns the name for a LoggerSetupFile.
    quor::String storedName() const;

  private:
    quor::GuardedPtr<Channel> channel;
};

/// Removes the rates of a channel's sources that can't be logged. Returns true if a rate was removed.
bool endImpossibleLogging(const Channel& channel);
/// Removes the log rates of all channels.
void clearLogRates(Setup& setup);

struct LoggedChannel {
    LoggerChannel channel;
    uint8_t rate;
};

/// Returns the channels that are logged, the slowest first. Setting the rates again in this order restores
/// them, even if channels share sources.
std::vector<LoggedChannel> listLogged(std::span<const LoggerChannel> channels);

struct LogRateChoice {
    uint8_t code;
    quor::String text;
};

/// Returns the rates that a user can choose, from the fastest to the slowest, followed by
/// `LoggerChannel::notLogged`.
std::vector<LogRateChoice> logRateChoices();
