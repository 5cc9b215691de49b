#pragma once

#include <atomic>
#include <unordered_set>
#include <vector>

#include "framework/base/rc_object.h"

namespace qtr {

class LogChannel;

/// Which channels a channel is made of, and whether it is up to date with them. One that is out of date makes
/// all that are made of it so at once, whatever log they belong to, and their hosts hear that some have to be
/// compiled. Any thread may call, with any lock but that of a host.
class ChannelLinks {
  public:
    using Channels = std::vector<quor::RCPtr<LogChannel>>;

    explicit ChannelLinks(const LogChannel& channel) : channel(channel) {}
    ~ChannelLinks() { unlink(); }

    /// Counts what has made it out of date.
    int changeCount() const { return changes; }
    /// The changes that it has followed.
    int generation() const { return followed; }
    bool isOutOfDate() const { return changes != followed; }

    /// For a new one, of which nobody has to hear.
    void beginOutOfDate() { ++changes; }
    void invalidate();
    /// The same for what is made of it, alone.
    void invalidateReaders();

    /// From now on it is made of these.
    void setSources(const Channels& next);
    bool areSourcesUpToDate() const;
    /// Whether it is out of date by just so many changes.
    bool awaits(int changesFollowed) const { return changes == changesFollowed && isOutOfDate(); }
    /// It has followed them, and tells all that belongs to that. False when there are others by now.
    bool settle(int changesFollowed);
    void unlink();
    /// Returns once no thread uses the data source of a channel that it has found open.
    static void awaitNews();

  private:
    /// The lock of all links is held.
    void leaveSources();
    static void spread(std::vector<ChannelLinks*> reached);

    const LogChannel& channel;
    std::atomic<int> changes = 0, followed = 0;
    std::vector<ChannelLinks*> sources;
    std::unordered_set<ChannelLinks*> readers;
};

} // namespace qtr
