#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "setup/model/setup_item.h"

// Functions for the references between channels. None is recursive, as chains of references can be long.

/// Finds channels that are computed from themselves, directly or by way of other channels.
class ChannelLoops {
  public:
    using Items = std::vector<quor::RCPtr<SetupItem>>;

    /// Finds the loops whose channels are all in the list.
    explicit ChannelLoops(const Items& channels) { findAmong(channels); }

    bool contains(const SetupItem& channel) const { return loops.contains(&channel); }
    /// Returns the inputs of the channel that lead back to it.
    Items circularInputs(const SetupItem& channel) const;
    /// Searches again for loops around a channel that has lost references.
    void update(const SetupItem& channel);

  private:
    void findAmong(const Items& channels);

    /// All channels of a loop share one list.
    std::unordered_map<const SetupItem*, std::shared_ptr<const Items>> loops;
};

/// True if the item is a monitor gauge: a hidden gauge that only makes the display compute its channel.
bool isMonitorGauge(const SetupItem& item);
/// True if anything shows or reads the channel, apart from monitor gauges and events that act on it.
bool isUsed(const SetupItem& channel);
/// True for a filter or conversion that nothing uses. A monitor gauge doesn't count.
bool isUnreferencedModifier(const SetupItem& item);
/// Returns the visible item that a hidden channel belongs to. Any other item is returned itself.
quor::RCPtr<SetupItem> findOwningChannel(const quor::RCPtr<SetupItem>& item);
/// Returns the item to mention in messages about a channel.
quor::RCPtr<SetupItem> findShownItem(const quor::RCPtr<SetupItem>& channel);
/// Returns the name for messages, without the program's suffixes.
quor::String itemDisplayName(const SetupItem& item);
