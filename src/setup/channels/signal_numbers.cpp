#include "setup/channels/signal_numbers.h"

#include <algorithm>
#include <unordered_set>

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::units::UnitScaling;

namespace {

RCPtr<SetupItem> receivedSource(const SetupItem& channel) {
    if (channel.getTid() != TID_OUTPUT) return nullptr;
    const RCPtr<SetupItem> source = InputModifierChain::skipModifiers(channel.getReference(RID_INPUT));
    return source && isInputSourceTid(source->getTid()) ? source : nullptr;
}

/// Also by a channel that converts the number in another way.
bool isReadByOthers(const SetupItem& source, const RCPtr<SetupItem>& channel) {
    return std::ranges::any_of(getConsumers(source), [&](const RCPtr<SetupItem>& reader) {
        return readerOfFilter(reader) != channel;
    });
}

} // namespace

bool isReceivedDirectly(const SetupItem& channel) {
    return bool(receivedSource(channel));
}

std::optional<UnitScaling> receivedScaling(const SetupItem& channel) {
    if (!isReceivedDirectly(channel)) return {};
    const SetupItemAdaptor scalar = channel.getReference(RID_SENSOR).get();
    if (isTextSensor(scalar)) return UnitScaling(); // the texts belong to the numbers in the frame
    const UnitScaling scaling{getSensorMultiplier(scalar), getSensorOffset(scalar)};
    const uint8_t gain = getSensorGain(scalar);
    const bool areBitsKept = gain == 0 || gain >= 10; // others take some of them
    const bool isLinear =
        scalar.getTid() == TID_SCALAR && areBitsKept && !isSensorReciprocal(scalar) && scaling.isKnown();
    return isLinear ? std::optional(scaling) : std::nullopt;
}

std::optional<UnitScaling> shownScaling(const RCPtr<SetupItem>& channel) {
    const std::optional<UnitScaling> scaling = receivedScaling(*channel);
    const UnifiedChannel* const shown = unifiedChannelOfItem(channel);
    if (!scaling || !shown) return scaling;
    const auto conversion =
        findUnitsConversion(channel->getSetup(), shown->sensorUnits(), shown->displayUnits());
    return conversion ? scaling->then(*conversion) : *scaling;
}

RCPtr<SetupItem> readerOfFilter(const RCPtr<SetupItem>& filter) {
    std::unordered_set<RCPtr<SetupItem>> known;
    RCPtr<SetupItem> reader = filter;
    while (reader && InputModifierChain::isModifier(*reader)) {
        if (!known.insert(reader).second) return nullptr; // stages may lead in a circle
        const std::vector<RCPtr<SetupItem>> consumers = getConsumers(*reader);
        reader = consumers.empty() ? nullptr : consumers.front();
    }
    return reader ? ownerOfCompanion(reader) : nullptr;
}

void keepReceivedNumbers(const RCPtr<SetupItem>& channel, UnitScaling former,
                         const quor::units::UnitID& formerUnits) {
    const std::optional<UnitScaling> now = receivedScaling(*channel);
    if (const auto conversion =
            findUnitsConversion(channel->getSetup(), formerUnits, getSensorUnits(*channel)))
        former = former.then(*conversion);
    if (!now || *now == former || isTextSensor(channel->getReference(RID_SENSOR).get())) return;
    const RCPtr<SetupItem> source = receivedSource(*channel);
    if (const auto initial = source->getValueTP<double>(VID_INITIAL_VALUE_DOUBLE);
        initial && !isReadByOthers(*source, channel))
        source->changeValueT<double>(VID_INITIAL_VALUE_DOUBLE,
                                     convertLimit(convertLimit(*initial, former), now->inverse()));
    for (const RCPtr<SetupItem>& filter : InputModifierChain(channel, RID_INPUT).filters())
        ChannelFilter::rescale(filter, former, *now);
}

void copyReceivedFilters(const RCPtr<SetupItem>& from, const RCPtr<SetupItem>& to) {
    InputModifierChain chain(to, RID_INPUT);
    chain.copyFiltersFrom(InputModifierChain(from, RID_INPUT));
    UnitScaling former = shownScaling(from).value_or(UnitScaling());
    const UnitScaling now = shownScaling(to).value_or(UnitScaling());
    // What both tell in the same quantity is the same value, else the same number.
    if (const auto conversion =
            findUnitsConversion(from->getSetup(), limitKind(from).unit, limitKind(to).unit))
        former = former.then(*conversion);
    for (const RCPtr<SetupItem>& filter : chain.filters()) ChannelFilter::rescale(filter, former, now);
}
