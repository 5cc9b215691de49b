#pragma once

#include "logdata/channels/channel_links.h"

namespace qtr {

/// One attempt to bring a channel up to date. It uses the settings that the channel had when the attempt
/// began.
class ChannelCompilation {
  public:
    virtual ~ChannelCompilation() = default;

    /// The channels that the channel is computed from.
    ChannelLinks::Channels sources;

    /// Completes the attempt. The sources are up to date by then, unless the channel depends on itself. If
    /// the channel's change count isn't `changes` any more, the channel stays out of date.
    virtual void finish(int changes, bool isMadeOfItself) = 0;
};

/// Brings channels up to date, each after its sources in the same log. A channel with an outdated source in
/// another log stays out of date. Call this on the log's own thread.
void compileInOrder(const ChannelLinks::Channels& channels);

} // namespace qtr
