/*
 * Warns about display units, input units and time bases that don't fit a channel, and reports
 * wrong units at the sources of the speed input, the odometer and lap timing. run() first inspects
 * the due channels one by one, then finds those three by name and checks their sources on every
 * run, whether they are due or not. The steps are tuned to each other so that one cause isn't
 * reported twice: the odometer skips the general input check, and lap timing says nothing about
 * missing speed units if it reads the speed input.
 */
#include "checks/setup_check_units.h"

#include <algorithm>

#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/conversion_channel.h"
#include "features/panels/lap_timing_setup.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_order.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/channels/units_over_time.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"

using quor::RCPtr;
using quor::translate;
using quor::units::UnitID;

namespace {

// Compares the units chosen for display with those that the channel delivers. A different quantity
// alone is no problem: the warning appears only if the channel has no units of its own or if no
// conversion between the two is found.
void checkDisplayUnits(SetupCheckModel& model, UnifiedChannel& channel) {
    // The user's preferred units always fit.
    if (channel.unitsMode() != ChannelUnitsMode::Override) return;
    const UnitID shown = getUnitsOverride(*channel.item());
    const UnitID own = channel.sensorUnits();
    // Two units of the same quantity, such as two units of speed, need no further look. An
    // override without units asks for nothing.
    if (shown.isEmpty() || shown.quantity == own.quantity) return;
    if (own.isEmpty())
        model.addWarning(translate("Display unit conversion cannot be applied on channel \"%1\".  The sensor "
                                   "output units are not defined.")
                             .arg(channel.name()),
                         channel.item(), false);
    else if (!findUnitsConversion(model.getSetup(), own, shown))
        model.addWarning(translate("Display unit type mismatch on channel \"%1\".  The display unit quantity "
                                   "\"%2\" does not match the sensor output quantity \"%3\".")
                             .arg(channel.name())
                             .arg(shown.quantity)
                             .arg(own.quantity),
                         channel.item(), false);
}

/// Returns the CAN signal for which the program has created this hidden channel. Nothing for other channels.
CanTransmitSignal signalSending(const UnifiedChannel& channel) {
    // The name alone is not enough. A referrer counts only if its parent names this very item as
    // its conversion channel, so other readers of the channel are passed over.
    if (!isConversionChannelName(channel.name())) return {};
    for (const RCPtr<SetupItem>& reference : channel.item()->getReferrers())
        if (const RCPtr<SetupItem> reader = reference->getParent();
            reader && conversionChannelOf(*reader) == channel.item())
            return CanTransmitSignal(reader);
    return {};
}

void checkInputUnits(SetupCheckModel& model, UnifiedChannel& channel) {
    const UnitID taken = getInputUnits(*channel.item());
    // Without input units, the channel doesn't ask for a conversion, so there is nothing to
    // compare.
    if (taken.isEmpty()) return;
    const UnitID read = channel.setupChannel()->sourceDisplayUnits();
    if (findUnitsConversion(model.getSetup(), read, taken)) return;
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    const CanTransmitSignal signal = signalSending(channel);
    // Users don't see the hidden channel, so the message names the CAN signal and is attached to
    // its item. A message "Engine" that sends "RPM" appears as "Engine: RPM".
    const quor::String name =
        signal ? signal.message().name() + ": " + signal.sourceChannelDisplayName() : channel.name();
    model.addWarning(translate("Input unit type mismatch on channel \"%1\".  Its input has the units \"%2\", "
                               "which can't be converted to \"%3\".")
                         .arg(name)
                         .arg(units.abbreviationOf(read))
                         .arg(units.abbreviationOf(taken)),
                     signal ? signal.item() : channel.item(), false);
}

// Warns if a sensor that counts over time gets or gives units with another time base. Channels
// without such a sensor are left alone.
void checkTime(SetupCheckModel& model, UnifiedChannel& channel) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    if (!sensor || !countsOverTime(sensor.get())) return;
    const UnitID converted = getInputUnits(*channel.item());
    // The sensor works on the input after its conversion, so converted units take precedence over
    // those of the source.
    const UnitID given = converted.isEmpty() ? channel.setupChannel()->sourceDisplayUnits() : converted;
    const UnitID output = channel.sensorUnits();
    const quor::units::UnitSystem& units = *model.getSetup().getUnitSystem();
    // Covers the case where the output has no units or the same quantity as the input, so the
    // message names just the input. Returning afterwards limits a channel to one warning about
    // time.
    if (comesPerHour(*sensor, given) && (output.isEmpty() || output.quantity == given.quantity)) {
        model.addWarning(translate("Channel \"%1\" calculates per second, but its input is in \"%2\".")
                             .arg(channel.name())
                             .arg(units.abbreviationOf(given)),
                         channel.item(), false);
        return;
    }
    if (!countsOtherTime(*sensor, given, output)) return;
    model.addWarning(translate("Channel \"%1\" calculates per second: input in \"%2\" doesn't give \"%3\".")
                         .arg(channel.name())
                         .arg(units.abbreviationOf(given))
                         .arg(units.abbreviationOf(output)),
                     channel.item(), false);
}

/// Finds a channel without creating a list, as the search runs after every edit.
UnifiedChannel* findListedChannel(const UnifiedChannelModel& channels, const char* name,
                                  ChannelFilterWord filter) {
    // Several channels may share the name. The first that has a member matching the filter is
    // taken, and null is returned if there is none.
    for (UnifiedChannel* const channel : channels.findAllByName(name))
        if (channel->firstMatching(filter)) return channel;
    return nullptr;
}

