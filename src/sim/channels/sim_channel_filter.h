#pragma once

#include <cstdint>
#include <set>

#include "setup/model/setup_item.h"

class Channel;

/// Selects the channels that the simulator lists, among those that can get a value.
struct SimChannelFilter {
    bool showPredefined = true;
    bool showUsedOnly = true; ///< only those that a gauge shows
    bool showWatchedOnly = false;
    std::set<uint16_t> pages = {}; ///< only the gauges on these pages count; empty for all pages
    bool acceptPageZero = true;    ///< the hidden gauges on page 0 count, too
    bool directUseOnly = false;    ///< gauges don't count if they only show values computed from the channel

    bool accepts(Channel& channel) const;

  private:
    bool isShown(const SetupItem& channel) const;
    /// True if a gauge shows the channel, or another channel that depends on it.
    bool isNeeded(const quor::RCPtr<SetupItem>& channel) const;
};
