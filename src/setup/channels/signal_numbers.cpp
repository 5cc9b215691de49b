/*
 * Converts the raw numbers stored in a signal's source and filters to the values that users see,
 * and back. A conversion exists only for an output channel whose input leads, past any modifiers,
 * to an input source. `signalScaling` reads it from the channel's scalar sensor, and the shown
 * variants append the step from sensor units to display units. When the conversion changes,
 * `numberHolders` names the items to adapt, and `keepReceivedNumbers` rewrites each one through
 * `convertNumbers`, which needs the conversion from before the change.
 */
#include "setup/channels/signal_numbers.h"

#include <algorithm>
#include <functional>
#include <unordered_set>

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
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

bool isReadByOthers(const SetupItem& source, const RCPtr<SetupItem>& channel) {
    // A reader without a channel behind it, such as a filter that leads nowhere, yields null and
    // so counts as another reader.
    return std::ranges::any_of(getConsumers(source), [&](const RCPtr<SetupItem>& reader) {
        return readerOfFilter(reader) != channel;
    });
}

} // namespace

bool isReceivedDirectly(const SetupItem& channel) {
    return bool(receivedSource(channel));
}

double SignalScaling::valueOf(double number) const {
    if (!isReciprocal) return convertLimit(number, scaling);
    // Zero can't be divided by, so number 0 and value `c` stand for each other in both directions.
    // With m = 100 and c = 5, number 20 gives 100 / 20 + 5 = 10, and `numberFor(10)` gives 100 / 5
    // = 20 again.
    return number == 0 ? scaling.c : scaling.m / number + scaling.c;
}

double SignalScaling::numberFor(double value) const {
    if (!isReciprocal) return convertLimit(value, scaling.inverse());
    return value == scaling.c ? 0 : scaling.m / (value - scaling.c);
}

std::optional<UnitScaling> receivedScaling(const SetupItem& channel) {
    if (!isReceivedDirectly(channel)) return {};
    if (isTextSensor(channel.getReference(RID_SENSOR).get()))
        return UnitScaling(); // the texts belong to the numbers in the frame
    const std::optional<SignalScaling> scaling = signalScaling(channel);
    // A reciprocal conversion can't be expressed as one factor and offset, so callers get nothing.
    return scaling && !scaling->isReciprocal ? std::optional(scaling->scaling) : std::nullopt;
}

std::optional<UnitScaling> shownScaling(const RCPtr<SetupItem>& channel) {
    const std::optional<UnitScaling> scaling = receivedScaling(*channel);
    const UnifiedChannel* const shown = unifiedChannelOfItem(channel);
    if (!scaling || !shown) return scaling;
    const auto conversion =
        findUnitsConversion(channel->getSetup(), shown->sensorUnits(), shown->displayUnits());
    return conversion ? scaling->then(*conversion) : *scaling;
}

// Follows the first consumer of each stage until an item is no modifier. A companion at the end is
// replaced by its owner. An item that is no modifier itself is resolved at once, which
// `isReadByOthers` uses for direct readers.
RCPtr<SetupItem> readerOfFilter(const RCPtr<SetupItem>& filter) {
    std::unordered_set<RCPtr<SetupItem>> known;
    RCPtr<SetupItem> reader = filter;
    while (reader && InputModifierChain::isModifier(*reader)) {
        if (!known.insert(reader).second) return nullptr; // stages may form a loop
        const std::vector<RCPtr<SetupItem>> consumers = getConsumers(*reader);
        reader = consumers.empty() ? nullptr : consumers.front();
    }
    return reader ? ownerOfCompanion(reader) : nullptr;
}

std::optional<SignalScaling> signalScaling(const SetupItem& channel) {
    const SetupItemAdaptor scalar = channel.getReference(RID_SENSOR).get();
    if (!isReceivedDirectly(channel) || scalar.getTid() != TID_SCALAR) return {};
    const UnitScaling scaling{getSensorMultiplier(scalar), getSensorOffset(scalar)};
    const uint8_t gain = getSensorGain(scalar);
    const bool areBitsKept = gain == 0 || gain >= 10; // other codes use only some of the bits
    if (!areBitsKept || !scaling.isKnown()) return {};
    return SignalScaling{scaling, getSensorUnits(channel), isSensorReciprocal(scalar)};
}

