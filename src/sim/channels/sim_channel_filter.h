#pragma once

#include <cstdint>
#include <set>

class Channel;
class SetupItem;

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
};
