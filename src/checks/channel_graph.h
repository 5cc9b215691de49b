#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "setup/model/setup_item.h"

// Who reads whom among a setup's channels. Nothing here recurses, however long a chain is.

/// Knows which channels are computed from themselves, by references of any number.
class ChannelLoops {
  public:
    using Items = std::vector<quor::RCPtr<SetupItem>>;

    /// Finds the loops of which all channels are in the list, in time proportional to it and its references.
    explicit ChannelLoops(const Items& channels) { findAmong(channels); }

    bool contains(const SetupItem& channel) const { return loops.contains(&channel); }
    /// What the channel reads that leads back to it, each once, in the order of its references.
    Items circularInputs(const SetupItem& channel) const;
    /// Looks again at the channels around one that has lost references.
    void update(const SetupItem& channel);

  private:
    void findAmong(const Items& channels);

    /// All that can reach one another share a list.
    std::unordered_map<const SetupItem*, std::shared_ptr<const Items>> loops;
};

/// Whether it is a gauge that only keeps its channel on the display.
bool isLogEntry(const SetupItem& item);
/// Whether anything shows or reads a channel. What the driver does to it doesn't count.
bool isUsed(const SetupItem& channel);
/// Whether it is a stage that nothing uses but such a gauge.
bool isUnreferencedModifier(const SetupItem& item);
/// What a hidden channel serves, as far as the user can see it. Any other item is its own owner.
quor::RCPtr<SetupItem> findOwningChannel(const quor::RCPtr<SetupItem>& item);
/// What messages about a channel name and lead to: for a stage, what it serves.
quor::RCPtr<SetupItem> findShownItem(const quor::RCPtr<SetupItem>& channel);
/// As messages call it: a channel without the program's suffixes.
quor::String itemDisplayName(const SetupItem& item);
