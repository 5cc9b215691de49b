/*
 * Brings the speed, distance, logger and text message channels of a setup into the form that its
 * display needs. Speed input, odometer and trip form a chain: each step returns the channel that
 * the next one reads, so their order is fixed. Channels with an older name are renamed in place
 * and keep their identity, while a channel that merely occupies a needed name gets another one.
 * The predefined mark tells a later run that a channel has already been taken over. The logger and
 * text message steps don't depend on this chain.
 */
#include "checks/setup_check_predefined.h"

#include "features/events/keypad_events.h"
#include "framework/base/translate.h"
#include "logdata/logger/logger_setup.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/companion_upgrade.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"

using quor::String;
using quor::translate;
using quor::units::UnitID;

namespace {

// Both names are compared with names stored in setups, so they are neither translated nor open to
// rewording.
constexpr const char* oldOdometerName = "ODOMETER km";
constexpr const char* oldTripName = "Distance Trip km";
// Units are written as a quantity and a unit with a colon between them, which is the form that the
// items store and UnitID::fromText() parses.
constexpr const char* odometerInputUnits = "speed:km/s";
constexpr const char* odometerUnits = "distance:km";

/// A run of this check. Running a step again changes nothing.
class PredefinedUpgrade {
  public:
    using Item = quor::RCPtr<SetupItem>;

    explicit PredefinedUpgrade(SetupCheckModel& model)
        : model(model), setup(model.getSetup()), info(*setup.getInfoItem()) {}

    // Returns the channel that feeds the odometer. The presence of the predefined value, not its
    // content, decides whether the existing channel is kept untouched. Without it, the channel
    // belongs to the user and makes room for a new one.
    Item upgradeSpeedInput() {
        if (const Item known = findOutput("Speed Input")) {
            if (known->hasValue(VID_PREDEFINED)) return known;
            renameOutOfTheWay(known);
        }
        const Item speed = findOrCreateOutput("Speed Input");
        // The speed that the old odometer used has priority over the GPS channel. This lookup goes
        // by the old name, so it must come before upgradeOdometer() renames that channel.
        Item source = takeSpeedOfOldOdometer();
        if (!source) source = findOutput("GPSi_Speed");
        if (!source && setup.getDisplayType().id == DISPLAY_KLX_JW7)
            model.addError(translate("Could not find GPSi_Speed channel"), {}, true);
        speed->setUtf8(VID_SEMANTIC, "speed");
        speed->insertValueT<uint8_t>(VID_UNITS_PASSTHROUGH, 1);
        speed->setReference(RID_SENSOR, findOrCreateSensor(setup, TID_SCALAR, "Speed Input"));
        speed->setReference(RID_INPUT, source);
        return speed;
    }

    // An odometer that is already predefined only gets its sensor repaired. Otherwise the name is
    // freed first, and then the old channel is renamed or a new one created. The result is the
    // channel with the visible name, while most settings go to its primary channel.
    Item upgradeOdometer(const Item& speed) {
        UnitID shownUnits;
        if (const Item known = findOutput("Odometer")) {
            const Item holder = primaryChannelItem(known);
            if (holder->hasValue(VID_PREDEFINED)) {
                repairOdometerSensor(holder);
                return known;
            }
            const Item old = findOutput(oldOdometerName);
            // Here "Odometer" only shows "ODOMETER km" in other units. If it showed miles, for
            // example, it is removed, the miles are remembered, and the old channel takes over
            // both the name and the miles.
            if (old && InputModifierChain(holder, RID_INPUT).source() == old && passesThrough(*holder)) {
                shownUnits = overriddenUnitsOf(*holder);
                removeRelay(known);
            }
            // A removed relay is no longer valid and needs no new name. Any other channel still
            // blocks "Odometer" at this point.
            if (known->isValid()) renameOutOfTheWay(known);
        }
        const Item odometer = adoptOrCreateOutput(oldOdometerName, "Odometer");
        const Item holder = primaryChannelItem(odometer);
        repairOdometerSensor(holder);
        holder->changeString(VID_UNITS, odometerUnits);
        holder->changeString(VID_SEMANTIC, "odometer");
        holder->setReference(RID_INPUT, speed);
        holder->changeValueT<SensorOutputType>(VID_OUTPUT_TYPE, SensorOutputType::Numeric);
        // Units are only present if a relay was removed above. Readers of the odometer must then
        // be kept on kilometres, as they would otherwise compute with the units that are now
        // shown.
        if (!shownUnits.isEmpty()) {
            keepKilometres(*odometer, shownUnits);
            overrideUnits(*holder, shownUnits.toText());
        }
        addMonitorChannel(odometer);
        return odometer;
    }

