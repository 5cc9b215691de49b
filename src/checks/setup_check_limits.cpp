#include "checks/setup_check_limits.h"

#include "can/transmit/can_transmit_msg.h"
#include "checks/channel_graph.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/conversion_numbers.h"
#include "setup/channels/exchanged_texts.h"
#include "setup/channels/gauge_format_text.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/sensor_types.h"

using quor::units::UnitID;

namespace {

/// Sensors that compute something else from a value in other units, without a number that could follow. Logic
/// channels have their limits, which follow where that can be.
constexpr uint16_t kindsToWarnOf[] = {TID_MATHS, TID_DIFFERENTIATOR, TID_INTEGRATOR, TID_ETA_SSR,
                                      TID_CASE,  TID_BIT_STRING,     TID_BITMAP_SEL, TID_ALARM};

bool isEventManager(const SetupItem& item) {
    return getReferenceTid(item, RID_SENSOR) == TID_EVENT_MGR;
}

/// The references whose values are used as they come: as duty, frequency or percents, or in a formula.
std::vector<uint16_t> plainInputs(const SetupItem& reader) {
    if (isOutputDriver(reader)) return {RID_INPUT, RID_FREQUENCY_INPUT};
    if (isEventManager(reader)) {
        const DisplayTypeInfo& display = reader.getSetup().getDisplayType();
        return {uint16_t(EventManagerItem::Input::Brightness), display.variableLEDBrightnessRID,
                pageSelectReference(display)};
    }
    const bool isKindToWarnOf = std::ranges::count(kindsToWarnOf, getReferenceTid(reader, RID_SENSOR)) != 0;
    return isKindToWarnOf ? getReferenceNumbers(reader) : std::vector<uint16_t>();
}

/// An LED rule stands in a group, and its limits in conditions.
quor::RCPtr<SetupItem> namedHolder(SetupItem& owner, const ChannelLimits& limits) {
    if (owner.getTid() != TID_LED_GROUP) return quor::RCPtr<SetupItem>(&owner);
    SetupItemAdaptor holder = limits.reader;
    while (holder.getString(VID_NAME).empty() && holder != SetupItemAdaptor(&owner))
        holder = holder.getParent();
    return owner.getSetup().getItemOfHandle(holder.storeItem());
}

quor::String displayNameOf(const SetupItem& reader) {
    if (reader.getTid() != TID_GAUGE) return itemDisplayName(reader);
    return pageDisplayName(*reader.getParent()) + ": " + reader.getString(VID_NAME);
}

quor::String tellOfUnits(const quor::String& reader, const quor::String& channel, const quor::String& former,
                         const quor::String& now) {
    return quor::translate("'%0' takes '%1' in \"%2\" now, and no longer in \"%3\".")
        .arg(reader)
        .arg(channel)
        .arg(now)
        .arg(former);
}

quor::String describe(const ExchangedText& exchanged, const quor::String& reader) {
    const char* const text = exchanged.now.empty()
                                 ? "'%0' compares '%1' with %2, which was \"%3\" and has no text now."
                                 : "'%0' compares '%1' with %2, which was \"%3\" and is \"%4\" now.";
    return quor::translate(text)
        .arg(reader)
        .arg(exchanged.channel)
        .arg(exchanged.limit)
        .arg(exchanged.former)
        .arg(exchanged.now);
}

bool keepUnits(SetupItem& reader, uint16_t reference, const UnitID& units) {
    return keepInputUnits(reader, units) || keepScriptInput(reader, reference, units);
}

/// Elsewhere in the reader, such as those of its colours: these are followed.
bool hasNumbers(const SetupItemAdaptor& reader, const SetupItemAdaptor& reference) {
    bool hasAny = false;
    forEachChannelLimits(reader, [&](const ChannelLimits& own) {
        hasAny |= !own.numbers.empty() && own.reader.findReferenceItem(own.reference) == reference;
    });
    return hasAny;
}

/// Whether the gauge's number has other digits now.
bool scaleFormat(SetupItem& gauge, const quor::units::UnitScaling& scaling) {
    if (gauge.getValueOr<uint16_t>(VID_GAUGE, 0) != GAUGE_VALUE) return false;
    const quor::String former = gauge.getString(VID_FORMAT), now = formatOfScaled(former, scaling.m);
    if (now != former) gauge.changeString(VID_FORMAT, now);
    return now != former;
}

} // namespace

void SetupCheckLimits::run() {
    formerExchangedTexts = std::exchange(exchangedTexts, {});
    const Item info = model.getSetup().getInfoItem();
    for (const Item& group : info->getGroup(TID_LED_GROUP)->items()) {
        follow(group);
        warnOfExchangedTexts(group);
    }
    for (const Item& channel : dueItems(info->findGroup(TID_OUTPUT))) {
        follow(channel);
        followSentSignals(channel);
        warnOfInputs(channel);
        warnOfExchangedTexts(channel);
    }
    for (const Item& page : info->getGroup(TID_SCREEN_PAGES)->items())
        for (const Item& gauge : dueItems(page->findGroup(TID_GAUGE))) {
            follow(gauge);
            warnOfInputs(gauge);
            warnOfExchangedTexts(gauge);
        }
    forgetRemovedReaders();
}

