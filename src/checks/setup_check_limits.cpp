#include "checks/setup_check_limits.h"

#include <algorithm>
#include <utility>

#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/conversion_channel.h"
#include "checks/channel_graph.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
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

UnitID unitsTaken(const quor::RCPtr<SetupItem>& reader, uint16_t number) {
    return hasInputUnits(*reader, number) ? getInputUnits(*reader) : keptInputUnits(reader, number);
}

/// Returns the item that messages name, such as the LED rule or the reader of a filter.
quor::RCPtr<SetupItem> namedHolder(SetupItem& owner, const ChannelLimits& limits) {
    if (owner.getTid() != TID_LED_GROUP) {
        const quor::RCPtr<SetupItem> item(&owner), reader = readerOfFilter(item);
        return reader ? reader : item;
    }
    SetupItemAdaptor holder = limits.reader;
    while (holder.getString(VID_NAME).empty() && holder != SetupItemAdaptor(&owner))
        holder = holder.getParent();
    return owner.getSetup().getItemOfHandle(holder.storeItem());
}

quor::String displayNameOf(const SetupItem& reader) {
    if (reader.getTid() != TID_GAUGE) return itemDisplayName(reader);
    return pageDisplayName(*reader.getParent()) + ": " + reader.getString(VID_NAME);
}

} // namespace

void SetupCheckLimits::run() {
    const Item info = model.getSetup().getInfoItem();
    for (const Item& group : info->getGroup(TID_LED_GROUP)->items()) follow(group);
    for (const Item& channel : dueItems(info->findGroup(TID_OUTPUT))) {
        follow(channel);
        followReceivedNumbers(channel);
        followSentSignals(channel);
        followInputs(channel);
    }
    for (const Item& page : info->getGroup(TID_SCREEN_PAGES)->items())
        for (const Item& gauge : dueItems(page->findGroup(TID_GAUGE))) {
            follow(gauge);
            followInputs(gauge);
        }
    forgetRemovedReaders();
}

// ---- Limits

void SetupCheckLimits::follow(const Item& owner) {
    forEachChannelLimits(SetupItemAdaptor(owner.get()),
                         [&](const ChannelLimits& limits) { followLimits(*owner, limits); });
}

void SetupCheckLimits::followLimits(SetupItem& owner, const ChannelLimits& limits) {
    const Item reader = model.getSetup().getItemOfHandle(limits.reader.storeItem());
    const SetupItemAdaptor reference = limits.reader.findReferenceItem(limits.reference);
    std::optional<ChannelAsRead> now = readChannel(reader, limits.reference);
    if (now) now->shown = limits.units(); // the units in which values reach the reader
    const std::optional<ChannelAsRead> last = noteChannel(compared, reader, limits.reference, now);
    if (!model.mayRepair()) return;
    const LimitUnits units = unitsOfLimit(last, now, UnitID::fromText(reference.getString(VID_UNITS)));
    if (units.now.isEmpty() || (now && now->shown == units.now))
        takeLimitsLabel(reference);
    else
        labelLimits(reference, units.now);
    if (units.former != units.now) convertLimits(owner, limits, units);
}

void SetupCheckLimits::convertLimits(SetupItem& owner, const ChannelLimits& limits, const LimitUnits& units) {
    const Setup& setup = model.getSetup();
    const auto scaling = findUnitsConversion(setup, units.former, units.now);
    if (!scaling || scaling->isIdentity()) return;
    if (owner.getTid() == TID_OUTPUT) unshareSensor(owner);
    const SetupItemAdaptor reference = limits.reader.findReferenceItem(limits.reference);
    quor::StringList before, after;
    forEachChannelLimits(limits.reader, [&](ChannelLimits& own) {
        if (own.reader.findReferenceItem(own.reference) != reference) return;
        for (ChannelLimits::Number& number : own.numbers) {
            const auto text = [&](const UnitID& unit) {
                return textWithUnit(number.holder.getValueOr<double>(number.vid, 0),
                                    {.unit = unit, .system = setup.getUnitSystem()});
            };
            const double former = number.holder.getValueOr<double>(number.vid, 0);
            const quor::String formerText = text(units.former);
            number.convert(*scaling);
            if (number.holder.getValueOr<double>(number.vid, 0) == former) continue;
            before.push_back(formerText);
            after.push_back(text(units.now));
        }
    });
    if (before.empty()) return;
    const Item holder = namedHolder(owner, limits);
    model.addWarning(quor::translate("Updated limits of '%0' (%1 => %2) due to change of units of '%3'")
                         .arg(displayNameOf(*holder))
                         .arg(quor::join(before, ", "))
                         .arg(quor::join(after, ", "))
                         .arg(limits.channel().getString(VID_NAME)),
                     holder, true);
}

// ---- Numbers in calculations

void SetupCheckLimits::followInputs(const Item& reader) {
    for (auto entry = computed.lower_bound({reader, 0});
         entry != computed.end() && entry->first.first == reader;)
        entry = reader->hasReference(entry->first.second) ? std::next(entry) : computed.erase(entry);
    for (const uint16_t number : computedInputs(reader)) {
        std::optional<ChannelAsRead> now = readChannel(reader, number);
        if (!now) continue;
        now->taken = unitsTaken(reader, number);
        const auto kept = unitsToKeep(reader, number, *now);
        if (!kept) continue;
        const bool isInSight = hasInputUnits(*reader, number);
        if (isInSight && getInputUnits(*reader) != kept->taken) writeInputUnits(reader, kept->taken);
        convertInput(reader, number, kept->shown, kept->taken);
        if (UnifiedChannel* const family = isInSight ? unifiedChannelOfItem(reader) : nullptr)
            updateCompanions(*family);
        // Displays with a fixed page numbering need the same channel for `RID_INPUT` and `RID_PAGE_SELECT`.
        if (isEventManager(*reader) && number == RID_PAGE_SELECT &&
            !model.getSetup().getDisplayType().hasSelectablePageNumbering)
            reader->setReference(RID_INPUT, reader->getReference(number));
    }
}