    void upgradeDistanceTrip(const Item& odometer) {
        // A trip without the predefined mark is the user's own and is moved aside before the old
        // trip channel is adopted.
        Item trip = findOutput("Distance Trip");
        if (!trip || !primaryChannelItem(trip)->hasValue(VID_PREDEFINED)) {
            if (trip) renameOutOfTheWay(trip);
            // This must be asked before the adoption, which renames the old channel and would make
            // the lookup fail. Only a trip taken over from the old name gets kilometres as its
            // input units.
            const bool isInKilometres = bool(findOutput(oldTripName));
            trip = adoptOrCreateOutput(oldTripName, "Distance Trip");
            const Item holder = primaryChannelItem(trip);
            if (isInKilometres) holder->changeString(VID_INPUT_UNITS, odometerUnits);
            holder->changeString(VID_SEMANTIC, "distance_trip");
            holder->changeValueT<uint8_t>(VID_UNITS_PASSTHROUGH, 1);
            holder->setReference(RID_INPUT, odometer);
            addResetEvents(trip);
        }
        // This stands outside the branch above, so a trip that was upgraded earlier and has lost
        // its sensor gets one too. An adopted trip that has a sensor keeps it.
        if (!trip->getReference(RID_SENSOR))
            trip->setReference(RID_SENSOR, findOrCreate(TID_JW99_DISTANCE, "Distance Trip"));
    }

    void upgradeLogger() {
        LoggerSetup(setup.shared_from_this()).makeLoggerItem();
        upgradeLogStatus();
        // A null result means that nothing was renamed, so a second run reports nothing.
        if (const Item total = renamePredefined("Log Mem Total", "Log Mem Total (kB)"))
            model.addInfo(translate("Setup Upgrade: Renamed 'Log Mem Total' to 'Log Mem Total (kB)'."),
                          total);
        if (const Item free = renamePredefined("Log Mem Free", "Log Mem Free (kB)"))
            model.addInfo(translate("Setup Upgrade: Renamed 'Log Mem Free' to 'Log Mem Free (kB)'."), free);
    }

    void removeTextMessages() {
        const Item sensor = info.itemAt(TID_TXT_MSG_SSR, 0);
        if (!sensor) return;
        for (const Item& reference : sensor->getReferrers()) {
            // Referrers are reference items, and the channel is the parent that holds them.
            // Parents other than outputs are left alone.
            const Item channel = reference->getParent();
            if (!channel || channel->getTid() != TID_OUTPUT) continue;
            model.addInfo(
                translate("Removed unsupported text message channel '%0'.").arg(channel->getString(VID_NAME)),
                {});
            removeChannelItem(*channel);
        }
        model.addInfo(translate("Removed unsupported text message sensor."), {});
        // The sensor may already have gone together with its last channel, so its validity is
        // checked again.
        if (sensor->isValid()) sensor->remove();
    }

  private:
    // ---- Items

    Item findOutput(const char* name) const { return info.findLocalUtf8(TID_OUTPUT, VID_NAME, name); }

    Item findOrCreate(uint16_t tid, const char* name) {
        if (const Item known = info.findLocalUtf8(tid, VID_NAME, name)) return known;
        const Item item = info.appendItem(tid);
        item->setUtf8(VID_NAME, name);
        return item;
    }

    // The type and the predefined mark are only written to a new channel. A channel found by name
    // comes back unchanged, so callers must first move a foreign one out of the way.
    Item findOrCreateOutput(const char* name) {
        if (const Item known = findOutput(name)) return known;
        const Item output = findOrCreate(TID_OUTPUT, name);
        output->insertValueT<SensorOutputType>(VID_OUTPUT_TYPE, SensorOutputType::Numeric);
        output->insertValueT<uint8_t>(VID_PREDEFINED, 1);
        return output;
    }

    // Renames the old item instead of replacing it. If a separate primary channel stands behind
    // it, as with a filtered "ODOMETER km", the visible item becomes "Odometer" and the primary
    // one gets the same name plus the sensor ending, adjusted if that is taken. Both are marked as
    // predefined, since the upgrade steps look for the mark on the primary channel.
    Item adoptOrCreateOutput(const char* oldName, const char* name) {
        const Item old = findOutput(oldName);
        if (!old) return findOrCreateOutput(name);
        const Item holder = primaryChannelItem(old);
        old->setName(name);
        old->changeValueT<uint8_t>(VID_PREDEFINED, 1);
        if (holder == old) return old;
        holder->setName(freeChannelName(setup, String(name) + ChannelSuffix::sensor));
        holder->changeValueT<uint8_t>(VID_PREDEFINED, 1);
        return old;
    }

