#pragma once

#include "logdata/channels/channel_links.h"

namespace qtr {

/// An attempt to bring a channel up to date. It has read the channel's settings.
class ChannelCompilation {
  public:
    virtual ~ChannelCompilation() = default;

    /// What the channel is made of.
    ChannelLinks::Channels sources;

    /// Called once the sources are up to date, unless the channel is made of itself. Settles its links for
    /// these changes, or leaves all as it was when there are others.
    virtual void finish(int changes, bool isMadeOfItself) = 0;
};

/// Brings channels up to date, each after those of its log that it is made of, and only once. What waits for
/// a channel of another log stays out of date: its host hears when that is ready. The log's own thread calls.
void compileInOrder(const ChannelLinks::Channels& channels);

} // namespace qtr
