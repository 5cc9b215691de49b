#pragma once

#include <unordered_map>
#include <vector>

#include "can/database/signal_database.h"
#include "setup/model/setup_item.h"

/// Knows which channels of a port an earlier import has made of the signals that come now: by their messages
/// and their names in the database, which their sources keep. The message may have another identifier now,
/// two signals may have one name, and the user may have renamed a channel. A signal that has another name in
/// the database is known by its place and its scaling, where only one can be meant.
///
/// Older setups lack those names. There a renamed channel is told by its place in the frame.
///
/// Signals that were cleared, of which the setup keeps something, are known in the same way.
class FormerSignals {
  public:
    using NamedSignal = std::pair<const sdb::Signal*, quor::String>;

    FormerSignals() = default;
    /// Secret messages have secret identifiers.
    FormerSignals(const Setup& setup, uint32_t port, const std::vector<NamedSignal>& signals, bool areSecret);

    /// The name of a signal's channel; null for one that is new.
    const quor::String* find(const sdb::Signal* signal) const;
    /// What the database called it before; null where it still does.
    const quor::String* formerName(const sdb::Signal* signal) const;
    /// Whether a channel of that name waits for its signal, which no other one may replace.
    bool isAwaited(const quor::String& name) const { return awaited.contains(name); }
    bool isRenamed(const quor::String& name) const;
    /// The channel that a signal had when it was cleared; null for one that the port has.
    const quor::String* findCleared(const sdb::Signal* signal) const;
    /// Makes a signal a new one.
    void forget(const sdb::Signal* signal);
    /// The sources of signals that aren't in the database any more.
    const std::vector<quor::RCPtr<SetupItem>>& gone() const { return goneSources; }
    /// The sources of messages that none of the signals comes in.
    const std::vector<quor::RCPtr<SetupItem>>& ofOtherMessages() const { return otherSources; }

    /// Has the next import know the signal of a source. The names of secret messages aren't kept.
    void keepIdentity(SetupItem& source, const sdb::Signal& signal, bool isSecret) const;
    /// The database's name of the message in which a source comes; empty when it isn't known.
    static quor::String messageOf(const SetupItem& source);
    /// Whether a source is known to come in a message of another name than the signal.
    static bool isOfOtherMessage(const SetupItem& source, const sdb::Signal& signal);
    /// Whether the channel that reads a source isn't called as the signal.
    static bool isNamedByUser(const SetupItem& source);
    /// The channel that reads a source, as far as the source's name tells.
    static quor::String channelNameOf(const SetupItem& source);

  private:
    struct Known {
        quor::String channel, identity;
        quor::String formerName; ///< when it has another one now
        bool isCleared = false;
    };

    void match(const Setup& setup, const std::vector<quor::RCPtr<SetupItem>>& sources,
               const std::vector<NamedSignal>& signals, bool areSecret);

    std::unordered_map<const sdb::Signal*, Known> known;
    std::unordered_map<quor::String, bool> awaited; // whether it isn't called as its signal
    std::vector<quor::RCPtr<SetupItem>> goneSources, otherSources;
};
