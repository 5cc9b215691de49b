#include "sim/channels/sim_channel_filter.h"

#include "setup/channels/channel_links.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"
#include "setup/store/ids.h"
#include "sim/channels/sim_channel.h"

bool SimChannelFilter::accepts(Channel& channel) const {
    const SetupChannel* const made = channel.setupChannel();
    if (!made || !made->item()->isValid() || !isSimulatable(*made)) return false;
    if (showWatchedOnly && !isChannelWatched(channel)) return false;
    if (!showPredefined && channel.flags() & ChannelFlag::Predefined) return false;
    if (!showUsedOnly || isShown(*made->item())) return true;
    return !directUseOnly && std::ranges::any_of(withDependants(std::span(&made->item(), 1)),
                                                 [this](const auto& item) { return isShown(*item); });
}

bool SimChannelFilter::isShown(const SetupItem& channel) const {
    return channel.hasReferrer([this](SetupItem& reference) {
        if (reference.getParent()->getTid() == TID_XREF || !reference.findAncestorOfTid(TID_GAUGE))
            return false;
        const auto page = reference.findAncestorOfTid(TID_SCREEN_PAGES);
        const uint16_t id = page ? page->getValueOr<uint16_t>(VID_IDNUM, UINT16_MAX) : UINT16_MAX;
        return pages.empty() || pages.contains(id) || (id == 0 && acceptPageZero);
    });
}
