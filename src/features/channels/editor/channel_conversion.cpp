/*
 * Gives a channel another conversion: one of a chosen kind, one shared with another channel, or
 * one pasted from the clipboard. Each of these functions first checks whether it can or need do
 * anything, then works inside one `runAsStep`, where it changes the channel's sensor type before
 * it fills in settings. Converting and sharing end with `writeStartingValues`, which goes by the
 * kind that the channel has by then. The last functions tell who uses a sensor and which items
 * hold on-change times.
 */
#include "features/channels/editor/channel_conversion.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/maths_channel.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/pickers/sensor_clipboard.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_library.h"
#include "setup/sensors/sensor_properties.h"

using quor::RCPtr;
using quor::translate;

namespace {

constexpr bool forCanSignals = true;

// The first match by kind counts, so a kind belongs here once. A `tid` of 0 makes `convertChannel`
// use the display's default filter type, and an entry without the last value isn't for CAN
// signals.
constexpr ConversionChoice allChoices[] = {
    {ScalingKind::Function, TID_FUNCTION, "ChannelType/nonlinear", forCanSignals},
    {ScalingKind::Linear, TID_SCALAR, "ChannelType/linear", forCanSignals},
    {ScalingKind::SensorLibrary, TID_SENSOR_LIBRARY, "ChannelType/library"},
    {ScalingKind::Text, TID_BIT_STRING, "ChannelType/text", forCanSignals},
    {ScalingKind::Filter, 0, "ChannelType/filter"},
    {ScalingKind::Maths, TID_MATHS, "ChannelType/math"},
    {ScalingKind::Bitmask, TID_BITMASK, "ChannelType/bitmask", forCanSignals},
    {ScalingKind::Differentiator, TID_DIFFERENTIATOR, "ChannelType/differentiator"},
    {ScalingKind::Integrator, TID_INTEGRATOR, "ChannelType/integrator"},
    {ScalingKind::CalibrationFactor, TID_USER_MODIFIER, "ChannelType/calibrationFactor"},
    {ScalingKind::DistanceCountdown, TID_DIST_COUNTDOWN, "ChannelType/distanceCountdown"},
    {ScalingKind::DistanceTrip, TID_JW99_DISTANCE, "ChannelType/distanceTrip"},
    {ScalingKind::Eta, TID_ETA_SSR, "ChannelType/eta"},
    {ScalingKind::EcuText, TID_COMSTR, "ChannelType/ecuText", forCanSignals},
    {ScalingKind::Freeze, TID_FREEZE, "ChannelType/freeze"},
    {ScalingKind::Fuel, TID_FUEL, "ChannelType/fuel"},
    {ScalingKind::Toggle, TID_TOGGLE_SSR, "ChannelType/toggle"},
    {ScalingKind::OnChange, TID_ON_CHANGE, "ChannelType/onChange"},
    {ScalingKind::Case, TID_CASE, "ChannelType/caseChannel"},
    {ScalingKind::If, TID_IF_SENSOR, "ChannelType/ifChannel"},
    {ScalingKind::AudioControl, TID_AUDIO_CONTROL, "ChannelType/audioControl"},
};

// A library that throws counts as empty, so only this one choice becomes unavailable and the
// others can still be offered.
bool hasLibrarySensors() {
    try {
        return SensorLibrary::instance().all().rowCount() > 0;
    } catch (const quor::Exception&) {
        return false; // the log tells why
    }
}

template <class Property>
void writeDefaultIfAbsent(Property property, SetupItem& item) {
    // The property comes by value with its default. `load` takes over a value that the item has,
    // so `store` writes that value back instead of replacing it with the default.
    property.load(item);
    property.store(item);
}

// Runs after the type change, as it reads the times from the channel's new sensor, which must
// exist. All holders then get the same times.
void startOnChange(SetupItem& channel) {
    const OnChangeSensorProperties defaults;
    const RCPtr<SetupItem> companion = getXref(channel, RID_REVERT_COMPANION);
    // The channel's own times may belong to its former conversion.
    auto timeout = defaults.revertTimeout;
    auto delay = defaults.initialDelay;
    timeout.load(*channel.getReference(RID_SENSOR));
    delay.load(*channel.getReference(RID_SENSOR));
    for (const RCPtr<SetupItem>& item : onChangeTimeHolders(channel)) {
        timeout.store(*item);
        delay.store(*item);
        const bool reverts = companion && item == companion->getReference(RID_SENSOR);
        // Only the companion's sensor gets 1; the channel and its own sensor get 0. A direction
        // that is already stored stays.
        if (!item->hasValue(VID_DIRECTION)) item->insertValueT<uint8_t>(VID_DIRECTION, reverts);
    }
    if (companion) copyReferencesFrom(*companion, channel);
}

// Call this after the sensor type has changed and within the same step, as it goes by the
// channel's present kind and its writes must be undone together with the change.
void writeStartingValues(Channel& channel) {
    SetupItem& item = *channel.item();
    switch (scalingKindOfChannel(item)) {
        case ScalingKind::EcuText:
            if (const SetupChannel* const input = channel.source();
                input && !(input->flags() & ChannelFlag::Can))
                channel.setSource(RID_INPUT, nullptr);
            return writeDefaultIfAbsent(EcuTextSensorProperties().length, *channel.sensorItem());
        case ScalingKind::AudioControl:
            writeDefaultIfAbsent(AudioControlSensorProperties().type, item);
            return writeDefaultIfAbsent(AudioControlSensorProperties().repeatPeriod, item);
        case ScalingKind::OnChange:
            return startOnChange(item);
        case ScalingKind::Maths:
            return MathsChannel(item).connectInputs();
        default:
            return;
    }
}

} // namespace

