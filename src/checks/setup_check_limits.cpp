/*
 * Compares the units in which a reader last saw a channel with those of today, and adapts the
 * reader's numbers or input units. The changes of the due channels are gathered first, since the
 * later steps read channels through that record. Limits go from follow to convertLimits, which
 * reports what it altered. Inputs and sent signals go through unitsToKeep, which decides by the
 * label stored at the reference; the label is then renewed, so that the next run starts from the
 * present units.
 */
#include "checks/setup_check_limits.h"

#include <algorithm>

#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/conversion_channel.h"
#include "checks/channel_graph.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "framework/services/file_version.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/signal_numbers.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/sensor_types.h"

using quor::units::UnitID;

namespace {

bool isEventManager(const SetupItem& item) {
    return getReferenceTid(item, RID_SENSOR) == TID_EVENT_MGR;
}

/// Returns the inputs that are read as plain numbers, such as the brightness.
std::vector<uint16_t> computedInputs(const quor::RCPtr<SetupItem>& reader) {
    // Output drivers and event managers have fixed lists, which may name inputs that aren't
    // connected; followInputs skips those for which readChannel returns nothing. Other readers are
    // asked for each of their references.
    if (isOutputDriver(*reader)) return {RID_INPUT, RID_FREQUENCY_INPUT};
    if (isEventManager(*reader)) {
        const DisplayTypeInfo& display = reader->getSetup().getDisplayType();
        return {uint16_t(EventManagerItem::Input::Brightness), display.variableLEDBrightnessRID,
                pageSelectReference(display)};
    }
    std::vector<uint16_t> numbers = getReferenceNumbers(*reader);
    std::erase_if(numbers, [&](uint16_t number) { return !computesWith(reader.get(), number); });
    return numbers;
}

// An input with a units setting of its own is judged by that setting, others by the units kept for
// them.
UnitID unitsTaken(const quor::RCPtr<SetupItem>& reader, uint16_t number) {
    return hasInputUnits(*reader, number) ? getInputUnits(*reader) : keptInputUnits(reader, number);
}

/// Returns the item that messages name, such as the LED rule or the reader of a filter.
quor::RCPtr<SetupItem> namedHolder(SetupItem& owner, const ChannelLimits& limits) {
    if (owner.getTid() != TID_LED_GROUP) {
        const quor::RCPtr<SetupItem> item(&owner), reader = readerOfFilter(item);
        return reader ? reader : item;
    }
    // An LED limit may belong to a nested item without a name, so the search climbs through the
    // parents to the first one that has a name. It stops at the LED group even if that has none.
    SetupItemAdaptor holder = limits.reader;
    while (holder.getString(VID_NAME).empty() && holder != SetupItemAdaptor(&owner))
        holder = holder.getParent();
    return owner.getSetup().getItemOfHandle(holder.storeItem());
}

quor::String displayNameOf(const SetupItem& reader) {
    if (reader.getTid() != TID_GAUGE) return itemDisplayName(reader);
    // The page tells apart gauges with equal names: "Oil" on a page shown as "Main" becomes "Main:
    // Oil".
    return pageDisplayName(*reader.getParent()) + ": " + reader.getString(VID_NAME);
}

} // namespace

void noteSavedUnits(Setup& setup) {
    const Velmora5::Session store = setup.getSession();
    const SetupItemAdaptor contents = Velmora5::getItemAt(store.root(), findInfoItemTid(store.root()), 0);
    // Labels are dropped before the new ones are written; the other way round, fresh labels could
    // be dropped as well.
    dropOldLabels(contents, quor::parseVersion(contents.getString(VID_EDITOR_VERSION)));
    labelNumbers(contents);
}

