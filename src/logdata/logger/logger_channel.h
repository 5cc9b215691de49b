#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "setup/channels/channel.h"

/// How often the display logs a channel. Rates are kept by what is measured or received: a channel that is
/// scaled or computed from such sources has theirs. Any other one is empty: it isn't logged, and takes no
/// rate.
class LoggerChannel {
  public:
    /// Of the other codes, the larger one is the slower rate.
    static constexpr uint8_t notLogged = 255;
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

    quor::String name() const;
    /// As files of rates call it: a text by the number behind it.
    quor::String storedName() const;

  private:
    /// Each once; none when one of the ways from the channel ends elsewhere.
    std::vector<quor::RCPtr<SetupItem>> sources() const;

    quor::GuardedPtr<Channel> channel;
};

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
