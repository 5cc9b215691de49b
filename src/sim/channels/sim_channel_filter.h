#pragma once

#include <cstdint>
#include <set>

#include "setup/model/setup_item.h"

class Channel;

/// Which channels the simulator lists, of those that can be given a value.
struct SimChannelFilter {
    bool showPredefined = true;
    bool showUsedOnly = true; ///< those that a gauge shows
    bool showWatchedOnly = false;
    std::set<uint16_t> pages = {}; ///< whose gauges count; empty for all
    bool acceptPageZero = true;    ///< the page whose gauges are on all screens counts, too
    bool directUseOnly = false;    ///< a gauge with what is computed from the channel doesn't count

    bool accepts(Channel& channel) const;

  private:
    bool isShown(const SetupItem& channel) const;
    /// Whether it is shown, or something that depends on it.
    bool isNeeded(const quor::RCPtr<SetupItem>& channel) const;
};
