/*
 * Looks for channels, sensors and output drivers whose references are missing, circular or
 * useless, and reports or repairs them. If repairs are allowed, loops are cut and unused modifier
 * stages removed before anything is reported, and unused automatic sensors are removed at the end.
 * The checks in between work on the items that are due, and put some back with keepDue() because
 * their result depends on other items too. Most helpers find one kind of fault and add a warning
 * to the model, attached to the item that the user can correct.
 */
#include "checks/setup_check_references.h"

#include "can/receive/received_channels.h"
#include "can/transmit/can_transmit_msg.h"
#include "checks/channel_graph.h"
#include "checks/reference_repairs.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/lap_timing_setup.h"
#include "features/panels/low_side_drivers.h"
#include "features/panels/trip_inputs.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

// This name identifies the lap timing channel in checkChannels() and in the table below, so both
// must use the same constant.
constexpr const char* collatorName = "_LTM_DATA_COLLATOR_";

/// The program's hidden items, and the names of the features that use them.
constexpr std::pair<const char*, const char*> featureNames[] = {
    {collatorName, "Lap Timing Setup"},
    {"JWG", "Event System"},
    {"JW6X_SETUP_GAUGE", "Sensor Supply"},
    {"Auto_Shift_Light_1", "Shift Light Setup"},
    {"Auto_Shift_Light_2", "Shift Light Setup"},
    {"Auto_Shift_Light_3", "Shift Light Setup"},
    {"Auto_Shift_Light_4", "Shift Light Setup"},
    {"Auto_Shift_Light_5", "Shift Light Setup"},
    {"Auto_Shift_Light_6", "Shift Light Setup"},
    {"Auto_Shift_Light_7", "Shift Light Setup"},
    {"Auto_Shift_Light_Flash", "Shift Light Setup"},
};

void removeCircularReferences(SetupCheckModel& model, ChannelLoops& loops, const RCPtr<SetupItem>& channel) {
    // Each input listed here leads back to the channel, so the link to it has to go.
    for (const RCPtr<SetupItem>& input : loops.circularInputs(*channel)) {
        while (const RCPtr<SetupItem> reference = findReferenceItemTo(*channel, *input)) reference->remove();
        // The warning names both ends, so that the user can see which link was cut and choose
        // another input.
        model.addWarning(translate("Circular reference detected for channel \"%0\".  Input \"%1\" was "
                                   "automatically removed.")
                             .arg(itemDisplayName(*channel))
                             .arg(itemDisplayName(*input)),
                         channel, true);
    }
    // Later channels must be judged by the links that remain. If A and B read each other, cutting
    // A's link to B breaks the loop, and B can keep its input.
    loops.update(*channel);
}

/// Reports a removal, but only when a setup is opened. A removal after an edit is a part of that edit.
void tellOfTidying(SetupCheckModel& model, const String& message) {
    if (!model.getSetup().isInitialized()) model.addInfo(message, {});
}

/// Removes an unused filter or conversion, and those that it reads if nothing else uses them.
void removeUnreferencedModifiers(SetupCheckModel& model, RCPtr<SetupItem> stage) {
    // Walks from an unused stage towards its source and stops at the first item that is missing,
    // isn't an output or is still needed.
    while (stage && stage->getTid() == TID_OUTPUT && isUnreferencedModifier(*stage)) {
        const String name = itemDisplayName(*stage);
        // The next stage is fetched before the current one is removed, as the reference goes with
        // it. If F reads G, the variable moves on to G and F is removed. G has then lost a reader
        // and may be unused itself in the next round.
        std::exchange(stage, stage->getReference(RID_INPUT))->remove();
        tellOfTidying(model, translate("Removed unreferenced modifier channel \"%0\".").arg(name));
    }
}

// Returns an empty text for an ordinary channel, which reportMissingChannel() takes as the sign to
// use the channel's own name. Hidden items are looked up in the table first, then among the trip
// inputs.
String featureNameOf(const RCPtr<SetupItem>& channel) {
    const String name = itemDisplayName(*channel);
    for (const auto& [channelName, feature] : featureNames)
        if (name == String(channelName)) return translate(feature);
    return TripInputs(channel->getSetup()).inputName(channel);
}

