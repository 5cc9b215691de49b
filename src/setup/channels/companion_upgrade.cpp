/*
 * Upgrades the channels of older setups in two passes. `linkCompanions` finds pairs by their name
 * suffixes, sets cross references in both directions and then frees the texts of their suffix.
 * After that, `upgradeCompanions` names missing output units and pins Display Units where the
 * preferences would show others. The order matters: links and names change which channels exist
 * and what they are called, and the units are read from the result.
 */
#include "setup/channels/companion_upgrade.h"

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/foreign_units.h"
#include "setup/channels/units_over_time.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::String;
using quor::units::UnitID;

namespace {

String nameOf(const SetupItem& channel) {
    return channel.getString(VID_NAME);
}

bool isLinked(const SetupItem& channel, uint16_t number) {
    return getXref(channel, number) || channel.getReference(number);
}

String sourceName(const SetupItem& channel) {
    // An output stands for the input that it reads, and any other channel for itself. This makes
    // two outputs of one input comparable by name.
    return channel.getTid() == TID_OUTPUT ? getReferenceName(channel, RID_INPUT) : nameOf(channel);
}

/// True if the first channel shows the number of the second one as a text.
bool isTextOfNumber(const SetupItem& text, const SetupItem& number) {
    const RCPtr<SetupItem> textSensor = text.getReference(RID_SENSOR);
    const RCPtr<SetupItem> numberSensor = number.getReference(RID_SENSOR);
    // Both must read the same named source, and the number must pass it on unscaled. With a scaled
    // number, the text would belong to other values than those shown.
    const String source = sourceName(text);
    return textSensor && numberSensor && !source.empty() && source == sourceName(number) &&
           isTextSensor(textSensor.get()) && isIdentityScalar(numberSensor.get());
}

void renameIfFree(SetupItem& channel, const String& name) {
    // `freeChannelName` returns the name unchanged only if nobody has it. If it is taken, the
    // channel keeps its present name.
    if (freeChannelName(channel.getSetup(), name) == name) renameChannelItem(channel, name);
}

void linkNumber(SetupItem& text, SetupItem& number, const String& stem) {
    // Takes the number out of the way: "Gear" gets the value suffix, so that `linkCompanions` can
    // later rename "Gear_string" to "Gear".
    renameIfFree(number, stem + ChannelSuffix::value);
    setXref(text, RID_RAW_COMPANION, VID_NAME, number);
    setXref(number, RID_SENSOR_OUTPUT, VID_NAME, text);
}

void renameText(const RCPtr<SetupItem>& channel, const String& stem, const char* message) {
    // The message needs both names, so the old one is copied before the rename.
    const String oldName = nameOf(*channel);
    renameChannelItem(*channel, freeChannelName(channel->getSetup(), stem + " Text"));
    channel->getSetup().getSetupCheck().addAdhocInfo(
        quor::translate(message).arg(oldName).arg(nameOf(*channel)), channel);
}

void removeText(SetupItem& channel) {
    // The message is made first, as it needs the name of the channel that is about to go.
    channel.getSetup().getSetupCheck().addAdhocInfo(
        quor::translate("Removed unused invalid string channel '%0'").arg(nameOf(channel)));
    removeChannelItem(channel);
}

/// True if one of the other channels reads the same source, so that this channel is superfluous.
bool isLeftover(const SetupItem& channel, const std::vector<RCPtr<SetupItem>>& others) {
    // An empty source never counts as shared, or two channels without inputs would seem to read
    // the same.
    const String source = sourceName(channel);
    return !source.empty() &&
           std::ranges::any_of(others, [&](const auto& other) { return sourceName(*other) == source; });
}

class CompanionUpgrade {
  public:
    explicit CompanionUpgrade(const std::vector<RCPtr<SetupItem>>& channels) {
        // The keys are the names at the start and aren't updated by later renames. `findAll` makes
        // up for that.
        for (const RCPtr<SetupItem>& channel : channels) channelsByName.emplace(nameOf(*channel), channel);
    }