/// Stores the units of a channel's input. A shared sensor stays shared if all its channels get the same
/// units.
void SetupCheckLimits::writeInputUnits(const Item& reader, const UnitID& taken) {
    constexpr uint16_t sharedTids[] = {TID_SCALAR, TID_FUNCTION, TID_BIT_STRING};
    const Item sensor = reader->getReference(RID_SENSOR);
    const std::vector<Item> others = channelsSharingSensor(*reader);
    const bool isShared =
        !others.empty() && !hasCommonScalar(*reader) && std::ranges::count(sharedTids, sensor->getTid());
    const auto takesTheSame = [&](const Item& other) {
        const auto last = computed.find({other, RID_INPUT});
        if (last == computed.end()) return false;
        const std::optional<ChannelAsRead> now = readChannel(other, RID_INPUT);
        return (last->second.shown.isEmpty() && now ? now->made : last->second.shown) == taken;
    };
    if (isShared && std::ranges::all_of(others, takesTheSame))
        sensor->changeString(VID_INPUT_UNITS, taken.toText());
    else
        setInputUnits(*reader, taken);
}

void SetupCheckLimits::followSentSignals(const Item& channel) {
    const CanTransmitMsg message(channel);
    if (!message) return;
    for (const CanTransmitSignal& signal : message.signals()) {
        const Item conversion = conversionChannelOf(*signal.item());
        std::optional<ChannelAsRead> now = readChannel(conversion ? conversion : signal.item(), RID_INPUT);
        if (!now) continue;
        if (signal.hasUnits()) now->taken = signal.units();
        const auto kept = unitsToKeep(signal.item(), RID_INPUT, *now);
        if (!kept) continue;
        signal.setUnits(kept->taken);
        if (const Item converting = conversionChannelOf(*signal.item()))
            convertInput(converting, RID_INPUT, kept->shown, kept->taken);
    }
}

std::optional<SetupCheckLimits::Conversion> SetupCheckLimits::unitsToKeep(const Item& reader, uint16_t number,
                                                                          const ChannelAsRead& now) {
    std::optional<ChannelAsRead> last = noteChannel(computed, reader, number, now);
    if (!model.mayRepair()) return std::nullopt;
    // A copied reference has a label with the units of the original's channel.
    if (const Item reference = reader->findReferenceItem(number); reference && !now.shown.isEmpty())
        if (const UnitID label = takeLimitsLabel(reference.get()); !label.isEmpty())
            last = {now.name, label, now.made, now.maker, now.isMeasured, {}};
    if (!last || last->name != now.name) return std::nullopt;
    UnitID shownBefore = last->shown, shown = now.shown;
    const Setup& setup = model.getSetup();
    if (last->maker == now.maker) {
        // A channel without units shows the number as it was computed.
        const UnitID &madeBefore = last->made.isEmpty() ? now.made : last->made,
                     &made = now.made.isEmpty() ? last->made : now.made;
        if (shownBefore.isEmpty()) shownBefore = madeBefore;
        if (shown.isEmpty()) shown = made;
        const auto before = findUnitsConversion(setup, madeBefore, shownBefore),
                   after = findUnitsConversion(setup, made, shown);
        // Only the name of the unit has changed
        if (before && after && before->m == after->m && before->c == after->c) return std::nullopt;
    }
    if (shownBefore == shown || shownBefore.isEmpty() || shown.isEmpty()) return std::nullopt;
    const UnitID& taken = !now.taken.isEmpty()     ? now.taken
                          : !last->taken.isEmpty() ? last->taken
                                                   : shownBefore;
    if (!findUnitsConversion(setup, shown, taken)) return std::nullopt;
    computed[{reader, number}].taken = taken;
    return Conversion{shown, taken};
}

/// Converts the numbers that users have entered for a signal after a change of the channel's conversion.
void SetupCheckLimits::followReceivedNumbers(const Item& channel) {
    if (ownerOfCompanion(channel) != channel) return;
    const std::optional<SignalScaling> now = signalScaling(*channel);
    const auto found = received.find(channel);
    const auto former = found == received.end() ? std::nullopt : std::optional(found->second);
    if (now == former) return;
    if (now)
        received[channel] = *now;
    else
        received.erase(found);
    if (model.mayRepair() && former && now)
        for (const Item& holder : numberHolders(channel)) keepReceivedNumbers(channel, holder, *former);
}

void SetupCheckLimits::forgetRemovedReaders() {
    constexpr size_t fewReaders = 1'000;
    if (compared.size() + computed.size() < 2 * std::max(knownAfterPurge, fewReaders)) return;
    for (ChannelsAsRead* const known : {&compared, &computed})
        std::erase_if(*known, [](const auto& entry) { return !entry.first.first->isValid(); });
    std::erase_if(received, [](const auto& entry) { return !entry.first->isValid(); });
    knownAfterPurge = compared.size() + computed.size();
}
