#pragma once

#include <atomic>
#include <unordered_set>
#include <vector>

#include "framework/base/rc_object.h"

namespace qtr {

class LogChannel;

/// Records which channels a channel is computed from (its sources), and whether it is up to date with them.
/// When a channel becomes out of date, so do all channels that are computed from it (its readers), even in
/// other logs. The hosts of their logs are notified. Thread-safe. The caller may hold any lock except that of
/// a host.
class ChannelLinks {
  public:
    using Channels = std::vector<quor::RCPtr<LogChannel>>;

    explicit ChannelLinks(const LogChannel& channel) : channel(channel) {}
    ~ChannelLinks() { unlink(); }

    /// How often the channel has been marked as out of date.
    int changeCount() const { return changes; }
    /// The `changeCount` for which the channel was last brought up to date.
    int generation() const { return followed; }
    bool isOutOfDate() const { return changes != followed; }

    /// Marks a new channel as out of date, without notifying anybody.
    void beginOutOfDate() { ++changes; }
    /// Marks the channel and its readers as out of date.
    void invalidate();
    /// Marks only the readers as out of date.
    void invalidateReaders();

    void setSources(const Channels& next);
    bool areSourcesUpToDate() const;
    /// True if the channel is out of date, and its `changeCount` is still this number.
    bool awaits(int changesFollowed) const { return changes == changesFollowed && isOutOfDate(); }
    /// Marks the channel as up to date if `awaits` is true for this number. Otherwise returns false.
    bool settle(int changesFollowed);
    void unlink();
    /// Waits until no other thread is notifying hosts. Such a thread may still use the data source of a
    /// closing channel.
    static void awaitNews();

  private:
    /// Call these two with the mutex of all links locked.
    void leaveSources();
    static void spread(std::vector<ChannelLinks*> reached);

    const LogChannel& channel;
    std::atomic<int> changes = 0, followed = 0;
    std::vector<ChannelLinks*> sources;
    std::unordered_set<ChannelLinks*> readers;
};

} // namespace qtr
