#pragma once

#include <array>
#include <map>

#include "logdata/channels/math_channel.h"

namespace qtr {

/// The channels of a data source at one moment. Once it is published, nobody changes it.
struct ChannelsState {
    using Channel = quor::RCPtr<LogChannel>;
    using Channels = std::vector<Channel>;
    using MathChannels = std::vector<quor::RCPtr<MathChannel>>;

    Channels internal;                           ///< those that every log has
    Channels recorded, derived;                  ///< the latter from maths channels
    MathChannels fileMaths;                      ///< those that the file holds
    Channels proxies;                            ///< for channels that can be zeroed
    std::array<MathChannels, 3> maths;           ///< three lists of definitions that the host hands over
    Channels external;                           ///< those that others have added
    Channel distance;                            ///< null without one
    quor::RCPtr<MathChannel> calculatedDistance; ///< null unless the distance is calculated
    MathLayers layers;                           ///< what scripts can read beside this log

    // What `rebuild` finds.

    Channels all;
    /// By their names, of which the first in `all` wins, and by their `idText`, of which the last wins.
    std::map<quor::String, Channel> byName;
    std::map<quor::Uuid, Channel> byId;
    std::vector<quor::String> names; ///< all that `byName` has, sorted whatever their case

    /// Makes the channels that the source's file tells of, in place of those of an earlier file. The source's
    /// lock is held.
    void populate(LogDataSource& source);
    /// To be called after every change.
    void rebuild();

    // These answer null where there is none.

    Channel find(const quor::String& name) const;
    Channel findById(const quor::Uuid& id) const;
    /// By the first of these names that there is, whatever its case.
    Channel findFirst(const std::vector<quor::String>& candidates) const;
};

} // namespace qtr