void SetupCheckLimits::follow(const Item& owner) {
    forEachChannelLimits(SetupItemAdaptor(owner.get()),
                         [&](const ChannelLimits& limits) { followLimits(*owner, limits); });
}

void SetupCheckLimits::followLimits(SetupItem& owner, const ChannelLimits& limits) {
    const Setup& setup = model.getSetup();
    const SetupItemAdaptor reference = limits.reader.findReferenceItem(limits.reference);
    if (limits.numbers.empty() && limits.reader.getReference(RID_SENSOR).getTid() == TID_SCALAR) {
        // It has no numbers yet that could be for former units.
        known.erase(setup.getItemOfHandle(reference.storeItem()));
        if (model.mayRepair()) takeLimitsLabel(reference);
        return;
    }
    if (limits.numbers.empty()) return tellOfShownUnits(Item(&owner), limits);
    const SetupItemAdaptor channel = limits.channel();
    // Between a filter and its input comes a conversion when the user gives it other units, with a new
    // reference.
    const bool isOfFilter = sensorTypeInfoOf(limits.reader.getReference(RID_SENSOR)).keepsUnits;
    const Item reader = setup.getItemOfHandle((isOfFilter ? limits.reader : reference).storeItem());
    if (!channel) {
        // It may come back in other units, also after the setup was closed.
        const auto found = known.find(reader);
        if (found != known.end() && model.mayRepair()) labelLimits(reference, found->second.units);
        known.erase(reader);
        return;
    }
    const UnitID label = model.mayRepair() ? takeLimitsLabel(reference) : UnitID();
    const Known now{channel.getString(VID_NAME), limits.units()};
    const std::optional<UnitID> former = noteUnits(reader, now, label);
    if (!former) return;
    const auto scaling = findUnitsConversion(setup, *former, now.units);
    if (!scaling) return tellOfOtherNumbers(namedHolder(owner, limits), now.channel, *former, now.units);
    if (scaling->isIdentity()) return;
    if (owner.getTid() == TID_OUTPUT) unshareSensor(owner);
    forEachChannelLimits(limits.reader, [&](ChannelLimits& own) {
        if (own.reader.findReferenceItem(own.reference) == reference)
            for (ChannelLimits::Number& number : own.numbers) number.convert(*scaling);
    });
    // One that passes its input on by now isn't looked after here.
    const bool hasLostNumbers = owner.getTid() == TID_OUTPUT && limits.reference == RID_INPUT &&
                                !owner.getString(VID_UNITS).empty() && passesInputOn(owner);
    if (hasLostNumbers && getInputUnits(owner).isEmpty()) setInputUnits(owner, now.units);
    if (owner.getTid() != TID_GAUGE) return;
    if (limits.reference == RID_CHANNEL) scaleFormat(owner, *scaling);
    tellOfGauge(Item(&owner), *former, now.units);
}

/// Whoever changes units here sees it, unless the number hardly fits its format by then. A copy from another
/// setup shows other numbers in the same place.
void SetupCheckLimits::tellOfShownUnits(const Item& reader, const ChannelLimits& shown) {
    const SetupItemAdaptor channel = shown.channel();
    const UnitID now = shown.units();
    const SetupItemAdaptor reference = shown.reader.findReferenceItem(shown.reference);
    if (!channel || hasNumbers(shown.reader, reference)) return;
    const UnitID label = model.mayRepair() ? takeLimitsLabel(reference) : UnitID();
    std::optional<UnitID> former = label;
    if (reader->getTid() == TID_GAUGE)
        former = noteUnits(model.getSetup().getItemOfHandle(reference.storeItem()),
                           {channel.getString(VID_NAME), now}, label);
    if (!former || former->isEmpty() || now.isEmpty() || former == now) return;
    const auto scaling = findUnitsConversion(model.getSetup(), *former, now);
    if (scaling && (scaling->isIdentity() || keepUnits(*reader, shown.reference, *former))) return;
    const bool hasOtherFormat = scaling && scaleFormat(*reader, *scaling);
    if (hasOtherFormat || !label.isEmpty())
        tellOfOtherNumbers(reader, channel.getString(VID_NAME), *former, now);
}

/// A dial whose ends were round numbers has odd ones now.
void SetupCheckLimits::tellOfGauge(const Item& gauge, const UnitID& former, const UnitID& now) {
    const Item page = gauge->getParent();
    if (page->getValueOr<uint16_t>(VID_IDNUM, 0) == PAGE_ALL_SCREENS) return;
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    const auto tell = [&](const quor::String& from, const quor::String& to) -> quor::String {
        return quor::translate("%0: %1: Its scale and limits are in \"%2\" now, and no longer in \"%3\".")
            .arg(pageDisplayName(*page))
            .arg(gauge->getString(VID_NAME))
            .arg(to)
            .arg(from);
    };
    model.addChange(tell, units.abbreviationOf(former), units.abbreviationOf(now), gauge);
}