void reportMissingChannel(SetupCheckModel& model, const RCPtr<SetupItem>& channel, const String& missing) {
    // The names of hidden items would mean nothing to the user, so the warning names the feature
    // in which the input can be set.
    if (const String feature = featureNameOf(channel); !feature.empty()) {
        model.addWarning(translate("Reference to missing channel \"%1\" from %0.").arg(feature).arg(missing),
                         channel, false);
        return;
    }
    // A fault in a companion is reported on the channel that owns it. If the owner has no name to
    // show, the companion's own name is used.
    const RCPtr<SetupItem> owner = findOwningChannel(channel);
    if (CanTransmitSignal(owner).message()) return; // SetupCheckCanTransmit reports sent signals
    const String name = itemDisplayName(*channel), ownerName = itemDisplayName(*owner);
    model.addWarning(translate("Reference to missing channel \"%1\" from \"%0\".")
                         .arg(ownerName.empty() ? name : ownerName)
                         .arg(missing),
                     owner, false);
}

/// Reports a channel whose CAN signal is missing. The channel itself still exists.
void reportLostSignal(SetupCheckModel& model, const RCPtr<SetupItem>& channel, const String& signal) {
    // A companion stays silent if its primary channel has lost the same signal. The signal name
    // arrives here without program endings, so the primary's lost name must be stripped in the
    // same way before the two are compared.
    const RCPtr<SetupItem> primary = ownerOfCompanion(channel);
    const std::optional<LostChannel> lost = findLostChannel(*primary, RID_INPUT);
    if (primary != channel && lost && withoutProgramEndings(lost->name) == signal) return; // already reported
    const RCPtr<SetupItem> owner = findOwningChannel(channel);
    const String name = itemDisplayName(*owner);
    // The shorter text avoids giving the same name twice when channel and signal are called alike.
    const char* const text = signal == name ? "Channel \"%0\" has lost its CAN signal."
                                            : "Channel \"%0\" has lost its CAN signal \"%1\".";
    model.addWarning(translate(text).arg(name).arg(signal), owner, false);
}

/// True for logic channels and others whose value is at most 1.
bool isNeverAboveOne(const RCPtr<SetupItem>& input) {
    SetupChannel* const channel = input ? input->getChannel() : nullptr;
    const ValueRange range = channel ? getValueRange(*channel) : ValueRange();
    // A range without a numeric upper end gives false, so an unknown range never causes a warning.
    // A range of 0 to 1 gives true, one of 0 to 100 gives false.
    return range.high.isNumber() && range.high.toDouble() <= 1;
}

/// True if the output's input turns it on and off.
bool isSwitched(const DriverOutput& output) {
    return output.isPwm() ? output.mode() == OutputDriveMode::OnOff : output.frequencySource() == 0;
}

/// Returns the fault that keeps an output from working, or null.
const char* findDriverProblem(const DriverOutput& output) {
    // Returns only the first fault found, so the tests run from a missing input to a missing
    // frequency. The text still contains the placeholder for the name, which checkDriver() fills
    // in.
    const OutputDriveMode mode = output.mode();
    if (isSwitched(output) || !output.isPwm()) return nullptr;
    const bool hasInput = output.item()->hasReference(RID_INPUT);
    // The frequency input is read from the leader of the group, not from this output, because the
    // outputs of a group share it.
    const bool hasFrequencyInput = output.groupLeader().item()->hasReference(RID_FREQUENCY_INPUT);
    const bool hasFixedDuty = mode == OutputDriveMode::VariableFrequency;
    // Only an output with fixed duty can do without its own input, and only if its group has a
    // frequency input.
    if (!hasInput && !(hasFixedDuty && hasFrequencyInput)) return "Low Side Driver \"%0\" has no input.";
    // An inverted output with a duty of 0 isn't reported, as the inversion keeps it on instead of
    // off.
    if (hasFixedDuty && output.duty() == 0 && !output.isInverted())
        return "Low Side Driver \"%0\" is never on, as its duty is 0.";
    // Without fixed duty, the input is the duty in percent. A logic channel that changes between 0
    // and 1 would therefore give at most 1 percent.
    if (!hasFixedDuty && isNeverAboveOne(output.inputChannel()))
        return "Low Side Driver \"%0\" has an input that sets its duty in percent, and is never above 1.";
    // A fixed frequency of 0 is no fault while the group follows its frequency input.
    const bool followsInput = hasFrequencyInput && output.groupUsesVariableFrequency();
    return output.frequency() == 0 && !followsInput ? "Low Side Driver \"%0\" has no frequency." : nullptr;
}

