#pragma once

#include <array>
#include <unordered_map>

#include "logdata/evaluation/math_channel.h"

namespace qtr {

class LogDataSource;

/// The channels of a data source, by where they come from.
struct ChannelLists {
    using Channel = quor::RCPtr<LogChannel>;
    using Channels = std::vector<Channel>;
    using MathChannels = std::vector<quor::RCPtr<MathChannel>>;

    Channels internal;                           ///< those that every log has
    Channels recorded, derived;                  ///< derived channels show the samples of maths channels
    MathChannels fileMaths;                      ///< maths channels in the file
    Channels proxies;                            ///< for channels that can be zeroed
    std::array<MathChannels, 3> maths;           ///< maths channels of the three lists that the host sets
    Channels external;                           ///< channels that were added by `addChannel`
    Channel distance;                            ///< null if the log has no distance
    quor::RCPtr<MathChannel> calculatedDistance; ///< null unless the distance is calculated
    MathLayers layers;                           ///< the layers that scripts can read

    /// Replaces the channels of an earlier file by those in the source's file. Call this with the source
    /// locked exclusively.
    void populate(LogDataSource& source);
};

/// The channels at one moment, with indexes to find them. This object never changes.
struct ChannelsState : ChannelLists {
    struct HashOfId {
        size_t operator()(const quor::Uuid& id) const;
    };

    explicit ChannelsState(ChannelLists lists = {});

    Channels all;
    Channel finest; ///< the uncalculated channel with the finest time steps; may be null
    std::unordered_map<quor::String, Channel> byName;       ///< the first one in `all` with each name
    std::unordered_map<quor::Uuid, Channel, HashOfId> byId; ///< the last one in `all` with each id

    /// Returns all names that `find` accepts, sorted without regard to case. This takes a while.
    std::vector<quor::String> names() const;

    // These return null if they find no channel.

    /// Finds a channel by its exact name or its `idText`.
    Channel find(const quor::String& name) const;
    Channel findById(const quor::Uuid& id) const;
    /// Finds the channel with the first of these names that exists. Ignores case.
    Channel findFirst(const std::vector<quor::String>& candidates) const;
};

} // namespace qtr
