/*
 * Keeps a hidden channel between a signal and the user's channel whenever the signal's value has
 * to be converted. The value then passes from the source through the hidden channel's sensor,
 * which holds factor and offset, to the signal's input. feedSignal builds or removes this link,
 * and updateConversionChannel refreshes it after a change of scale or units. Both change a hidden
 * channel only if no other signal or group reads it; otherwise the signal gets a new one.
 */
#include "can/transmit/conversion_channel.h"

#include <numeric>

#include "setup/channels/channel_links.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/model/unique_name.h"

using quor::RCPtr;

namespace {

// Hidden channels are recognised by this prefix, also in stored setups, so a changed prefix would
// turn existing ones into ordinary channels.
constexpr const char* conversionPrefix = "__cantx_signal_";

/// Returns the conversion channel that only this signal reads; null if there is none.
RCPtr<SetupItem> ownConversionChannel(const SetupItem& signal) {
    const RCPtr<SetupItem> conversion = conversionChannelOf(signal);
    // The reader is the parent of the reference. If signals A and B read the same conversion
    // channel, neither owns it, so a new scale for A can't change what B sends.
    const auto isOfOtherSignal = [&](SetupItem& reference) {
        const RCPtr<SetupItem> reader = reference.getParent();
        return reader.get() != &signal && (reader->getTid() == TID_SIGNAL || reader->getTid() == TID_GROUP);
    };
    return conversion && !conversion->hasReferrer(isOfOtherSignal) ? conversion : nullptr;
}

/// Returns a free name for a conversion channel. Doesn't try every number, as there may be thousands.
quor::String freeConversionName(const Setup& setup) {
    const auto nameOf = [](uint64_t number) {
        return quor::String(conversionPrefix) + quor::toString(number);
    };
    const auto isTaken = [&](uint64_t number) { return isNameTaken(setup, TID_OUTPUT, nameOf(number)); };
    uint64_t taken = 0;
    uint64_t free = 1;
    // Doubles until a number is free, then halves the gap, with `taken` in use (or 0) and `free`
    // unused throughout. With 1 to 5 in use, it tries 1, 2, 4 and 8, then 6 (free) and 5 (taken),
    // and returns 6. If numbers are missing in between, the result is free but may not be the
    // lowest. After 2^63, doubling wraps to 0, which leads to the fallback.
    for (; free != 0 && isTaken(free); free *= 2) taken = free;
    if (free == 0) return makeUniqueName(setup, TID_OUTPUT, {.prefix = conversionPrefix});
    while (free - taken > 1) {
        const uint64_t middle = std::midpoint(taken, free);
        (isTaken(middle) ? taken : free) = middle;
    }
    return nameOf(free);
}

RCPtr<SetupItem> addConversionChannel(Setup& setup) {
    RCPtr<SetupItem> channel = addAutoChannel(setup, ChannelKind::Scalar, freeConversionName(setup));
    channel->insertValueT<bool>(VID_HIDDEN, true);
    setUnitsMode(*channel, ChannelUnitsMode::PassThrough);
    return channel;
}

void writeConversion(const CanTransmitSignal& signal, SetupItem& channel) {
    // This comes first, as it gives the channel a sensor of its own.
    setInputUnits(channel, signal.hasUnits() ? signal.units() : quor::units::UnitID());
    // Fetched only now, since setInputUnits may have replaced the sensor; writing to the earlier
    // one could change the scale of other channels.
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    const CanScaling scaling = signal.inverseScaling();
    sensor->changeValueT<double>(VID_MULTIPLIER, scaling.factor);
    sensor->changeValueT<double>(VID_OFFSET, scaling.offset);
}

void removeConversionChannel(SetupItem& channel) {
    // Otherwise a received input would be removed together with the channel.
    removeStages(channel, RID_INPUT);
    channel.setReference(RID_INPUT, nullptr);
    removeChannelItem(channel);
}

} // namespace

bool isConversionChannelName(const quor::String& name) {
    return name.toUtf8().starts_with(conversionPrefix);
}

RCPtr<SetupItem> conversionChannelOf(const SetupItem& signal) {
    const RCPtr<SetupItem> input = signal.getReference(RID_INPUT);
    return input && isConversionChannelName(input->getString(VID_NAME)) ? input : nullptr;
}

RCPtr<SetupItem> feederOfSignal(const SetupItem& signal) {
    const RCPtr<SetupItem> conversion = conversionChannelOf(signal);
    return conversion ? InputModifierChain(conversion, RID_INPUT).source() : signal.getReference(RID_INPUT);
}

// The owned channel is looked up first, as setReference overwrites the link that leads to it. It
// is removed only after the signal has let go of it. A shared conversion channel stays for its
// other readers.
void feedSignal(const CanTransmitSignal& signal, const RCPtr<SetupItem>& source) {
    SetupItem& item = *signal.item();
    RCPtr<SetupItem> conversion = ownConversionChannel(item);
    if (!source || !signal.needsConversionChannel()) {
        item.setReference(RID_INPUT, source);
        if (conversion) removeConversionChannel(*conversion);
        return;
    }
    if (!conversion) conversion = addConversionChannel(item.getSetup());
    writeConversion(signal, *conversion);
    setSourceItem(conversion, RID_INPUT, source);
    item.setReference(RID_INPUT, conversion);
}

// If a conversion is no longer needed, feedSignal links the source directly and removes the hidden
// channel; with a null source, the signal ends up without input. With neither source nor own
// channel, nothing changes.
void updateConversionChannel(const CanTransmitSignal& signal) {
    const RCPtr<SetupItem> source = signal.sourceChannel();
    const RCPtr<SetupItem> conversion = ownConversionChannel(*signal.item());
    // An existing conversion channel keeps its input, as a removed source may come back.
    if (conversion && signal.needsConversionChannel())
        writeConversion(signal, *conversion);
    else if (source || conversion)
        feedSignal(signal, source);
}

// Here any reference keeps a channel, whereas ownConversionChannel counts only those of signals
// and groups.
void removeUnreadConversionChannels(const Setup& setup) {
    for (const RCPtr<SetupItem>& channel : getChannelItems(setup))
        if (channel->isValid() && isConversionChannelName(channel->getString(VID_NAME)) &&
            !channel->hasReferrer([](SetupItem&) { return true; }))
            removeConversionChannel(*channel);
}