    void upgradeText(const RCPtr<SetupItem>& channel) const {
        // Links the channel to a partner with the same stem, in whichever direction the sensors
        // fit. Only if no pair is found is the channel renamed, removed or left alone. Without any
        // channel of that stem nothing happens here, and `linkCompanions` just strips the suffix.
        const String stem = withoutSuffix(nameOf(*channel), ChannelSuffix::text);
        const std::vector<RCPtr<SetupItem>> others = findAll(stem);
        if (others.empty()) return;
        for (const RCPtr<SetupItem>& other : others) {
            if (isTextOfNumber(*channel, *other)) return linkNumber(*channel, *other, stem);
            // The suffix doesn't prove which one is the text, so the roles are also tried the
            // other way round.
            if (isTextOfNumber(*other, *channel)) return linkNumber(*other, *channel, stem);
        }
        const RCPtr<SetupItem> sensor = channel->getReference(RID_SENSOR);
        // A working text that reads something else can't be linked. It becomes "Gear Text" or a
        // free variant of this, as another channel has the name "Gear".
        if (sensor && isTextSensor(sensor.get()))
            renameText(channel, stem, "Renamed string channel '%0' to '%1'");
        else if (!isLeftover(*channel, others))
            return; // an independent channel that just has such a name
        else if (channel->isUnreferenced())
            removeText(*channel);
        else
            renameText(channel, stem, "Renamed invalid string channel '%0' to '%1'");
    }

    void linkRevert(SetupItem& companion) const {
        for (const RCPtr<SetupItem>& channel :
             findAll(withoutSuffix(nameOf(companion), ChannelSuffix::onChangeRevert))) {
            // Only a channel with an on-change sensor can own the revert companion. The first one
            // found is linked, and the search ends there.
            const RCPtr<SetupItem> sensor = channel->getReference(RID_SENSOR);
            if (!sensor || sensor->getTid() != TID_ON_CHANGE) continue;
            setXref(companion, RID_SENSOR_OUTPUT, VID_NAME, *channel);
            setXref(*channel, RID_REVERT_COMPANION, VID_NAME, companion);
            return;
        }
    }

  private:
    /// Returns the channels that still have this name.
    std::vector<RCPtr<SetupItem>> findAll(const String& name) const {
        std::vector<RCPtr<SetupItem>> found;
        const auto [begin, end] = channelsByName.equal_range(name);
        // A channel may have been removed or renamed since the map was built. Once the number
        // "Gear" has its value suffix, it must not be found as "Gear" again.
        for (auto each = begin; each != end; ++each)
            if (each->second->isValid() && nameOf(*each->second) == name) found.push_back(each->second);
        return found;
    }

    std::unordered_multimap<String, RCPtr<SetupItem>> channelsByName;
};

void linkCompanions(const std::vector<RCPtr<SetupItem>>& channels) {
    std::vector<RCPtr<SetupItem>> texts;
    std::vector<RCPtr<SetupItem>> reverts;
    for (const RCPtr<SetupItem>& channel : channels) {
        const String name = nameOf(*channel);
        // Texts are collected even if they are linked already, since they still have to lose their
        // suffix in the last loop. Reverts are needed only for linking.
        if (hasSuffix(name, ChannelSuffix::text))
            texts.push_back(channel);
        else if (hasSuffix(name, ChannelSuffix::onChangeRevert) && !isLinked(*channel, RID_SENSOR_OUTPUT))
            reverts.push_back(channel);
    }
    if (texts.empty() && reverts.empty()) return;

    const CompanionUpgrade upgrade(channels);
    for (const RCPtr<SetupItem>& channel : texts)
        if (!isLinked(*channel, RID_RAW_COMPANION)) upgrade.upgradeText(channel);
    for (const RCPtr<SetupItem>& companion : reverts) upgrade.linkRevert(*companion);
    // This comes last, because the stem is free only after the numbers have been renamed.
    // `upgradeText` may have removed a channel or given it another name, hence both checks.
    for (const RCPtr<SetupItem>& channel : texts)
        if (channel->isValid() && hasSuffix(nameOf(*channel), ChannelSuffix::text))
            renameIfFree(*channel, withoutSuffix(nameOf(*channel), ChannelSuffix::text));
}

} // namespace

