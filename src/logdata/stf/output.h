#pragma once

#include "logdata/stf/channel.h"

namespace qtr::stf {

/// A channel that a logger makes of an input or of another output, or computes. Those that an ECU's
/// definition adds to a log have no item.
class Output final : public Channel {
  public:
    using Channel::Channel;

    /// What feeds it; null for a computed one.
    const quor::RCPtr<Channel>& upstream() const { return feeding; }
    /// Shows the samples of another channel from now on, or none. That one isn't fed by this one.
    void setUpstream(quor::RCPtr<Channel> channel);

    /// Its item has a conversion that `info` lacks, since others show its samples. Saving leaves it there.
    bool keepsStoredSensor = false;

    Source* source() override { return feeding ? feeding->source() : nullptr; }

  private:
    quor::RCPtr<Channel> feeding;
};

} // namespace qtr::stf
