#include "checks/channel_as_read.h"

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::units::UnitID;

namespace {

/// Follows what only converts the number for the display, or passes it on.
UnitID unitsOfNumber(RCPtr<SetupItem> channel) {
    constexpr int mostChannels = 64; // they may lead in a circle
    for (int count = 0; channel && count < mostChannels; ++count) {
        const RCPtr<SetupItem> primary = primaryChannelItem(channel);
        const bool isConverted = InputModifierChain::kindOf(*channel) == ModifierKind::Conversion;
        if (primary == channel && !isConverted && !isUnitsTransparent(*channel))
            return getSensorUnits(*channel);
        channel = primary == channel ? channel->getReference(RID_INPUT) : primary;
    }
    return {};
}

} // namespace

std::optional<ChannelAsRead> readChannel(const RCPtr<SetupItem>& reader, uint16_t number) {
    const InputModifierChain chain(reader, number);
    const RCPtr<SetupItem> channel = chain.source();
    if (!channel) return std::nullopt;
    return ChannelAsRead{.name = channel->getString(VID_NAME),
                         .shown = sourceUnits(chain),
                         .made = unitsOfNumber(channel),
                         .taken = {}};
}

std::optional<ChannelAsRead> noteChannel(ChannelsAsRead& known, const RCPtr<SetupItem>& reader,
                                         uint16_t number, const ChannelAsRead& now) {
    const auto [place, isNew] = known.try_emplace({reader, number}, now);
    return isNew ? std::nullopt : std::optional(std::exchange(place->second, now));
}

LimitUnits unitsOfLimit(const std::optional<ChannelAsRead>& last, const std::optional<ChannelAsRead>& now,
                        const UnitID& written) {
    UnitID former = written.isEmpty() && last ? last->shown : written;
    if (!now) return {former, former};
    const bool isSame = last && last->name == now->name;
    if (former.isEmpty() && isSame) former = now->made;
    if (!now->shown.isEmpty()) return {former, now->shown};
    if (last && !isSame) return {former, {}};
    return {former, isSame && !last->shown.isEmpty() && !last->made.isEmpty() ? last->made : former};
}
