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
    Channels recorded, derived;                  ///< the latter from maths channels
    MathChannels fileMaths;                      ///< those that the file holds
    Channels proxies;                            ///< for channels that can be zeroed
    std::array<MathChannels, 3> maths;           ///< three lists of definitions that the host hands over
    Channels external;                           ///< those that others have added
    Channel distance;                            ///< null without one
    quor::RCPtr<MathChannel> calculatedDistance; ///< null unless the distance is calculated
    MathLayers layers;                           ///< what scripts can read beside this log

    /// Makes the channels that the source's file tells of, in place of those of an earlier file. The source's
    /// lock is held.
    void populate(LogDataSource& source);
};

/// The same at one moment, for others to find channels in. Nobody changes it.
struct ChannelsState : ChannelLists {
    struct HashOfId {
        size_t operator()(const quor::Uuid& id) const;
    };

    explicit ChannelsState(ChannelLists lists = {});

    Channels all;
    Channel finest; ///< the recorded one that tells time best; null without one
    std::unordered_map<quor::String, Channel> byName;       ///< the first in `all` wins
    std::unordered_map<quor::Uuid, Channel, HashOfId> byId; ///< the last wins

    /// By which `find` finds them all, sorted whatever their case. It takes a while.
    std::vector<quor::String> names() const;

    // These answer null where there is none.

    /// By its exact name or its `idText`.
    Channel find(const quor::String& name) const;
    Channel findById(const quor::Uuid& id) const;
    /// By the first of these names that there is, whatever its case.
    Channel findFirst(const std::vector<quor::String>& candidates) const;
};

} // namespace qtr