void checkDriver(SetupCheckModel& model, const RCPtr<SetupItem>& gauge) {
    // A gauge has no direct way to its driver data here, so the matching output is searched for
    // among all of them.
    for (const DriverOutput& output : DriverOutput::listAll(model.getSetup())) {
        if (output.item() != gauge) continue;
        const String name = gauge->getString(VID_NAME);
        if (const char* const problem = findDriverProblem(output))
            model.addWarning(translate(problem).arg(name), gauge, false);
    }
}

/// Reports a brightness input whose value is at most 1. The value is taken in percent, so the screen or the
/// LEDs would stay dark.
void checkBrightness(SetupCheckModel& model, const RCPtr<SetupItem>& manager) {
    const DisplayTypeInfo& display = model.getSetup().getDisplayType();
    // A number of 0 stands for an input that this display doesn't have, and no reference is looked
    // up for it.
    const uint16_t screen = display.hasBrightnessInput ? uint16_t(EventManagerItem::Input::Brightness) : 0;
    for (const uint16_t number : {screen, display.variableLEDBrightnessRID}) {
        const RCPtr<SetupItem> input = number ? manager->getReference(number) : nullptr;
        if (!isNeverAboveOne(input)) continue;
        // The warning is attached to the reference rather than to the manager, so that the two
        // brightness inputs can be told apart.
        model.addWarning(translate("%0: '%1' is read in percent, but is never above 1.")
                             .arg(EventManagerItem::inputName(display, number))
                             .arg(itemDisplayName(*input)),
                         manager->findReferenceItem(number), false);
    }
}

void checkLapTiming(SetupCheckModel& model) {
    using Input = LapTimingSetup::Input;
    const LapTimingSetup timing(model.getSetup());
    const RCPtr<SetupItem> collator = timing.collator();
    // The tests below only concern laps counted by GPS; other modes end here.
    if (!collator || timing.lapPredictMode() != LapTimingSetup::Mode::Gps) return;
    // Only the most basic fault is reported: missing track storage, then missing position
    // channels, then one channel used for both. The last test first makes sure that longitude
    // isn't null, as two missing channels would otherwise compare as equal.
    if (!timing.canKeepTracks())
        model.addWarning(
            translate("Lap Timing Setup: GPS counts no laps on this display, which can't store tracks."),
            collator, false);
    else if (!collator->hasReference(uint16_t(Input::Longitude)) ||
             !collator->hasReference(uint16_t(Input::Latitude)))
        model.addWarning(
            translate("Lap Timing Setup: GPS counts no laps without the channels of longitude and latitude."),
            collator, false);
    else if (timing.input(Input::Longitude) &&
             timing.input(Input::Longitude) == timing.input(Input::Latitude))
        model.addWarning(
            translate(
                "Lap Timing Setup: GPS counts no laps, as longitude and latitude are the same channel."),
            collator, false);
}

/// True if the channel is shown or read by anything except the program's own channels.
bool servesUser(const RCPtr<SetupItem>& channel) {
    const UnifiedChannel* const family = unifiedChannelOfItem(channel);
    // Among outputs, predefined channels and members of the same family don't count as users.
    // Among other holders, cross references, keypad events and monitor gauges don't count. The
    // reset events and the monitor gauge of a trip thus don't make it look used, but a visible
    // gauge does.
    const auto isOfUser = [&](const SetupItem& reference) {
        const RCPtr<SetupItem> holder = reference.getParent();
        const bool isProgramsOwn = holder->isPredefined() || unifiedChannelOfItem(holder) == family;
        return holder->getTid() == TID_OUTPUT
                   ? !isProgramsOwn
                   : holder->getTid() != TID_XREF && holder->getTid() != TID_KEYPAD_EVENT &&
                         !isMonitorGauge(*holder);
    };
    // All live members of the family are asked, since the user may show a companion instead of the
    // primary channel. A channel without a family gives false.
    return family && std::ranges::any_of(family->liveMembers(), [&](const SetupChannel* member) {
               return member->item()->hasReferrer(isOfUser);
           });
}

