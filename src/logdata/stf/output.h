#pragma once

#include "logdata/stf/channel.h"

namespace qtr::stf {

/// A channel that a logger derives from an input or from another output, or that it computes. Outputs that an
/// ECU's definition adds to a log have no item.
class Output final : public Channel {
  public:
    using Channel::Channel;

    /// Returns the channel that this output is derived from; null if computed.
    const quor::RCPtr<Channel>& upstream() const { return feeding; }
    /// Derives this output from another channel, or from none. The other channel must not be derived from
    /// this output.
    void setUpstream(quor::RCPtr<Channel> channel);

    /// True if saving keeps the item's sensor, although `info` has none.
    bool keepsStoredSensor = false;

    Source* source() override { return feeding ? feeding->source() : nullptr; }

  private:
    quor::RCPtr<Channel> feeding;
};

} // namespace qtr::stf
