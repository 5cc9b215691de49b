/*
 * Decides which channels a list in the simulator shows. The simple conditions come first; if only
 * used channels are wanted, a search for gauges follows. It runs backwards along references, from
 * a channel to the outputs that read it, and ends at the first one shown by a gauge on an accepted
 * page.
 */
#include "sim/channels/sim_channel_filter.h"

#include <algorithm>
#include <unordered_set>

#include "setup/channels/channel_values.h"
#include "setup/channels/unified_channel.h"
#include "setup/store/ids.h"
#include "sim/channels/sim_channel.h"

namespace {

using Item = quor::RCPtr<SetupItem>;

/// Returns the channels whose values, conditions or messages depend on an item.
std::vector<Item> readersOf(const SetupItem& item) {
    // A reader with several references to the item appears several times; isNeeded() drops the
    // repeats.
    std::vector<Item> readers;
    for (const Item& reference : item.getReferrers())
        if (reference->getParent()->getTid() != TID_XREF)
            if (const Item reader = reference->findAncestorOfTid(TID_OUTPUT)) readers.push_back(reader);
    return readers;
}

} // namespace

bool SimChannelFilter::accepts(Channel& channel) const {
    const SetupChannel* const made = channel.setupChannel();
    if (!made || !made->item()->isValid() || !isSimulatable(*made)) return false;
    if (showWatchedOnly && !isChannelWatched(channel)) return false;
    if (!showPredefined && channel.flags() & ChannelFlag::Predefined) return false;
    if (!showUsedOnly) return true;
    std::vector<Item> items{made->item()};
    // Comparisons may read another member of the same channel.
    if (const UnifiedChannel* const family = made->ownFamily())
        for (const SetupChannel* const member : family->liveMembers()) items.push_back(member->item());
    return std::ranges::any_of(
        items, [&](const Item& item) { return directUseOnly ? isShown(*item) : isNeeded(item); });
}

// Searches breadth-first. If B reads A and a gauge shows B, `met` grows from A to A, B, and the
// second round succeeds. `known` admits each channel once, so channels that read each other can't
// loop forever. The loop needs an index, as push_back() may move the elements.
bool SimChannelFilter::isNeeded(const Item& channel) const {
    std::vector<Item> met{channel};
    std::unordered_set<Item> known{channel};
    for (size_t next = 0; next < met.size(); ++next) {
        if (isShown(*met[next])) return true;
        for (const Item& reader : readersOf(*met[next]))
            if (known.insert(reader).second) met.push_back(reader);
    }
    return false;
}

bool SimChannelFilter::isShown(const SetupItem& channel) const {
    return channel.hasReferrer([this](SetupItem& reference) {
        if (reference.getParent()->getTid() == TID_XREF || !reference.findAncestorOfTid(TID_GAUGE))
            return false;
        const auto page = reference.findAncestorOfTid(TID_SCREEN_PAGES);
        // A gauge without a page, or a page without a number, counts as UINT16_MAX. With `pages`
        // holding just 2 and `acceptPageZero` set, gauges on pages 0 and 2 count, but not on page
        // 3.
        const uint16_t id = page ? page->getValueOr<uint16_t>(VID_IDNUM, UINT16_MAX) : UINT16_MAX;
        return pages.empty() || pages.contains(id) || (id == 0 && acceptPageZero);
    });
}