void upgradeCompanions(Setup& setup) {
    linkCompanions(getChannelItems(setup));
    // Fetched anew, as `linkCompanions` may have removed channels.
    const std::vector<RCPtr<SetupItem>> channels = setup.getInfoItem()->getGroup(TID_OUTPUT)->items();
    nameOutputUnits(channels, setup.getEditorVersion());
    for (const RCPtr<SetupItem>& channel : channels) {
        if (channel->getBool(VID_AUTO, false)) continue; // a companion or a filter
        // The user saw the units companion if there is one, so its units are the ones to keep.
        const RCPtr<SetupItem> converted = getXref(*channel, RID_UNITS_COMPANION);
        const UnitID shown = unitsOfValues((converted ? converted : channel).get());
        // Older programs didn't convert texts such as "MPH". Other channels without a companion may be new.
        if (converted || shown.quantity.empty()) keepShownUnits(*channel, shown);
    }
}

void nameOutputUnits(const std::vector<RCPtr<SetupItem>>& channels, const quor::FileVersion& savedBy) {
    constexpr quor::FileVersion firstWithOwnUnits{2, 4, 14};
    // A setup saved by 2.4.13 is upgraded, one saved by 2.4.14 is left as it is.
    if (savedBy >= firstWithOwnUnits) return;
    // Inputs come first, as a channel may pass on their units.
    for (const RCPtr<SetupItem>& channel : withDependants(channels)) {
        const bool isNamed = !channel->getString(VID_UNITS).empty() || channel->getBool(VID_AUTO, false);
        if (isNamed || !hasUnits(*channel)) continue;
        const SetupItemAdaptor sensor = channel->getReference(RID_SENSOR).get();
        // What counts over time never has the units of its input, but earlier versions converted it so.
        const bool isNumberOfUnits = !countsOverTime(sensor) || getXref(*channel, RID_UNITS_COMPANION);
        UnitID units;
        // Sensors that pass units through need no name of their own, so `units` stays empty for
        // them.
        if (isNumberOfUnits && !isUnitsTransparentSensor(sensor)) units = getInputUnits(*channel);
        // The override serves as a name only if nothing else tells the units: neither the input
        // nor the values themselves.
        if (units.isEmpty() && unitsOfValues(channel.get()).isEmpty() &&
            getUnitsMode(*channel) == ChannelUnitsMode::Override)
            units = getUnitsOverride(*channel);
        if (!units.isEmpty()) channel->setString(VID_UNITS, units.toText());
    }
}

void keepShownUnits(SetupItem& channel, const UnitID& shown) {
    if (shown.isEmpty() || getUnitsMode(channel) != ChannelUnitsMode::Convert) return;
    const Setup& setup = channel.getSetup();
    // Example: values in km/h were shown in mph. If the preferences give km/h, then `made` is
    // km/h, `kept` is mph, and mph becomes the override. If they give mph anyway, the channel
    // stays in Convert mode and follows later changes of the preferences.
    const UnitID made = namedUnits(setup, unitsOfValues(&channel)), kept = namedUnits(setup, shown);
    if (made.isEmpty() || !findUnitsConversion(setup, made, kept)) return;
    const UnitID preferred = setup.part<UnitPreferences>().preferredUnit(made);
    // A unit may have several names, such as "kph" and "km/h".
    if (namedUnits(setup, preferred) == kept) return;
    setUnitsOverride(channel, kept);
    setUnitsMode(channel, ChannelUnitsMode::Override);
}
