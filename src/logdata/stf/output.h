#pragma once

#include "logdata/stf/channel.h"

namespace qtr::stf {

/// A channel that a logger makes of an input or of another output, or computes. Those that an ECU's
/// definition adds to a log have no item.
class Output final : public Channel {
  public:
    using Channel::Channel;

    /// What feeds it; null for a computed one. The chain never comes back to its start.
    quor::RCPtr<Channel> upstream;
    /// Its item has a conversion that `info` lacks, since others show its samples. Saving leaves it there.
    bool keepsStoredSensor = false;

    Source* source() override { return upstream ? upstream->source() : nullptr; }
};

} // namespace qtr::stf