    static bool passesThrough(const SetupItem& holder) {
        return isIdentityScalar(holder.getReference(RID_SENSOR).get());
    }

    // Stored override text counts only while its flag is set; otherwise the result is empty units.
    static UnitID overriddenUnitsOf(const SetupItem& holder) {
        const bool isSet = holder.getBool(VID_IS_UNITS_OVERRIDE, false);
        return isSet ? UnitID::fromText(holder.getString(VID_UNITS_OVERRIDE)) : UnitID();
    }

    // Text and flag belong together: overriddenUnitsOf() ignores the text without the flag.
    static void overrideUnits(SetupItem& holder, const String& units) {
        holder.changeString(VID_UNITS_OVERRIDE, units);
        holder.changeValueT<uint8_t>(VID_IS_UNITS_OVERRIDE, 1);
    }

    // A channel with companions is renamed as a family, so that their names stay in step. An item
    // outside any family just gets the new name.
    static void renameWithCompanions(const Item& channel, const String& name) {
        if (UnifiedChannel* const family = unifiedChannelOfItem(channel))
            family->rename(name);
        else
            channel->setName(name);
    }

    // ---- Channels with names of predefined ones

    void renameOutOfTheWay(const Item& channel) {
        // The old name is saved here because the message shows both, and the channel only knows
        // the new one afterwards.
        const String name = channel->getString(VID_NAME);
        renameWithCompanions(channel, freeChannelName(setup, name));
        model.addInfo(
            translate("Setup Upgrade: '%0' channel renamed to '%1' to avoid conflict with predefined "
                      "channel.")
                .arg(name)
                .arg(channel->getString(VID_NAME)),
            channel);
    }

    /// Removes a channel that only passed on a value in other units.
    void removeRelay(const Item& channel) {
        // The primary channel and the name are both reached through the channel, so they are
        // fetched before it is removed.
        const Item holder = primaryChannelItem(channel);
        const String name = channel->getString(VID_NAME);
        removeChannelItem(*channel);
        removeChannelItem(*holder);
        model.addInfo(
            translate("Setup Upgrade: '%0' channel removed to avoid conflict with predefined channel.")
                .arg(name),
            {});
    }

    // ---- Speed and distance

    /// Returns the channel from which the old odometer reads the speed.
    Item takeSpeedOfOldOdometer() {
        const Item named = findOutput(oldOdometerName);
        const Item odometer = named ? primaryChannelItem(named) : nullptr;
        const Item input = odometer ? InputModifierChain(odometer, RID_INPUT).source() : nullptr;
        if (!input) return nullptr;
        const Item holder = primaryChannelItem(input);
        const Item origin = InputModifierChain(holder, RID_INPUT).source();
        // The input is a relay if it overrides units, leaves the value unchanged, reads another
        // output and serves nothing but the odometer. If one condition fails, removing it would
        // change a value or take a channel from another reader.
        const bool isRelay = holder->getBool(VID_IS_UNITS_OVERRIDE, false) && passesThrough(*holder) &&
                             origin && origin->getTid() == TID_OUTPUT && servesOnly(*input, odometer);
        if (isRelay) {
            // The relay's units must be handed on while it still exists. The odometer then reads
            // the origin directly, as its former input is gone.
            handUnitsOn(*holder, origin);
            removeRelay(input);
            odometer->setReference(RID_INPUT, origin);
            return origin;
        }
        // An override that is already set is respected. Only a speed without one is forced to
        // km/s.
        if (overriddenUnitsOf(*holder).isEmpty()) {
            overrideUnits(*holder, odometerInputUnits);
            nameOutputUnits({holder}, setup.getEditorVersion());
            model.addInfo(translate("Setup Upgrade: Forced override units on '%0' to km/s.")
                              .arg(holder->getString(VID_NAME)),
                          holder);
        }
        return input;
    }

    // Cross references and the modifier stages between the channel and its user don't count as
    // other users. With speed, filter and odometer in a row, the filter is ignored, but a gauge
    // showing the speed makes this false.
    static bool servesOnly(const SetupItem& channel, const Item& user) {
        const std::vector<Item> stages = InputModifierChain(user, RID_INPUT).stages();
        return !channel.hasReferrer([&](SetupItem& reference) {
            const Item holder = reference.getParent();
            return holder != user && holder->getTid() != TID_XREF &&
                   std::ranges::find(stages, holder) == stages.end();
        });
    }

    void handUnitsOn(const SetupItem& relay, const Item& origin) {
        // Units that the origin already has win over those of the relay.
        if (!UnitID::fromText(origin->getString(VID_UNITS)).isEmpty()) return;
        const UnitID units = UnitID::fromText(relay.getString(VID_UNITS));
        origin->changeString(VID_UNITS, units.toText());
        model.addInfo(translate("Setup Upgrade: Set output units on '%0' to %1.")
                          .arg(origin->getString(VID_NAME))
                          .arg(units.unit),
                      origin);
    }