/// Returns the counter behind a predefined trip channel; null for other channels.
RCPtr<SetupItem> findTripCounter(const RCPtr<SetupItem>& channel) {
    if (!channel->isPredefined()) return nullptr;
    // The channel may stand at the end of several stages, so the sensor is looked for at the
    // source. A source that isn't an output has no sensor reference to read, and gives 0 and so
    // null.
    const RCPtr<SetupItem> counter = getRootSourceItem(channel);
    const uint16_t sensor = counter->getTid() == TID_OUTPUT ? getReferenceTid(*counter, RID_SENSOR) : 0;
    return sensor == TID_FUEL || sensor == TID_JW99_DISTANCE || sensor == TID_DIST_COUNTDOWN ? counter
                                                                                             : nullptr;
}

void checkTripCounter(SetupCheckModel& model, const RCPtr<SetupItem>& channel,
                      const RCPtr<SetupItem>& counter) {
    const TripInputs trips(model.getSetup());
    const String input =
        trips.hasOdometer() ? trips.inputName(counter) : String(); // otherwise, no page shows the input
    // An unset input only matters if the user can find it by name and something of the user's
    // depends on the count. An unused trip may stand still without a warning.
    if (input.empty() || counter->hasReference(RID_INPUT) || !servesUser(channel)) return;
    model.addWarning(translate("\"%0\" doesn't count, as Speed / Odometer has no %1.")
                         .arg(itemDisplayName(*channel))
                         .arg(input),
                     counter, false);
}

void checkMissingReferences(SetupCheckModel& model, const RCPtr<SetupItem>& channel, bool isEventManager) {
    for (const RCPtr<SetupItem>& reference : channel->getGroup(TID_REFERENCE)->items()) {
        const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
        // A reference that still leads to an item is in order. A broken one stays in the group and
        // keeps the name of what it pointed to, which is where the text for the message comes
        // from.
        if (channel->getReference(number)) continue;
        const String missing = withoutProgramEndings(reference->getString(VID_NAME));
        // The order of these cases matters, as only the first match reports. A missing sensor is
        // an error and comes first, then the inputs of the event manager, then lost CAN signals,
        // and the general warning takes the rest except shift light channels.
        if (number == RID_SENSOR)
            model.addError(translate("Missing sensor definition \"%1\" on channel \"%0\".")
                               .arg(itemDisplayName(*channel))
                               .arg(missing),
                           channel, false);
        else if (isEventManager)
            model.addWarning(translate("Reference to missing channel \"%1\" from %0.")
                                 .arg(EventManagerItem::inputName(model.getSetup().getDisplayType(), number))
                                 .arg(missing),
                             reference, false);
        else if (number == RID_INPUT && reference->getValueOr<uint16_t>(VID_REF, 0) == TID_SOURCE &&
                 hasLostSignal(channel))
            reportLostSignal(model, channel, missing);
        else if (!isShiftLightChannel(channel))
            reportMissingChannel(model, channel, missing);
    }
    // The loop above only sees references that exist, so an output without any sensor reference
    // has to be caught here.
    if (!channel->getReference(RID_SENSOR))
        model.addError(
            translate("Output \"%0\" is not associated with a sensor").arg(channel->getString(VID_NAME)),
            channel, false);
}

} // namespace

/// Returns the due channels of the setup itself, without those of other equipment.
std::vector<SetupCheckReferences::Item> SetupCheckReferences::dueChannels() {
    return dueItems(model.getSetup().getInfoItem()->findGroup(TID_OUTPUT));
}

void SetupCheckReferences::run() {
    if (model.mayRepair()) {
        // The repairs come first, so that removed channels aren't reported.
        removeLoops();
        removeUnusedStages();
    }
    checkChannels();
    checkOutputDrivers();
    if (!model.mayRepair()) return;
    // This follows the removal of unused stages, because such a stage may have been the last user
    // of a sensor.
    removeUnusedAutoSensors();
    linkAudioVolumeText(model);
}