/// Returns the source of a channel if that isn't a speed. Otherwise null.
Channel* sourceWithoutSpeed(const UnifiedChannel* channel) {
    // Null can mean that there is no channel, that it has no source, or that the source is a
    // speed. A result that isn't null therefore proves that the channel passed in exists, and
    // run() relies on this when it uses the channel's item.
    SetupChannel* const member = channel ? channel->source() : nullptr;
    if (!member) return nullptr;
    // Prefers the unified channel to its member, so that run() can compare the result with the
    // speed channel by pointer.
    Channel* const source =
        member->unifiedChannel() ? static_cast<Channel*>(member->unifiedChannel()) : member;
    return source->displayUnits().quantity == L"speed" ? nullptr : source;
}

/// Reports positions that aren't in degrees. The display compares them with its tracks, which use degrees.
void checkAnglesOfLapTiming(SetupCheckModel& model, const UnifiedChannel& laps) {
    using enum LapTimingSetup::Input;
    const UnitID degrees = UnitID::fromText("angle:deg");
    for (const LapTimingSetup::Input input : {Longitude, Latitude, Course}) {
        SetupChannel* const source = laps.source(uint16_t(input));
        const auto scaling =
            source ? findUnitsConversion(model.getSetup(), source->displayUnits(), degrees) : std::nullopt;
        // A missing source is not reported here. Being convertible isn't enough, as the values
        // have to be in degrees already: an input in radians can be converted, but not by the
        // identity, so it is an error. Units without any conversion are errors too.
        if (!source || (scaling && scaling->isIdentity())) continue;
        // The label comes from the unified channel if there is one, otherwise from the member
        // itself.
        const Channel* const family = source->unifiedChannel();
        model.addError(translate("Lap timing input '%0' has to be in degrees")
                           .arg((family ? *family : static_cast<const Channel&>(*source)).label()),
                       laps.item(), false);
    }
}

} // namespace

std::vector<UnifiedChannel*> SetupCheckUnits::dueChannels(const UnifiedChannelModel& all) {
    std::vector<UnifiedChannel*> channels;
    // Takes the whole list as it is, without the sorting and merging below.
    if (areAllDue()) {
        for (const std::unique_ptr<UnifiedChannel>& channel : all.rows()) channels.push_back(channel.get());
        return channels;
    }
    // Due items are collected group by group, and several of them can lead to the same unified
    // channel. Items without a channel or without a family of their own are skipped.
    for (const quor::RCPtr<SetupGroup>& group : getChannelGroups(model.getSetup()))
        for (const Item& item : dueItems(group))
            if (SetupChannel* const channel = item->getChannel(); channel && channel->ownFamily())
                channels.push_back(channel->ownFamily());
    std::ranges::sort(channels, {}, ChannelOrder::rankOf);
    // std::ranges::unique() only drops equal neighbours, so the sort has to come first: B, A, B
    // becomes A, B, B and then A, B. This relies on different channels having different ranks.
    channels.erase(std::ranges::unique(channels).begin(), channels.end());
    return channels;
}

void SetupCheckUnits::run() {
    const auto& channels = model.getSetup().part<UnifiedChannelModel>();
    // Looked up before the loop, which has to recognise the odometer to leave out its input check.
    const UnifiedChannel* const odometer = findListedChannel(channels, "Odometer", ChannelFlag::Numeric);
    for (UnifiedChannel* const channel : dueChannels(channels))
        inspect(channel->item(), [&] {
            // The checks below use setupChannel() without testing it, so channels that have none
            // must stop here.
            if (channel->flags() & ChannelFlag::WithoutUnits || !channel->setupChannel()) return;
            checkDisplayUnits(model, *channel);
            if (channel != odometer) checkInputUnits(model, *channel); // its units are checked below
            checkTime(model, *channel);
        });

    const UnifiedChannel* const speed = findListedChannel(channels, "Speed Input", ChannelFlag::Numeric);
    if (const Channel* const source = sourceWithoutSpeed(speed))
        model.addError(translate("Speed Input source '%0' does not have units of speed").arg(source->label()),
                       speed->item(), false);

    if (const Channel* const source = sourceWithoutSpeed(odometer)) {
        // The odometer reads the speed input, and that has no source itself. The units are missing
        // for that reason, so the warning goes to the speed input, where the user can solve it. If
        // the speed input does have a source, the odometer gets the error.
        if (source == speed && !speed->source())
            model.addWarning(translate("Odometer input '%0' does not have an input").arg(source->label()),
                             speed->item(), false);
        else
            model.addError(translate("Odometer input '%0' does not have units of speed").arg(source->label()),
                           odometer->item(), false);
    }

    // The channel of lap timing was created by the program and is hidden.
    const UnifiedChannel* const laps =
        findListedChannel(channels, "_LTM_DATA_COLLATOR_", ChannelFlag::Predefined | FilterWord::WithHidden);
    // Missing units of the speed input have already been reported.
    if (const Channel* const source = sourceWithoutSpeed(laps); source && source != speed)
        model.addError(translate("Lap timing input '%0' does not have units of speed").arg(source->label()),
                       laps->item(), false);
    // Angles are checked independently of the speed source, even if that has just been reported.
    if (laps) checkAnglesOfLapTiming(model, *laps);
}