    /// Makes the reset button reset the trip.
    void addResetEvents(const Item& trip) {
        // Each kind of press has its own event, so a click, a long click and a hold are all
        // covered. Existing events are reused, and a null result is skipped.
        for (const EventKind press : {EventKind::Click, EventKind::LongClick, EventKind::Hold}) {
            const Item event = KeypadEvents(setup).findOrCreateKeypadEvent(
                PAGE_ALL_SCREENS, EventEffectCode::Reset, EventKey::Reset, press, trip);
            if (event) event->changeValueT<uint16_t>(VID_PRIORITY, 1);
        }
    }

    /// Lets formulas and sensors go on taking the odometer in kilometres when it is shown in other units.
    static void keepKilometres(const SetupItem& odometer, const UnitID& shown) {
        const UnitID kilometres = UnitID::fromText(odometerUnits);
        // A reader without a setting for input units gets a conversion from the shown units to
        // kilometres. One that has the setting gets kilometres there, but only if it is empty, so
        // a deliberate choice survives.
        for (const Item& reference : odometer.getReferrers()) {
            const Item reader = reference->getParent();
            const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
            if (!computesWith(reader.get(), number)) continue;
            if (!hasInputUnits(*reader, number))
                convertInput(reader, number, shown, kilometres);
            else if (getInputUnits(*reader).isEmpty())
                setInputUnits(*reader, kilometres);
        }
    }

    void repairOdometerSensor(const Item& odometer) {
        Item sensor = odometer->getReference(RID_SENSOR);
        // A missing or wrong sensor is replaced by the existing "ODOMETERSSR", which is reported
        // as a fix. If there is none, it is created silently, as happens for a new odometer.
        if (!sensor || sensor->getTid() != TID_ODOMETER_SSR) {
            sensor = info.findLocalUtf8(TID_ODOMETER_SSR, VID_NAME, "ODOMETERSSR");
            if (sensor) model.addInfo(translate("Fixed an issue with the Odometer setup"), odometer);
            if (!sensor) sensor = findOrCreate(TID_ODOMETER_SSR, "ODOMETERSSR");
            odometer->setReference(RID_SENSOR, sensor);
        }
        // Only empty units are filled in: km/s for the input and km for the result.
        for (const auto& [vid, units] :
             {std::pair(VID_INPUT_UNITS, odometerInputUnits), {VID_UNITS, odometerUnits}})
            if (sensor->getString(vid).empty()) sensor->setUtf8(vid, units);
    }

    // ---- The logger

    Item findOutput(const char* name, ChannelFilterWord filter) const {
        // A channel that has the name but fails the filter is treated like a missing one.
        const Item channel = findOutput(name);
        return channel && passesFilter(filter, computeChannelFlags(*channel)) ? channel : nullptr;
    }

    void upgradeLogStatus() {
        const Item status = findOutput("Log Status", ChannelFlag::Predefined | ChannelFlag::Text);
        const Item flags = info.findLocalUtf8(TID_FLAGS, VID_NAME, "Log Status");
        // The sensor is switched only if both the text channel and the flags item exist, and a
        // channel already on flags is left as it is.
        if (!status || !flags) return;
        const Item present = status->getReference(RID_SENSOR);
        if (present && present->getTid() == TID_FLAGS) return;
        status->setReference(RID_SENSOR, flags);
        model.addInfo(translate("Setup Upgrade: Changed Log Status sensor type."), status);
    }

    Item renamePredefined(const char* oldName, const char* name) {
        const Item channel = findOutput(oldName, ChannelFlag::Predefined);
        // If the new name is taken, the old channel stays as it is, since two channels would
        // otherwise share a name.
        if (!channel || findOutput(name)) return nullptr;
        renameWithCompanions(channel, name);
        return channel;
    }

    SetupCheckModel& model;
    // Must stay declared before info, which is initialised from it.
    Setup& setup;
    SetupItem& info;
};

} // namespace

void SetupCheckPredefined::run() {
    if (!model.mayRepair()) return;
    const DisplayTypeInfo& display = model.getSetup().getDisplayType();
    const SetupUndoScope scope(model.getSetup(), SetupUndoScope::Mode::Amend);
    PredefinedUpgrade upgrade(model);
    if (display.hasOdometer)
        upgrade.upgradeDistanceTrip(upgrade.upgradeOdometer(upgrade.upgradeSpeedInput()));
    if (display.hasLogging) upgrade.upgradeLogger();
    if (!display.hasTextMessage) upgrade.removeTextMessages();
}