void SetupCheckLimits::run() {
    const Item info = model.getSetup().getInfoItem();
    const std::vector<Item> channels = dueItems(info->findGroup(TID_OUTPUT));
    // The record is brought up to date even if repairs aren't allowed, hence the test comes after
    // it.
    changes.follow(channels);
    if (!model.mayRepair()) return;
    for (const Item& group : info->getGroup(TID_LED_GROUP)->items()) follow(group);
    for (const Item& channel : channels) {
        follow(channel);
        followReceivedNumbers(channel);
        followSentSignals(channel);
        followInputs(channel);
    }
    // Gauges follow after all channels, since followInputs may change the units of a channel that
    // a gauge reads, and notes that in the record.
    for (const Item& page : info->getGroup(TID_SCREEN_PAGES)->items())
        for (const Item& gauge : dueItems(page->findGroup(TID_GAUGE))) {
            follow(gauge);
            followInputs(gauge);
        }
}

// ---- Limits

void SetupCheckLimits::follow(const Item& owner) {
    forEachChannelLimits(SetupItemAdaptor(owner.get()),
                         [&](const ChannelLimits& limits) { followLimits(*owner, limits); });
}

void SetupCheckLimits::followLimits(SetupItem& owner, const ChannelLimits& limits) {
    const Item reader = model.getSetup().getItemOfHandle(limits.reader.storeItem());
    std::optional<ChannelAsRead> now = readChannel(reader, limits.reference, changes);
    if (now) now->shown = limits.units(); // the units in which values reach the reader
    const UnitID own = limits.ownUnits();
    const LimitUnits units = followUnits(*reader->findReferenceItem(limits.reference), now, own);
    // Other units with an identity scaling change only the unit that is stored with the limit. A
    // scaling from °C to °F also converts the numbers, so that 100 becomes 212.
    if (units.now != own || !units.scaling.isIdentity()) convertLimits(owner, limits, units);
}

void SetupCheckLimits::convertLimits(SetupItem& owner, const ChannelLimits& limits, const LimitUnits& units) {
    // A sensor can serve several outputs, so an output gets its own before numbers change or a
    // label outside the reference is written. A label at the reference belongs to this reader
    // alone and needs no separate sensor.
    const bool areInSensor = !units.scaling.isIdentity() || limits.labelled.getTid() != TID_REFERENCE;
    if (areInSensor && owner.getTid() == TID_OUTPUT) unshareSensor(owner);
    quor::StringList before, after;
    // The limits are read anew, because unsharing may have given the owner another sensor to write
    // to. Only those with the same reader and reference are converted, as the reader can have
    // limits for further inputs.
    forEachChannelLimits(limits.reader, [&](ChannelLimits& own) {
        if (own.reader != limits.reader || own.reference != limits.reference) return;
        own.setOwnUnits(units.now);
        if (units.scaling.isIdentity()) return;
        for (ChannelLimits::Number& number : own.numbers) {
            const auto text = [&](const UnitID& unit) {
                return textWithUnit(number.value(),
                                    {.unit = unit, .system = model.getSetup().getUnitSystem()});
            };
            const double former = number.value();
            // The text must be made before the conversion overwrites the number.
            const quor::String formerText = text(units.former);
            number.convert(units.scaling);
            // Numbers that stay equal are left out of the message: 0 bar is also 0 kPa.
            if (number.value() == former) continue;
            before.push_back(formerText);
            after.push_back(text(units.now));
        }
    });
    // A mere change of the label isn't reported.
    if (!before.empty()) reportLimits(owner, limits, quor::join(before, ", "), quor::join(after, ", "));
}

void SetupCheckLimits::reportLimits(SetupItem& owner, const ChannelLimits& limits, const quor::String& before,
                                    const quor::String& after) {
    const Item holder = namedHolder(owner, limits);
    if (getReferenceTid(owner, RID_SENSOR) == TID_ALARM)
        model.addWarning(quor::translate("Updated Logic Channel '%0' limit (%1 => %2) due to change of input "
                                         "units on row %3")
                             .arg(displayNameOf(*holder))
                             .arg(before)
                             .arg(after)
                             .arg(limits.reference),
                         holder, true);
    else
        model.addWarning(quor::translate("Updated limits of '%0' (%1 => %2) due to change of units of '%3'")
                             .arg(displayNameOf(*holder))
                             .arg(before)
                             .arg(after)
                             .arg(limits.channel().getString(VID_NAME)),
                         holder, true);
}

