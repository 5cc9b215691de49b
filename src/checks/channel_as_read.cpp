#include "checks/channel_as_read.h"

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/lap_speeds.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::units::UnitID;

namespace {

/// Returns the channel that computes this channel's number.
RCPtr<SetupItem> makerOfNumber(RCPtr<SetupItem> channel) {
    constexpr int mostChannels = 64; // channels may form a loop
    for (int count = 0; channel && count < mostChannels; ++count) {
        const RCPtr<SetupItem> primary = primaryChannelItem(channel);
        const bool isConverted = InputModifierChain::kindOf(*channel) == ModifierKind::Conversion;
        const RCPtr<SetupItem> speed = findAveragedSpeed(*channel);
        if (primary == channel && !speed && !isConverted && !isUnitsTransparent(*channel)) return channel;
        const RCPtr<SetupItem> next = speed                ? speed
                                      : primary == channel ? channel->getReference(RID_INPUT)
                                                           : primary;
        // A number in a CAN frame has the units of its channel.
        if (!next || (isInputSourceTid(next->getTid()) && getSensorUnits(*next).isEmpty())) return channel;
        channel = next;
    }
    return {};
}

} // namespace

std::optional<ChannelAsRead> readChannel(const RCPtr<SetupItem>& reader, uint16_t number) {
    const InputModifierChain chain(reader, number);
    const RCPtr<SetupItem> channel = chain.source();
    if (!channel) return std::nullopt;
    const RCPtr<SetupItem> maker = makerOfNumber(channel);
    return ChannelAsRead{.name = channel->getString(VID_NAME),
                         .shown = sourceUnits(chain),
                         .made = maker ? getSensorUnits(*maker) : UnitID(),
                         .maker = maker,
                         .isMeasured = maker && maker != primaryChannelItem(channel) && maker->isPredefined(),
                         .taken = {}};
}

std::optional<ChannelAsRead> noteChannel(ChannelsAsRead& known, const RCPtr<SetupItem>& reader,
                                         uint16_t number, const std::optional<ChannelAsRead>& now) {
    const auto found = known.find({reader, number});
    std::optional<ChannelAsRead> last;
    if (found != known.end()) last = std::move(found->second);
    if (now)
        known.insert_or_assign({reader, number}, *now);
    else if (const std::optional<LostChannel> lost = reader ? findLostChannel(*reader, number) : std::nullopt)
        known.insert_or_assign({reader, number}, ChannelAsRead{.name = lost->name});
    else if (last)
        known.erase(found);
    return last;
}

LimitUnits unitsOfLimit(const std::optional<ChannelAsRead>& last, const std::optional<ChannelAsRead>& now,
                        const UnitID& written) {
    UnitID former = written.isEmpty() && last ? last->shown : written;
    if (!now) return {former, former};
    const bool isSame = last && last->name == now->name, isSameNumber = isSame && last->maker == now->maker;
    if (former.isEmpty() && isSameNumber) former = now->made;
    if (!now->shown.isEmpty()) {
        // Limits aren't converted to the volts in which a channel may be shown at first.
        const bool isWaiting = !written.isEmpty() && (!last || (isSame && last->shown != written));
        const bool waitsOn = isWaiting && now->isMeasured && written.quantity != now->shown.quantity;
        return {former, waitsOn ? former : now->shown};
    }
    if (last && !isSame) return {former, {}};
    return {former, isSameNumber && !last->shown.isEmpty() && !last->made.isEmpty() ? last->made : former};
}
