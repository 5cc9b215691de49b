/*
 * Stores lap timing in items of the setup: a hidden collator channel carries the inputs as
 * references and most options as values, and the channels of lapOutputs give out lap values.
 * Getters and setters start from collator(), which is null if lap timing isn't available, and then
 * return defaults or do nothing. The choice of the AIM beacon is kept by EventManagerItem instead.
 * The setup step calls ensureItems() before applyDefaultInputs(), because inputs can only be
 * connected to a collator that exists.
 */
#include "features/panels/lap_timing_setup.h"

#include <algorithm>

#include "features/panels/event_manager_item.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_properties.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;

namespace {

// The collator is found by this name alone. With another name here, ensureItems() would add a
// second collator to setups that have one.
constexpr const char* collatorName = "_LTM_DATA_COLLATOR_";
constexpr const char* lapTimeItemName = "LAPTIME_SSR";

// ensureOutput() compares both parts of a pair with the setup: a channel that has the name but
// another lap value is replaced.
constexpr std::pair<const char*, LapValue> lapOutputs[] = {
    {"Predicted Lap Time", LapValue::PredictedTime},
    {"Predicted Fastest Delta", LapValue::PredictedFastestDelta},
    {"Predicted Last Delta", LapValue::PredictedLastDelta},
    {"Last Lap Average Speed", LapValue::LastAverageSpeed},
    {"Fastest Lap Average Speed", LapValue::FastestAverageSpeed}};

// applyDefaultInputs() looks these channels up by name. An input whose channel isn't in the setup
// stays unconnected.
constexpr std::pair<LapTimingSetup::Input, const char*> defaultLapInputs[] = {
    {LapTimingSetup::Input::Speed, "Speed Input"},
    {LapTimingSetup::Input::Longitude, "GPSi_Longitude"},
    {LapTimingSetup::Input::Latitude, "GPSi_Latitude"},
    {LapTimingSetup::Input::Course, "GPSi_Course"}};

/// The displays that can time laps, but can't store tracks.
constexpr uint16_t displaysWithoutTracks[] = {DISPLAY_JW24,       DISPLAY_JW25,  DISPLAY_FZ10,
                                              DISPLAY_PELLOW_JW1, DISPLAY_HKVX1, DISPLAY_HKVX4,
                                              DISPLAY_WZN_510};

template <class Property>
auto readLapSetting(const RCPtr<SetupItem>& collator, Property LapTimeSensorProperties::* which) {
    // The default is taken from a newly made LapTimeSensorProperties. It's what remains if the
    // collator is null, so callers needn't test for that.
    Property setting = LapTimeSensorProperties().*which;
    if (collator) setting.load(*collator);
    return setting.value();
}

/// Frees a name for one of the display's own channels. A user's channel of this name is renamed.
void displaceChannel(const RCPtr<SetupItem>& item, const char* name) {
    Channel* channel = unifiedChannelOfItem(item);
    if (!channel) channel = channelOfItem(item);
    // A lap value or a reference to a lap time item marks a channel of lap timing. It's removed
    // rather than renamed, and ensureOutput() then adds a new one.
    if (item->hasValue(VID_LT_TYPE) || getReferenceTid(*item, RID_SENSOR) == TID_LAP_TIME_SSR)
        return channel->remove();
    // From here on the channel is treated as the user's own, so it and its units companion lose
    // the predefined mark.
    item->deleteValue(VID_PREDEFINED);
    if (const RCPtr<SetupItem> companion = getXref(*item, RID_UNITS_COMPANION))
        companion->deleteValue(VID_PREDEFINED);
    channel->rename(freeChannelName(item->getSetup(), name));
}

} // namespace

bool LapTimingSetup::isAvailable() const {
    return setup.getDisplayType().hasLapTime && setup.getSetupKind() == Setup::Kind::Display;
}

bool LapTimingSetup::canKeepTracks() const {
    return isAvailable() && std::ranges::count(displaysWithoutTracks, setup.getDisplayType().id) == 0;
}

// ---- Items

RCPtr<SetupItem> LapTimingSetup::findChannel(const char* name) const {
    return setup.getInfoItem()->findLocalUtf8(TID_OUTPUT, VID_NAME, name);
}

RCPtr<SetupItem> LapTimingSetup::collator() const {
    // The search by name may find a companion, but the settings are read from and written to the
    // primary item.
    return isAvailable() ? primaryChannelItem(findChannel(collatorName)) : nullptr;
}

// The lap channels share this one item. It's added when the first of them needs it and found by
// its name after that.
RCPtr<SetupItem> LapTimingSetup::findOrAddLapTimeItem() const {
    RCPtr<SetupItem> sensor = setup.getInfoItem()->findLocalUtf8(TID_LAP_TIME_SSR, VID_NAME, lapTimeItemName);
    if (sensor) return sensor;
    sensor = setup.getInfoItem()->appendItem(TID_LAP_TIME_SSR);
    sensor->setUtf8(VID_NAME, lapTimeItemName);
    return sensor;
}