void SetupCheckReferences::removeLoops() {
    // All channels of a new loop are due, as each leads to the changed one.
    std::vector<Item> channels;
    // Channels of all groups are collected, as a loop may pass through other equipment.
    for (const RCPtr<SetupGroup>& group : getChannelGroups(model.getSetup()))
        if (group->getTid() == TID_OUTPUT) std::ranges::copy(dueItems(group), std::back_inserter(channels));
    ChannelLoops loops(channels);
    // Links are only cut at channels of the setup itself; those of other equipment just help to
    // find the loops.
    for (const Item& channel : channels)
        if (channel->getParent() == model.getSetup().getInfoItem())
            removeCircularReferences(model, loops, channel);
}

void SetupCheckReferences::removeUnusedStages() {
    // The list is a separate vector that holds its own pointers, so removing channels doesn't
    // disturb the iteration.
    for (const Item& channel : dueChannels()) removeUnreferencedModifiers(model, channel);
}

void SetupCheckReferences::checkChannels() {
    for (const Item& channel : dueChannels()) {
        // The list was made before the checks began, so it can contain a channel that has been
        // removed since.
        if (!channel->isValid()) continue;
        const bool isEventManager = getReferenceTid(*channel, RID_SENSOR) == TID_EVENT_MGR;
        const bool isCollator = channel->getUtf8String(VID_NAME) == collatorName;
        inspect(channel, [&] {
            checkMissingReferences(model, channel, isEventManager);
            checkInputsOfSensor(model, channel);
            if (isCollator) checkLapTiming(model);
            if (isEventManager) {
                checkBrightness(model, channel);
                keepDue(channel); // the possible values also depend on other items
            }
            // The channel is tested again because a check above may have removed it.
            if (const Item counter = channel->isValid() ? findTripCounter(channel) : nullptr) {
                checkTripCounter(model, channel, counter);
                keepDue(channel); // other channels may lie between it and the counter
            }
        });
        // SetupCheckUnits only finds the channel of lap timing if it is marked as predefined.
        if (isCollator && model.mayRepair() && channel->isValid())
            channel->changeValueT<uint8_t>(VID_PREDEFINED, 1);
    }
}

void SetupCheckReferences::checkOutputDrivers() {
    const Item page = getPageItem(model.getSetup(), PAGE_ALL_SCREENS);
    for (const Item& gauge : dueItems(page ? page->findGroup(TID_GAUGE) : nullptr)) {
        const bool isSupply = gauge->getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_SENSOR_SUPPLY;
        // Other gauges on this page have no inputs that this check covers.
        if (!isSupply && !isOutputDriver(*gauge)) continue;
        if (!isSupply) keepDue(gauge); // the frequency depends on the other outputs of its group
        inspect(gauge, [&] {
            // These items are gauges and not channels, so checkMissingReferences() never sees
            // their references. The same three inputs are tried for supplies and drivers, and
            // those without a lost channel are skipped.
            for (const uint16_t number : {RID_INPUT, RID_FREQUENCY_INPUT, RID_SENSOR_SUPPLY})
                if (const std::optional<LostChannel> lost = findLostChannel(*gauge, number))
                    reportMissingChannel(model, gauge, withoutProgramEndings(lost->name));
            if (!isSupply) checkDriver(model, gauge);
        });
    }
}

void SetupCheckReferences::removeUnusedAutoSensors() {
    // Sensors are grouped by type, so each type in the table is visited to reach them all.
    for (const SensorTypeInfo& type : sensorTypeTable()) {
        for (const Item& sensor : dueItems(model.getSetup().getInfoItem()->findGroup(type.tid))) {
            // A predefined sensor would be created again when the setup is opened.
            if (!sensor->getBool(VID_AUTO, false) || sensor->isPredefined() || !sensor->isUnreferenced())
                continue;
            // The name is copied for the message, since the sensor is removed first.
            const String name = sensor->getString(VID_NAME);
            sensor->remove();
            tellOfTidying(model, translate("Removed unreferenced auto sensor \"%1\".").arg(name));
        }
    }
}