/// Nobody knows how to convert them.
void SetupCheckLimits::tellOfOtherNumbers(const Item& reader, const quor::String& channel,
                                          const UnitID& former, const UnitID& now) {
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    const auto tell = [&](const quor::String& from, const quor::String& to) {
        return tellOfUnits(displayNameOf(*reader), channel, from, to);
    };
    model.addChange(tell, units.abbreviationOf(former), units.abbreviationOf(now), reader);
}

void SetupCheckLimits::followSentSignals(const Item& channel) {
    const CanTransmitMsg message(channel);
    if (!message) return;
    for (const CanTransmitSignal& signal : message.signals()) {
        const Item source = signal.sourceChannel();
        if (!source || signal.hasUnits()) continue;
        const UnitID now = signal.effectiveUnits();
        const std::optional<UnitID> former = noteUnits(signal.item(), {source->getString(VID_NAME), now});
        if (!former) continue;
        const auto scaling = findUnitsConversion(model.getSetup(), now, *former);
        if (!scaling)
            tellOfOtherNumbers(channel, source->getString(VID_NAME), *former, now);
        else if (!scaling->isIdentity())
            signal.setUnits(*former);
    }
}

void SetupCheckLimits::warnOfInputs(const Item& reader) {
    inspect(reader, [&] {
        for (const uint16_t number : plainInputs(*reader)) warnOfInput(reader, number);
    });
}

bool SetupCheckLimits::isListed(const quor::String& warning) const {
    return std::ranges::any_of(model.rows(), [&](const auto& row) { return row->message == warning; });
}

void SetupCheckLimits::warnOfInput(const Item& reader, uint16_t number) {
    // The stage that counts pages from 0 or 1 has no units.
    const bool selectsPages =
        isEventManager(*reader) && number == pageSelectReference(model.getSetup().getDisplayType());
    const Item numbering = selectsPages ? pageSelectConversion(reader) : nullptr;
    const ChannelLimits input =
        numbering ? ChannelLimits{numbering.get(), RID_INPUT, {}} : ChannelLimits{reader.get(), number, {}};
    const SetupItemAdaptor source = input.channel();
    if (!source) return;
    const Known now{source.getString(VID_NAME), input.units()};
    Known& first = known.try_emplace(reader->findReferenceItem(number), now).first->second;
    // Who clears the list has seen it.
    const bool isAccepted = !first.warning.empty() && !isListed(first.warning);
    if (first.channel != now.channel || first.units.isEmpty() || isAccepted) first = now;
    first.warning.clear();
    const auto scaling = findUnitsConversion(model.getSetup(), first.units, now.units);
    const bool hasLimit = getReferenceTid(*reader, RID_SENSOR) == TID_ALARM;
    if (scaling && (scaling->isIdentity() || hasLimit)) return;
    if (scaling && model.mayRepair() && keepUnits(*reader, number, first.units)) return;
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    const bool isOfManager = isEventManager(*reader);
    first.warning =
        tellOfUnits(isOfManager ? EventManagerItem::inputName(model.getSetup().getDisplayType(), number)
                                : itemDisplayName(*reader),
                    now.channel, units.abbreviationOf(first.units), units.abbreviationOf(now.units));
    model.addWarning(first.warning, isOfManager ? reader->findReferenceItem(number) : reader, false);
}

void SetupCheckLimits::warnOfExchangedTexts(const Item& owner) {
    forEachComparison(owner.get(), [&](const ChannelLimits& comparison) {
        const SetupItemAdaptor reference = comparison.reader.findReferenceItem(comparison.reference);
        if (!hasExchangedText(reference) || !comparison.channel()) return;
        const std::optional<ExchangedText> exchanged = findExchangedText(comparison);
        const Item holder = namedHolder(*owner, comparison);
        const quor::String warning =
            exchanged ? describe(*exchanged, displayNameOf(*holder)) : quor::String();
        if (!exchanged || (formerExchangedTexts.contains(warning) && !isListed(warning))) {
            if (model.mayRepair()) forgetExchangedText(reference);
            return;
        }
        exchangedTexts.insert(warning);
        model.addWarning(warning, holder, false);
        keepDue(owner);
    });
}

std::optional<UnitID> SetupCheckLimits::noteUnits(const Item& reader, const Known& now, const UnitID& label) {
    const auto found = known.find(reader);
    std::optional<UnitID> former;
    if (!label.isEmpty())
        former = label;
    else if (found != known.end() && found->second.channel == now.channel)
        former = found->second.units;
    if (!model.mayRepair()) former.reset();
    // A new channel gets its units after its name, and one that has lost its source may get it back.
    const bool isOpen = former && now.units.isEmpty();
    known[reader] = isOpen ? Known{now.channel, *former} : now;
    return isOpen || former == now.units ? std::nullopt : former;
}

void SetupCheckLimits::forgetRemovedReaders() {
    constexpr size_t fewReaders = 1'000;
    if (known.size() < 2 * std::max(knownAfterPurge, fewReaders)) return;
    std::erase_if(known, [](const auto& entry) { return !entry.first->isValid(); });
    knownAfterPurge = known.size();
}