RCPtr<SetupItem> LapTimingSetup::addLapChannel(const char* name, LapValue value) const {
    const RCPtr<SetupItem> channel = addChannel(setup, ChannelKind::Numeric, name);
    channel->insertValueT<LapValue>(VID_LT_TYPE, value);
    if (value == LapValue::Collator) channel->insertValueT<bool>(VID_HIDDEN, true);
    channel->insertValueT<bool>(VID_PREDEFINED, true);
    channel->setReference(RID_SENSOR, findOrAddLapTimeItem());
    return channel;
}

void LapTimingSetup::ensureOutput(const char* name, LapValue value) const {
    // An output of numeric type with the right lap value is kept, and just its sensor reference is
    // renewed. If "Predicted Lap Time" holds LastAverageSpeed instead, the lap value makes
    // displaceChannel() remove it, the next search finds nothing, and a new channel with
    // PredictedTime is added.
    if (const RCPtr<SetupItem> found = primaryChannelItem(findChannel(name))) {
        if (found->getValueTP<SensorOutputType>(VID_OUTPUT_TYPE) == SensorOutputType::Numeric &&
            found->getValueTP<LapValue>(VID_LT_TYPE) == value)
            return found->setReference(RID_SENSOR, findOrAddLapTimeItem());
        displaceChannel(found, name);
    }
    // In a damaged file, several channels may have the name.
    if (!findChannel(name)) addLapChannel(name, value);
}

void LapTimingSetup::ensureItems() const {
    if (!isAvailable()) return;
    // Not `collator()`, as the monitored item may be a companion.
    const RCPtr<SetupItem> found = findChannel(collatorName);
    addMonitorChannel(found ? found : addLapChannel(collatorName, LapValue::Collator));
    for (const auto& [name, value] : lapOutputs) ensureOutput(name, value);
}

// ---- Inputs

RCPtr<SetupItem> LapTimingSetup::input(Input which) const {
    // Follows the chain of modifiers to its source, whereas applyDefaultInputs() tests and sets
    // the collator's direct references.
    return InputModifierChain(collator(), uint16_t(which)).source();
}

void LapTimingSetup::setInput(Input which, const RCPtr<SetupItem>& channel) const {
    if (const RCPtr<SetupItem> item = collator()) chooseSourceItem(item, uint16_t(which), channel);
}

void LapTimingSetup::applyDefaultInputs() const {
    const RCPtr<SetupItem> item = collator();
    const auto isBound = [&](const auto& each) { return bool(item->getReference(uint16_t(each.first))); };
    // One connected input is enough to stop the defaults: if only Speed is set, the three GPS
    // inputs stay as they are. The test for null has to come first, as isBound dereferences the
    // item.
    if (!item || std::ranges::any_of(defaultLapInputs, isBound)) return;
    for (const auto& [which, name] : defaultLapInputs)
        if (const RCPtr<SetupItem> channel = findChannel(name)) item->setReference(uint16_t(which), channel);
}

// ---- Options

uint32_t LapTimingSetup::trackWidth() const {
    return readLapSetting(collator(), &LapTimeSensorProperties::trackWidth);
}

void LapTimingSetup::setTrackWidth(uint32_t metres) const {
    if (const RCPtr<SetupItem> item = collator()) item->changeValueT<uint32_t>(VID_TRACK_WIDTH_M, metres);
}

LapTimingSetup::Mode LapTimingSetup::lapPredictMode() const {
    return Mode(readLapSetting(collator(), &LapTimeSensorProperties::predictionMode));
}

void LapTimingSetup::setLapPredictMode(Mode mode) const {
    if (const RCPtr<SetupItem> item = collator()) item->changeValueT<Mode>(VID_LAP_PREDICT_MODE, mode);
}

bool LapTimingSetup::useAimBeacon() const {
    return isAvailable() && EventManagerItem(setup).usesAimBeacon();
}

// Tests isAvailable() itself, as this setting doesn't go through collator().
void LapTimingSetup::setUseAimBeacon(bool isAim) const {
    if (isAvailable()) EventManagerItem(setup).setUsesAimBeacon(isAim);
}

uint32_t LapTimingSetup::beaconTimeout() const {
    return readLapSetting(collator(), &LapTimeSensorProperties::beaconTimeout);
}

void LapTimingSetup::setBeaconTimeout(uint32_t milliseconds) const {
    if (const RCPtr<SetupItem> item = collator())
        item->changeValueT<uint32_t>(VID_BEACON_TIMEOUT, milliseconds);
}

void plugInLapTiming() {
    addSetupStep(SetupStage::LapTiming, [](Setup& setup) {
        // The count tells whether the two calls below have changed anything. A setup that was
        // complete already isn't reported as fixed.
        const uint64_t before = setup.getChangeCount();
        // Puts the added items and the default inputs into one undo scope.
        const SetupUndoScope scope(setup, quor::String());
        const LapTimingSetup laps(setup);
        laps.ensureItems();
        laps.applyDefaultInputs();
        if (setup.getChangeCount() != before) setup.reportAutomaticFix();
    });
}