// ---- Numbers in calculations

void SetupCheckLimits::followInputs(const Item& reader) {
    // Each input is compared with its label, converted if needed, and labelled anew. An input
    // without a readable channel keeps its old label, so that the comparison can still be made
    // once a channel is back.
    for (const uint16_t number : computedInputs(reader)) {
        const std::optional<ChannelAsRead> now = readChannel(reader, number, changes);
        if (!now) continue;
        const std::optional<UnitID> label = inputLabel(reader->findReferenceItem(number).get());
        if (const auto kept = unitsToKeep(label, unitsTaken(reader, number), *now)) {
            const bool isInSight = hasInputUnits(*reader, number);
            // Units are written only if they differ, which avoids touching a shared sensor without
            // need.
            if (isInSight && getInputUnits(*reader) != kept->taken) {
                writeInputUnits(reader, kept->taken);
                changes.noteUnits(reader); // for limits that are checked later
            }
            convertInput(reader, number, kept->shown, kept->taken);
            if (UnifiedChannel* const family = isInSight ? unifiedChannelOfItem(reader) : nullptr)
                updateCompanions(*family);
            // Displays with a fixed page numbering need the same channel for `RID_INPUT` and
            // `RID_PAGE_SELECT`.
            if (isEventManager(*reader) && number == RID_PAGE_SELECT &&
                !model.getSetup().getDisplayType().hasSelectablePageNumbering)
                reader->setReference(RID_INPUT, reader->getReference(number));
        }
        // The label is renewed even if nothing was converted. With the old label, the next run
        // would take the same change for a new one and convert again.
        setInputLabel(reader->findReferenceItem(number).get(), now->shown);
    }
}

/// Stores the units of a channel's input. A shared sensor stays shared if all its channels get the same
/// units.
void SetupCheckLimits::writeInputUnits(const Item& reader, const UnitID& taken) {
    constexpr uint16_t sharedTids[] = {TID_SCALAR, TID_FUNCTION, TID_BIT_STRING};
    const Item sensor = reader->getReference(RID_SENSOR);
    const std::vector<Item> others = channelsSharingSensor(*reader);
    // Sharing is considered only for the listed sensor types. The sensor is looked at after the
    // test for other channels, so that it isn't accessed for a channel that shares nothing.
    const bool isShared =
        !others.empty() && !hasCommonScalar(*reader) && std::ranges::count(sharedTids, sensor->getTid());
    // An empty label stands for the units in which the channel is computed. A channel without a
    // label gives no proof of its units and counts as different.
    const auto takesTheSame = [&](const Item& other) {
        const std::optional<UnitID> label = inputLabel(other->findReferenceItem(RID_INPUT).get());
        const std::optional<ChannelAsRead> now = readChannel(other, RID_INPUT, changes);
        return label && (label->isEmpty() && now ? now->made : *label) == taken;
    };
    // If two channels share a sensor and both took °C, one entry in the sensor serves both. If the
    // other took °F, the units are set through this reader instead.
    if (isShared && std::ranges::all_of(others, takesTheSame))
        sensor->changeString(VID_INPUT_UNITS, taken.toText());
    else
        setInputUnits(*reader, taken);
}