SignalScaling shownSignalScaling(const RCPtr<SetupItem>& channel) {
    SignalScaling scaling = signalScaling(*channel).value_or(SignalScaling());
    const UnifiedChannel* const shown = unifiedChannelOfItem(channel);
    const auto conversion =
        shown ? findUnitsConversion(channel->getSetup(), scaling.units, shown->displayUnits()) : std::nullopt;
    // Appending a factor and an offset also works for the reciprocal form: 100 / number + 5,
    // doubled, is 200 / number + 10.
    if (conversion) scaling.scaling = scaling.scaling.then(*conversion);
    return scaling;
}

std::vector<RCPtr<SetupItem>> numberHolders(const RCPtr<SetupItem>& channel) {
    const RCPtr<SetupItem> source = receivedSource(*channel);
    if (!source) return {};
    std::vector<RCPtr<SetupItem>> holders = InputModifierChain(channel, RID_INPUT).filters();
    // A source with other readers is left out, since new numbers in it would change those channels
    // too.
    if (!isReadByOthers(*source, channel)) holders.push_back(source);
    return holders;
}

namespace {

/// Converts the numbers of a filter by any function. `ChannelFilter::rescale` only takes factors and offsets.
void convertFilter(const RCPtr<SetupItem>& filter, const std::function<double(double)>& convert) {
    SetupItemAdaptor sensor = unshareSensor(*filter).get();
    const auto lowest = sensor.getValueTP<double>(VID_MIN), highest = sensor.getValueTP<double>(VID_MAX);
    if (sensor.getTid() == TID_LIMIT_FILTER && lowest && highest) {
        // A conversion may reverse the order of the limits. If 100 / number becomes the plain
        // number, limits 10 and 20 turn into 10 and 5, which must be stored as 5 and 10.
        const auto [low, high] = std::minmax({convert(*lowest), convert(*highest)});
        sensor.changeValueT<double>(VID_MIN, low);
        sensor.changeValueT<double>(VID_MAX, high);
    }
    if (const auto number = filter->getValueTP<double>(VID_DOUBLE))
        filter->changeValueT<double>(VID_DOUBLE, convert(*number));
}

} // namespace

void convertNumbers(const RCPtr<SetupItem>& holder, const SignalScaling& former, const SignalScaling& now) {
    const bool isSameForm = former.isReciprocal == now.isReciprocal;
    if (isSameForm && former.scaling == now.scaling) return;
    // Goes through the value, which stays the same while the raw number changes. If 100 / number
    // becomes 200 / number, raw 10 means value 10 and is stored as raw 20.
    const auto convert = [&](double number) { return now.numberFor(former.valueOf(number)); };
    if (!InputModifierChain::isModifier(*holder)) {
        if (const auto initial = holder->getValueTP<double>(VID_INITIAL_VALUE_DOUBLE))
            holder->changeValueT<double>(VID_INITIAL_VALUE_DOUBLE, convert(*initial));
    } else if (isSameForm && !now.isReciprocal) {
        ChannelFilter::rescale(holder, former.scaling, now.scaling);
    } else {
        convertFilter(holder, convert);
    }
}

void keepReceivedNumbers(const RCPtr<SetupItem>& channel, const RCPtr<SetupItem>& holder,
                         const SignalScaling& former) {
    const std::optional<SignalScaling> now = signalScaling(*channel);
    // The comparison includes the units, so a change of units alone also gets past this line.
    // Without a present conversion, the numbers stay as they are.
    if (!now || *now == former) return;
    SignalScaling shown = former;
    if (const auto conversion = findUnitsConversion(channel->getSetup(), former.units, now->units))
        shown.scaling = shown.scaling.then(*conversion);
    convertNumbers(holder, shown, *now);
}
