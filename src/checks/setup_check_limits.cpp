#include "checks/setup_check_limits.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/conversion_channel.h"
#include "checks/channel_graph.h"
#include "features/logic/notification_messages.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/page_select_channel.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/conversion_numbers.h"
#include "setup/channels/display_names.h"
#include "setup/channels/gauge_format_text.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/signal_numbers.h"
#include "setup/channels/typed_format.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/sensor_types.h"

using quor::units::UnitID;
using quor::units::UnitScaling;

namespace {

bool isEventManager(const SetupItem& item) {
    return getReferenceTid(item, RID_SENSOR) == TID_EVENT_MGR;
}

/// The references whose values are used as they come: as duty, frequency or percents, or in a formula. Logic
/// channels have their limits, which follow where that can be.
std::vector<uint16_t> watchedInputs(const SetupItem& reader) {
    if (isEventManager(reader)) {
        const DisplayTypeInfo& display = reader.getSetup().getDisplayType();
        return {uint16_t(EventManagerItem::Input::Brightness), display.variableLEDBrightnessRID,
                pageSelectReference(display)};
    }
    const bool hasLimits = getReferenceTid(reader, RID_SENSOR) == TID_ALARM;
    return hasCodes(reader) || hasLimits ? getReferenceNumbers(reader) : plainInputs(reader);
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

quor::String tellOfFormat(const SetupItem& gauge) {
    return " " + quor::translate("Its format is \"%0\" now.").arg(gauge.getString(VID_FORMAT)).text();
}

bool keepUnits(SetupItem& reader, uint16_t reference, const UnitID& units) {
    if (hasCodes(reader)) return keepInputUnits(reader, units);
    if (!isPlainInput(reader, reference)) return false;
    const DisplayTypeInfo& display = reader.getSetup().getDisplayType();
    const bool isKept = keepInput(reader, reference, units);
    // Such displays get the channel under both numbers.
    if (isKept && isEventManager(reader) && reference == RID_PAGE_SELECT &&
        !display.hasSelectablePageNumbering)
        reader.setReference(RID_INPUT, reader.getReference(reference));
    return isKept;
}

/// Elsewhere in the reader, such as those of its colours: these are followed.
bool hasNumbers(const SetupItemAdaptor& reader, const SetupItemAdaptor& reference) {
    bool hasAny = false;
    forEachChannelLimits(reader, [&](const ChannelLimits& own) {
        hasAny |= !own.numbers.empty() && own.reader.findReferenceItem(own.reference) == reference;
    });
    return hasAny;
}

bool isDial(const SetupItem& gauge) {
    const auto type = gauge.getValueOr<uint16_t>(VID_GAUGE, 0);
    return type == GAUGE_ROUND_TACHO || type == GAUGE_BAR_TACHO;
}

/// Of a gauge that shows values as numbers: its format.
std::optional<quor::String> formatOfGauge(const SetupItem& gauge) {
    const quor::String format = gauge.getString(VID_FORMAT);
    if (isDial(gauge)) return format.empty() ? "#" : format;
    return gauge.getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_VALUE ? std::optional(format) : std::nullopt;
}

/// How many decimals the numbers beside the ticks of a dial have.
size_t decimalsOfTicks(const SetupItem& dial) {
    constexpr size_t most = 3;
    const double divisor = std::max(1.0, double(dial.getValueOr<uint32_t>(VID_DIVISOR, 1)));
    const double first = dial.getValueOr<double>(VID_MIN, 0) / divisor,
                 step = dial.getValueOr<double>(VID_GRATICULE_SIZE, 1) / divisor;
    const auto isWhole = [](double number) { return std::abs(number - std::round(number)) < 1e-6; };
    size_t decimals = 0;
    for (double scale = 1; decimals < most && !(isWhole(first * scale) && isWhole(step * scale)); scale *= 10)
        ++decimals;
    return decimals;
}

size_t decimalsOf(const quor::String& format) {
    const size_t point = format.find(L'.');
    return point == format.npos ? 0 : format.length() - point - 1;
}

/// The channel that converts what is sent is new.
void sendUnits(const CanTransmitSignal& signal, const UnitID& units, const UnitID& lost) {
    signal.setUnits(units);
    const quor::RCPtr<SetupItem> conversion = lost.isEmpty() ? nullptr : conversionChannelOf(*signal.item());
    if (!conversion) return;
    keepLostUnits(conversion->findReferenceItem(RID_INPUT).get(), lost);
    updateCompanions(*unifiedChannelOfItem(conversion));
}

} // namespace

void SetupCheckLimits::run() {
    toldChanges.clear();
    const Item info = model.getSetup().getInfoItem();
    for (const Item& group : info->getGroup(TID_LED_GROUP)->items()) {
        follow(group);
    }
    for (const Item& channel : dueItems(info->findGroup(TID_OUTPUT))) {
        follow(channel);
        followReceivedNumbers(channel);
        followSentSignals(channel);
        followMessages(channel);
        warnOfInputs(channel);
    }
    for (const Item& page : info->getGroup(TID_SCREEN_PAGES)->items())
        for (const Item& gauge : dueItems(page->findGroup(TID_GAUGE))) {
            follow(gauge);
            warnOfInputs(gauge);
        }
    forgetRemovedReaders();
}

void SetupCheckLimits::follow(const Item& owner) {
    forEachChannelLimits(SetupItemAdaptor(owner.get()),
                         [&](const ChannelLimits& limits) { followLimits(*owner, limits); });
}

SetupCheckLimits::Change SetupCheckLimits::readUnits(const SetupItemAdaptor& reference, const Item& channel,
                                                     const UnitID& shown) {
    const UnitID lost = lostUnits(reference, channel);
    const UnitID label = model.mayRepair() ? takeUnitsOfNumbers(reference, channel) : UnitID();
    if (!lost.isEmpty()) return {label, lost};
    if (!reference || shown.isEmpty()) return {label, shown};
    const Item reader = model.getSetup().getItemOfHandle(reference.getParent().storeItem());
    const bool isNamed = isOnlyNamed(reader->getReference(reference.getValueOr<uint16_t>(VID_RID, 0)));
    return {isNamed ? shown : label, shown};
}

void SetupCheckLimits::followLimits(SetupItem& owner, const ChannelLimits& limits) {
    const Setup& setup = model.getSetup();
    const SetupItemAdaptor reference = limits.reader.findReferenceItem(limits.reference);
    const SetupItemAdaptor channel = limits.channel();
    if (limits.numbers.empty() && limits.reader.getReference(RID_SENSOR).getTid() == TID_SCALAR) {
        // It has no numbers yet that could be for former units.
        known.erase(setup.getItemOfHandle(reference.storeItem()));
        readUnits(reference, setup.getItemOfHandle(channel.storeItem()), {});
        return;
    }
    if (limits.numbers.empty()) return tellOfShownUnits(Item(&owner), limits);
    // Between a filter and its input comes a conversion when the user gives it other units, with a new
    // reference.
    const bool isOfFilter = sensorTypeInfoOf(limits.reader.getReference(RID_SENSOR)).keepsUnits;
    const Item reader = setup.getItemOfHandle((isOfFilter ? limits.reader : reference).storeItem());
    if (!channel) return waitForChannel(reader, reference);
    const auto [label, units] =
        readUnits(reference, setup.getItemOfHandle(channel.storeItem()), limits.units());
    const Known now{channel.getString(VID_NAME), units}, last = known[reader];
    const std::optional<UnitID> former = noteUnits(reader, now, label);
    if (!former) return;
    const auto scaling = findUnitsConversion(setup, *former, now.units);
    if (!scaling) {
        UnitID told = now.units;
        if (!label.isEmpty() && !last.units.isEmpty()) {
            // The numbers went back into the channel's own units, and these have another name now.
            followGauge(owner, limits, last.units, label);
            told = outputKind(setup.getItemOfHandle(channel.storeItem())).unit;
        }
        return tellOfOtherNumbers(namedHolder(owner, limits), now.channel, *former, told);
    }
    takeBackOtherNumbers(namedHolder(owner, limits), now.channel, last.units, label);
    if (scaling->isIdentity()) return;
    convertNumbers(*setup.getItemOfHandle(reference.storeItem()), *scaling);
    // One that passes its input on by now isn't looked after here.
    const bool hasLostNumbers = owner.getTid() == TID_OUTPUT && limits.reference == RID_INPUT &&
                                !getNamedUnits(owner).isEmpty() && passesInputOn(owner);
    if (hasLostNumbers && getInputUnits(owner).isEmpty()) setInputUnits(owner, now.units);
    followGauge(owner, limits, *former, now.units);
}

void SetupCheckLimits::waitForChannel(const Item& reader, const SetupItemAdaptor& reference) {
    const auto found = known.find(reader);
    if (found == known.end()) return;
    if (model.mayRepair()) labelLimits(reference, found->second.units);
    known.erase(found);
}

void SetupCheckLimits::followGauge(SetupItem& owner, const ChannelLimits& limits, const UnitID& former,
                                   const UnitID& now) {
    if (owner.getTid() != TID_GAUGE || former == now) return;
    const bool hasOtherFormat = limits.reference == RID_CHANNEL && fitFormat(Item(&owner), former, now);
    tellOfGauge(Item(&owner), former, now, hasOtherFormat);
}

/// Whoever changes units here sees it, unless the number hardly fits its format by then. A copy from another
/// setup shows other numbers in the same place.
void SetupCheckLimits::tellOfShownUnits(const Item& reader, const ChannelLimits& shown) {
    const SetupItemAdaptor channel = shown.channel();
    const SetupItemAdaptor reference = shown.reader.findReferenceItem(shown.reference);
    if (!reference || hasNumbers(shown.reader, reference)) return;
    const Item key = model.getSetup().getItemOfHandle(reference.storeItem());
    if (!channel) return waitForChannel(key, reference);
    const auto [label, now] =
        readUnits(reference, model.getSetup().getItemOfHandle(channel.storeItem()), shown.units());
    std::optional<UnitID> former = label;
    if (reader->getTid() == TID_GAUGE)
        former = noteUnits(key, {channel.getString(VID_NAME), now}, label);
    else if (!label.isEmpty())
        known[key] = {channel.getString(VID_NAME), label};
    if (!former || former->isEmpty() || now.isEmpty() || former == now) return;
    const auto scaling = findUnitsConversion(model.getSetup(), *former, now);
    if (scaling && (scaling->isIdentity() || keepUnits(*reader, shown.reference, *former))) return;
    const bool hasOtherFormat = scaling && fitFormat(reader, *former, now);
    if (hasOtherFormat || !label.isEmpty())
        tellOfOtherNumbers(reader, channel.getString(VID_NAME), *former, now, hasOtherFormat);
}

/// A dial whose ends were round numbers has odd ones now.
void SetupCheckLimits::tellOfGauge(const Item& gauge, const UnitID& former, const UnitID& now,
                                   bool hasOtherFormat) {
    const Item page = gauge->getParent();
    if (page->getValueOr<uint16_t>(VID_IDNUM, 0) == PAGE_ALL_SCREENS) return;
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    const auto tell = [&](const quor::String& from, const quor::String& to) -> quor::String {
        return quor::translate("%0: %1: Its scale and limits are in \"%2\" now, and no longer in \"%3\".")
                   .arg(pageDisplayName(*page))
                   .arg(gauge->getString(VID_NAME))
                   .arg(to)
                   .arg(from)
                   .text() +
               (hasOtherFormat && !to.empty() ? tellOfFormat(*gauge) : quor::String());
    };
    tellOnce(tell, units.abbreviationOf(former), units.abbreviationOf(now), gauge);
}

/// Nobody knows how to convert them.
void SetupCheckLimits::tellOfOtherNumbers(const Item& reader, const quor::String& channel,
                                          const UnitID& former, const UnitID& now, bool hasOtherFormat) {
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    const auto tell = [&](const quor::String& from, const quor::String& to) {
        return tellOfUnits(displayNameOf(*reader), channel, from, to) +
               (hasOtherFormat && !to.empty() ? tellOfFormat(*reader) : quor::String());
    };
    tellOnce(tell, units.abbreviationOf(former), units.abbreviationOf(now), reader);
}

void SetupCheckLimits::takeBackOtherNumbers(const Item& reader, const quor::String& channel,
                                            const UnitID& last, const UnitID& label) {
    if (!label.isEmpty() && isToldOfNumbers(reader, channel, last) &&
        !findUnitsConversion(model.getSetup(), last, label))
        tellOfOtherNumbers(reader, channel, last, label);
}

void SetupCheckLimits::tellOnce(const Tell& tell, const quor::String& from, const quor::String& to,
                                const Item& reader) {
    if (toldChanges.emplace(tell({}, {}), from, to).second) model.addChange(tell, from, to, reader);
}

quor::String SetupCheckLimits::fittingFormat(const Item& holder, const quor::String& present,
                                             const UnitID& former, const UnitID& now) {
    const Setup& setup = model.getSetup();
    Format& known = formats[holder];
    const bool isOwn = !known.units.isEmpty() && known.made == present &&
                       findUnitsConversion(setup, known.units, former).has_value();
    if (!isOwn) {
        known = {.typed = present, .units = former, .made = present};
        // The setup may have been closed since.
        const std::optional<TypedFormat> kept = TypedFormat::of(holder.get());
        const auto since = kept ? findUnitsConversion(setup, kept->units, former) : std::nullopt;
        if (since && formatOfScaled(kept->text, since->m) == present)
            known = {.typed = kept->text, .units = kept->units, .made = present};
    }
    const auto scaling = findUnitsConversion(setup, known.units, now);
    known.made = scaling ? formatOfScaled(known.typed, scaling->m) : present;
    return known.made;
}

/// Whether the gauge's numbers have other digits now.
bool SetupCheckLimits::fitFormat(const Item& gauge, const UnitID& former, const UnitID& now) {
    const std::optional<quor::String> present = formatOfGauge(*gauge);
    if (!present) return false;
    quor::String fitting = fittingFormat(gauge, *present, former, now);
    // A dial that got more decimals may have round numbers all the same.
    Format& format = formats[gauge];
    const size_t decimals = decimalsOf(fitting), wanted = decimalsOf(format.typed);
    if (const size_t needed = isDial(*gauge) ? std::max(decimalsOfTicks(*gauge), wanted) : decimals;
        needed < decimals)
        fitting = format.made = fitting.substr(0, fitting.length() - decimals + needed - (needed == 0));
    if (fitting == *present) return false;
    gauge->changeString(VID_FORMAT, fitting);
    if (fitting == format.typed)
        TypedFormat::forget(gauge.get());
    else
        TypedFormat{format.typed, format.units}.keepFor(gauge.get());
    return true;
}

/// The values that stand in the texts of a notification.
void SetupCheckLimits::followMessages(const Item& notification) {
    if (getReferenceTid(*notification, RID_SENSOR) != TID_ERROR_STRING) return;
    const NotificationMessages messages(notification);
    for (uint32_t row = 0; row < messages.count(); ++row) {
        const Item value = messages.input(row, NotificationMessages::Input::Label);
        if (!value) continue;
        const Item inputs = notification->findLocal<uint16_t>(TID_GROUP, VID_IDNUM, uint16_t(row));
        const auto [label, now] =
            readUnits(inputs->findReferenceItem(RID_INPUT).get(), value, limitKind(value).unit);
        const std::optional<UnitID> former =
            noteUnits(messages.messageAt(row), {value->getString(VID_NAME), now}, label);
        if (!former || former->isEmpty()) continue;
        // The unit may stand in the text, which nobody sees while he chooses other units.
        if (const auto scaling = findUnitsConversion(model.getSetup(), *former, now);
            !now.isEmpty() && scaling && !scaling->isIdentity())
            tellOfOtherNumbers(notification, value->getString(VID_NAME), *former, now);
        constexpr auto format = NotificationMessages::Text::Format;
        messages.setText(row, format,
                         fittingFormat(messages.messageAt(row), messages.text(row, format), *former, now));
    }
}

/// A number is kept as it was typed: as the channel's value while that has a factor, and else as it stands in
/// the frame.
void SetupCheckLimits::followReceivedNumbers(const Item& channel) {
    if (ownerOfCompanion(channel) != channel) return;
    const std::optional<SignalScaling> now = signalScaling(*channel);
    const auto known = received.find(channel);
    const auto former = known == received.end() ? std::nullopt : std::optional(known->second);
    if (now == former) return;
    if (now)
        received[channel] = *now;
    else
        received.erase(known);
    if (!model.mayRepair() || (!former && typedBefore.empty())) return;
    for (const Item& holder : numberHolders(channel)) {
        if (former && now) {
            keepReceivedNumbers(channel, holder, *former);
            continue;
        }
        auto& [numbers, typed] = typedBefore[holder];
        if (former)
            std::tie(numbers, typed) = std::pair(numbersInFrame(*holder), *former);
        else if (numbers == numbersInFrame(*holder))
            keepReceivedNumbers(channel, holder, typed);
    }
}

void SetupCheckLimits::followSentSignals(const Item& channel) {
    const CanTransmitMsg message(channel);
    if (!message) return;
    for (const CanTransmitSignal& signal : message.signals()) {
        const Item source = signal.sourceChannel();
        const Item reference = source ? signal.item()->findReferenceItem(RID_INPUT) : nullptr;
        if (!source) continue;
        const UnitID lost = lostUnits(reference.get(), source);
        const auto [label, now] = readUnits(reference.get(), source, signal.effectiveUnits());
        if (signal.hasUnits()) continue;
        const UnitScaling since = model.mayRepair() ? takeScalingOfSent(reference.get()) : UnitScaling();
        if (!since.isIdentity()) {
            const CanScaling made = signal.scaling();
            signal.setScaling({made.factor * since.m, made.offset * since.m + since.c});
        }
        const quor::String name = source->getString(VID_NAME);
        const UnitID last = known[signal.item()].units;
        const std::optional<UnitID> former = noteUnits(signal.item(), {name, now}, label);
        if (!former) continue;
        const auto scaling = findUnitsConversion(model.getSetup(), now, *former);
        if (!scaling) {
            tellOfOtherNumbers(channel, name, *former, now);
            continue;
        }
        takeBackOtherNumbers(channel, name, last, label);
        if (!scaling->isIdentity()) sendUnits(signal, *former, lost);
    }
}

void SetupCheckLimits::warnOfInputs(const Item& reader) {
    if (isOutputDriver(*reader) && model.mayRepair()) updateKeptInputs(*reader);
    inspect(reader, [&] {
        for (const uint16_t number : watchedInputs(*reader)) warnOfInput(reader, number);
    });
    if (model.mayRepair())
        for (const uint16_t number : plainInputs(*reader))
            if (const Item source = InputModifierChain(reader, number).source())
                readUnits(reader->findReferenceItem(number).get(), source, {});
}

bool SetupCheckLimits::isToldOfNumbers(const Item& reader, const quor::String& channel,
                                       const UnitID& units) const {
    const quor::String subject = tellOfUnits(displayNameOf(*reader), channel, {}, {});
    const quor::String last = model.getSetup().getUnitSystem()->abbreviationOf(units);
    return std::ranges::any_of(model.rows(), [&](const auto& row) {
        return row->change.subject == subject && row->change.to == last;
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
    const Item reference = reader->findReferenceItem(number);
    if (!source && reference) waitForChannel(reference, reference.get());
    if (!source) return;
    const auto [label, present] =
        readUnits(reference.get(), model.getSetup().getItemOfHandle(source.storeItem()), input.units());
    const Known now{source.getString(VID_NAME), present};
    Known& first = known.try_emplace(reference, now).first->second;
    if (!label.isEmpty()) first = {now.channel, label};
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

std::optional<UnitID> SetupCheckLimits::noteUnits(const Item& reader, const Known& now, const UnitID& label) {
    const auto found = known.find(reader);
    std::optional<UnitID> former;
    if (!label.isEmpty())
        former = label;
    else if (found != known.end() && found->second.channel == now.channel)
        former = found->second.units;
    if (!model.mayRepair()) former.reset();
    known[reader] = now;
    return former == now.units ? std::nullopt : former;
}

void SetupCheckLimits::forgetRemovedReaders() {
    constexpr size_t fewReaders = 1'000;
    if (known.size() < 2 * std::max(knownAfterPurge, fewReaders)) return;
    const auto isGone = [](const auto& entry) { return !entry.first->isValid(); };
    std::erase_if(known, isGone);
    std::erase_if(formats, isGone);
    std::erase_if(received, isGone);
    std::erase_if(typedBefore, isGone);
    knownAfterPurge = known.size();
}