bool ConversionChoice::isAvailableOn(const DisplayTypeInfo& display) const {
    // Filters have a `tid` of 0, so there is no sensor type to ask the display about.
    if (kind == ScalingKind::Filter) return display.hasFilterTypes;
    return display.supportsSensor(tid) && (kind != ScalingKind::SensorLibrary || hasLibrarySensors());
}

std::span<const ConversionChoice> conversionChoices() {
    return allChoices;
}

const ConversionChoice* findConversionChoice(ScalingKind kind) {
    const auto* const found = std::ranges::find(allChoices, kind, &ConversionChoice::kind);
    return found == std::end(allChoices) ? nullptr : found;
}

void convertChannel(Channel& channel, ScalingKind kind) {
    const ConversionChoice* const choice = findConversionChoice(kind);
    // Choosing the present kind again makes no undo step. A channel without a sensor goes on even
    // then, as it still needs one.
    if (!choice || (channel.sensorItem() && scalingKindOfChannel(*channel.item()) == kind)) return;
    Setup& setup = channel.getSetup();
    const quor::String name = kind == ScalingKind::AudioControl
                                  ? translate("Set Channel type to Audio Control")
                                  : translate("Change sensor type on channel %0").arg(channel.name()).text();
    runAsStep(setup, name, [&] {
        channel.changeSensorType(choice->tid ? choice->tid : setup.getDisplayType().defaultFilterType);
        writeStartingValues(channel);
    });
}

void shareConversion(Channel& channel, const Channel& owner) {
    // Edits never change the common scalar, so the owner gets its own scalar to share.
    const bool isCommon = hasCommonScalar(*owner.item());
    // Two channels on the common scalar already have the same sensor, yet they go on, as they need
    // a scalar of their own. For any other sensor that both already use, there is nothing to do.
    if (!owner.sensorItem() || (owner.sensorItem() == channel.sensorItem() && !isCommon)) return;
    runAsStep(channel.getSetup(), translate("Set shared sensor on channel %0").arg(channel.name()), [&] {
        // Unsharing the owner's scalar is part of the step, so one undo also takes the owner back
        // to the common scalar.
        const RCPtr<SetupItem> sensor = isCommon ? unshareSensor(*owner.item()) : owner.sensorItem();
        nameInputUnits(sensor.get(), *owner.item());
        // `changeSensorType` also updates the channel's companions and their users.
        channel.changeSensorType(sensor->getTid());
        if (isSensorFromLibrary(*owner.item()))
            setSensorFromLibrary(*channel.item(), *sensor);
        else
            setSharedSensor(*channel.item(), *sensor);
        writeStartingValues(channel);
    });
}

void pasteConversion(Channel& channel, bool mayChangeKind) {
    constexpr uint16_t pastedTids[] = {TID_SCALAR, TID_FUNCTION, TID_BIT_STRING};
    // The clipboard is read before the step starts. The channel may be gone afterwards, so it is
    // used again only if the guard is alive.
    const quor::Guard guard(&channel);
    const CopiedSensor copied = readSensorFromClipboard(pastedTids);
    if (!guard.isAlive()) return;
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    if (!sensor || (!mayChangeKind && sensor->getTid() != copied.item.getTid()))
        throw quor::Exception(translate("Can't paste sensor of this type."));
    runAsStep(channel.getSetup(), translate("Paste sensor on channel %0").arg(channel.name()), [&] {
        channel.changeSensorType(copied.item.getTid());
        pasteSensor(*channel.item(), copied.item);
    });
}

bool hasCommonScalar(const SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    // The factor alone doesn't decide: a scalar of factor 1 under another name isn't the common
    // one, and a predefined channel never counts as using it.
    return !channel.isPredefined() && isIdentityScalar(sensor.get()) &&
           sensor->getString(VID_NAME) == identityScalarName;
}

std::vector<RCPtr<SetupItem>> channelsSharingSensor(const SetupItem& channel) {
    std::vector<RCPtr<SetupItem>> others;
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    if (!sensor) return others;
    // Referrers are reference items, so the user of the sensor is their parent. Parents that
    // aren't output channels are left out.
    for (const RCPtr<SetupItem>& reference : sensor->getReferrers())
        if (RCPtr<SetupItem> user = reference->getParent(); user != &channel && user->getTid() == TID_OUTPUT)
            others.push_back(std::move(user));
    return others;
}

std::vector<RCPtr<SetupItem>> onChangeTimeHolders(SetupItem& channel) {
    const RCPtr<SetupItem> companion = getXref(channel, RID_REVERT_COMPANION);
    std::vector<RCPtr<SetupItem>> holders{&channel, channel.getReference(RID_SENSOR)};
    if (companion) holders.push_back(companion->getReference(RID_SENSOR));
    // A channel or its companion may lack a sensor. With the nulls removed, callers can use each
    // item unchecked.
    std::erase_if(holders, [](const RCPtr<SetupItem>& item) { return !item; });
    return holders;
}