void SetupCheckLimits::followSentSignals(const Item& channel) {
    const CanTransmitMsg message(channel);
    if (!message) return;
    for (const CanTransmitSignal& signal : message.signals()) {
        // If the signal has a conversion channel, that one reads the input in its place. The label
        // nevertheless stays at the signal's own reference, where it is both read and renewed.
        const Item conversion = conversionChannelOf(*signal.item());
        const std::optional<ChannelAsRead> now =
            readChannel(conversion ? conversion : signal.item(), RID_INPUT, changes);
        if (!now) continue;
        const std::optional<UnitID> label = inputLabel(signal.item()->findReferenceItem(RID_INPUT).get());
        if (const auto kept = unitsToKeep(label, signal.hasUnits() ? signal.units() : UnitID(), *now)) {
            signal.setUnits(kept->taken);
            // The conversion channel is looked up again, since setting the units may have added or
            // replaced it.
            if (const Item converting = conversionChannelOf(*signal.item()))
                convertInput(converting, RID_INPUT, kept->shown, kept->taken);
        }
        setInputLabel(signal.item()->findReferenceItem(RID_INPUT).get(), now->shown);
    }
}

std::optional<SetupCheckLimits::Conversion> SetupCheckLimits::unitsToKeep(const std::optional<UnitID>& label,
                                                                          const UnitID& taken,
                                                                          const ChannelAsRead& now) const {
    // Without a label, the former units are unknown and there is nothing to compare.
    if (!label) return std::nullopt;
    UnitID shownBefore = now.meaningOf(*label), shown = now.shown;
    const Setup& setup = model.getSetup();
    if (now.isSameNumber) {
        // A channel without units shows the number as it was computed.
        const UnitID &madeBefore = now.madeBefore.isEmpty() ? now.made : now.madeBefore,
                     &made = now.made.isEmpty() ? now.madeBefore : now.made;
        // A channel may have had no units at all. If its number is now known to be in V but is
        // shown in mV, the former units count as V, and a reader without units of its own gets
        // 2000 mV converted back to 2.
        if (shownBefore.isEmpty() && now.madeBefore.isEmpty()) shownBefore = madeBefore;
        if (shown.isEmpty()) shown = made;
        // Both conversions lead from the computed to the shown number. With equal factor and
        // offset, the reader receives the same figures as before, whatever the units are called.
        const auto before = findUnitsConversion(setup, madeBefore, shownBefore),
                   after = findUnitsConversion(setup, made, shown);
        // Only the name of the unit has changed
        if (before && after && before->m == after->m && before->c == after->c) return std::nullopt;
    }
    if (shownBefore == shown || shownBefore.isEmpty() || shown.isEmpty()) return std::nullopt;
    // Nothing was converted to a unit that isn't known, such as "Psi", or of another quantity.
    const bool isConverted = !taken.isEmpty() && findUnitsConversion(setup, shownBefore, taken);
    // A reader that takes psi keeps psi if the former units could be converted to it. Without
    // units of its own, it got the plain number, so that after a change from bar to kPa it has to
    // go on reading bar: 200 kPa arrive as 2.
    const UnitID& kept = isConverted ? taken : shownBefore;
    // If this conversion fails, a renamed number may still be followed. Say a number computed and
    // taken in V is now called bar and shown in kPa: kPa can't become V, so the result is kPa to
    // bar, and 200 kPa arrive as the same 2.
    if (findUnitsConversion(setup, shown, kept)) return Conversion{shown, kept};
    // The number has got the name of another quantity: who took 2 V takes 2 bar now.
    if (now.isSameNumber && kept == now.madeBefore) return Conversion{shown, now.made};
    return std::nullopt;
}

/// Converts the numbers that users have entered for a signal after a change of the channel's conversion.
void SetupCheckLimits::followReceivedNumbers(const Item& channel) {
    const std::optional<ChannelNumber> former = changes.before(channel);
    // The entered numbers are converted only if the channel had a scaling before and still has
    // one. Companions are passed over, so that the numbers are handled once, through the channel
    // that owns them.
    if (former && former->scaling && signalScaling(*channel) && ownerOfCompanion(channel) == channel)
        for (const Item& holder : numberHolders(channel))
            keepReceivedNumbers(channel, holder, *former->scaling);
}
