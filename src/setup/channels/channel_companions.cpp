#include "setup/channels/channel_companions.h"

#include <algorithm>
#include <vector>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/foreign_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/lap_speeds.h"
#include "setup/channels/maths_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/unit_preferences.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::String;
using quor::units::UnitID;
using Member = UnifiedChannel::Member;

namespace {

/// Throws if an item has no valid name, as references need one. Called before any change, so that nothing
/// remains half done.
void requireReferable(const SetupItem& item, const String& reader) {
    if (item.getTid() == TID_REFERENCE || item.getString(VID_NAME).empty())
        throw quor::Exception(quor::translate("Channel \"%0\" or its source has no valid name").arg(reader));
}

void requireOwnName(const UnifiedChannel& channel) {
    requireReferable(*channel.item(), channel.name());
    const String name = channel.item()->getString(VID_NAME);
    for (const SetupChannel* other :
         channel.getSetup().part<UnifiedChannelModel>().master().findAllByName(name)) {
        const SetupItem& item = *other->item();
        if (channel.item() != &item && item.getTid() == TID_OUTPUT && item.getString(VID_NAME) == name)
            throw quor::Exception(quor::translate("A channel already exists called \"%0\"").arg(name));
    }
}

RCPtr<SetupItem> addCompanionItem(const UnifiedChannel& channel, const char* suffix) {
    requireOwnName(channel);
    Setup& setup = channel.getSetup();
    return addAutoChannel(setup, ChannelKind::Numeric, freeChannelName(setup, channel.name() + suffix));
}

void removeCompanion(UnifiedChannel& channel, SetupChannel& companion, uint16_t reference) {
    channel.release(companion);
    const RCPtr<SetupItem> sensor = companion.sensorItem();
    removeChannelItem(*companion.item());
    removeXref(*channel.item(), reference);
    if (sensor && sensor->getTid() == TID_SCALAR) sensor->removeIfUnreferenced();
}

/// Adds an on-change channel's new companion to its members, so that both are renamed together.
void adoptRevertCompanion(UnifiedChannel& channel) {
    SetupChannel* const revert = channelOfItem(getXref(*channel.item(), RID_REVERT_COMPANION));
    if (revert && !revert->ownFamily() && getXref(*revert->item(), RID_SENSOR_OUTPUT) == channel.item())
        channel.insert(*revert);
}

// ---- The conversion of the source's units to the input units

UnitID shownUnits(const RCPtr<SetupItem>& source) {
    SetupChannel* const channel = channelOfItem(source);
    if (!channel) return {};
    const UnifiedChannel* const unified = channel->unifiedChannel();
    // The number behind a text has units of its own.
    return unified && unified->member(Member::Raw) != channel ? unified->displayUnits()
                                                              : channel->displayUnits();
}

void convertUnits(SetupItem& stage, const UnitID& from, const UnitID& to) {
    setUnitsConversion(stage, from, to);
    stage.getReference(RID_SENSOR)->changeString(VID_UNITS, to.toText());
    stage.changeString(VID_UNITS, to.toText());
    stage.changeString(VID_INPUT_UNITS, from.toText());
    stage.changeString(VID_UNITS_OVERRIDE, to.toText());
    stage.changeValueT<bool>(VID_IS_UNITS_OVERRIDE, true);
}

bool hasScript(const SetupItem& channel) {
    return getReferenceTid(channel, RID_SENSOR) == TID_MATHS;
}

void updateInputConversion(const RCPtr<SetupItem>& reader, uint16_t number) {
    const UnitID wanted =
        hasInputUnits(*reader, number) ? getInputUnits(*reader) : keptInputUnits(reader, number);
    convertInput(reader, number, sourceUnits(InputModifierChain(reader, number)), wanted);
}

// ---- The raw number of a text channel

/// Adds the number. Items that used the channel as a number use this one.
SetupChannel& addRawCompanion(UnifiedChannel& channel) {
    Setup& setup = channel.getSetup();
    const RCPtr<SetupItem> item = addCompanionItem(channel, ChannelSuffix::value);
    const SetupItemAdaptor scalar = ensureIdentityScalar(setup.getInfoItem().get());
    item->setReference(RID_SENSOR, setup.getItemOfHandle(scalar.storeItem()));
    SetupChannel& raw = *channelOfItem(item);
    channel.link(Member::Raw, raw);
    if (setup.isInitialized()) leaveNumberToUsers(*channel.item());
    return raw;
}

/// Removes filters from the number. An older program filtered the number as well as the text.
void dropRawFilters(const UnifiedChannel& channel, const SetupChannel& raw) {
    InputModifierChain number(raw.item(), RID_INPUT);
    if (number.filters().empty()) return;
    number.copyFiltersFrom({});
    channel.getSetup().getSetupCheck().addAdhocInfo(
        quor::translate("The filters of channel %0 now change only its text, no longer its number")
            .arg(channel.name()),
        channel.item());
}

/// Converts the number's input like the text's input.
void updateRawConversion(const UnifiedChannel& channel, const SetupChannel& raw) {
    const RCPtr<SetupItem> stage = InputModifierChain(channel.item(), RID_INPUT).conversionStage();
    const auto units = [&](uint16_t vid) {
        return stage ? UnitID::fromText(stage->getString(vid)) : UnitID();
    };
    convertInput(raw.item(), RID_INPUT, units(VID_INPUT_UNITS), units(VID_UNITS));
}

void removeRawOfNumber(UnifiedChannel& channel) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    SetupChannel* const raw = channel.member(Member::Raw);
    if (raw && sensor && !isTextSensor(sensor.get())) removeCompanion(channel, *raw, RID_RAW_COMPANION);
}

void updateRawCompanion(UnifiedChannel& channel) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    if (!sensor || !isTextSensor(sensor.get())) return;
    SetupChannel* raw = channel.member(Member::Raw);
    const RCPtr<SetupItem> source = InputModifierChain(channel.item(), RID_INPUT).source();
    if (source) requireReferable(*source, channel.name());
    if (source && !raw) raw = &addRawCompanion(channel);
    if (!raw) return;
    setSourceItem(raw->item(), RID_INPUT, source);
    // The number has the input units of the text.
    const UnitID units = getInputUnits(*channel.item());
    if (getInputUnits(*raw->item()) != units) setInputUnits(*raw->item(), units);
    if (!channel.getSetup().isInitialized()) dropRawFilters(channel, *raw);
    updateRawConversion(channel, *raw);
}

// ---- The input units of logic channels

/// Removes the input units of a logic channel, which older programs gave to copies. Each condition has units
/// of its own.
void dropInputUnitsOfLogic(SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    if (!sensor || sensor->getTid() != TID_ALARM || !sensor->hasValue(VID_INPUT_UNITS)) return;
    sensor->deleteValue(VID_INPUT_UNITS);
    convertInput(&channel, RID_INPUT, {}, {});
}

// ---- The value in the units that the user wants

UnitID wantedUnits(const UnifiedChannel& channel, const UnitID& sensorUnits) {
    const ChannelUnitsMode mode = channel.unitsMode();
    if (mode == ChannelUnitsMode::Override) return getUnitsOverride(*channel.item());
    if (mode != ChannelUnitsMode::Convert || sensorUnits.isEmpty()) return sensorUnits;
    const Setup& setup = channel.getSetup();
    return setup.isBatch() ? channel.displayUnits()
                           : setup.part<UnitPreferences>().preferredUnit(sensorUnits);
}

/// Returns the wanted units if the value can be converted to them. Otherwise returns the value's own units.
UnitID reachableUnits(const UnifiedChannel& channel, const UnitID& sensorUnits) {
    const UnitID wanted = wantedUnits(channel, sensorUnits);
    const bool isReachable = !wanted.isEmpty() && !sensorUnits.isEmpty() &&
                             findUnitsConversion(channel.getSetup(), sensorUnits, wanted);
    return isReachable ? wanted : sensorUnits;
}

/// Adds the companion with the converted value. It gets the channel's name, so that all references to the
/// channel get this value. SetupCheckEvents returns the events to the channel.
SetupChannel& addUnitsCompanion(UnifiedChannel& channel) {
    SetupItem& primary = *channel.item();
    const RCPtr<SetupItem> item = addCompanionItem(channel, ChannelSuffix::sensor);
    const String name = primary.getString(VID_NAME);
    primary.setString(VID_NAME, item->getString(VID_NAME));
    item->setString(VID_NAME, name);
    // The display's own channels are found by name, and the companion has this name now.
    if (primary.isPredefined()) item->insertValueT<uint8_t>(VID_PREDEFINED, 1);

    channel.setupChannel()->reload();
    SetupChannel& companion = *channelOfItem(item);
    channel.link(Member::Units, companion);
    channel.relink();
    setXref(*item, RID_INPUT, VID_NAME, primary);
    return companion;
}

void removeUnitsCompanion(UnifiedChannel& channel) {
    SetupChannel* const companion = channel.member(Member::Units);
    if (!companion) return;
    const String name = companion->item()->getString(VID_NAME);
    companion->item()->removeReference(RID_INPUT);
    removeCompanion(channel, *companion, RID_UNITS_COMPANION);
    channel.item()->setName(name);
    channel.setupChannel()->reload();
}

void connectUnitsCompanion(UnifiedChannel& channel, SetupItem& companion) {
    InputModifierChain input(&companion, RID_INPUT);
    if (input.source() == channel.item()) return;
    if (input.source())
        channel.getSetup().getSetupCheck().addAdhocInfo(
            quor::translate("Fixed issue with display units conversion chain on channel %0")
                .arg(channel.name()),
            channel.item());
    input.setSource(channel.item());
}

/// True if the value had no units in older programs, because of a sensor that it passes through.
bool passesValueUnnamed(RCPtr<SetupItem> item) {
    constexpr int mostChannels = 64; // channels may form a loop
    for (int count = 0; item && isUnitsTransparent(*item) && count < mostChannels; ++count) {
        const uint16_t tid = item->getReference(RID_SENSOR)->getTid();
        if (tid == TID_LIMIT_FILTER || tid == TID_RATE_FILTER || tid == TID_FREEZE || tid == TID_IF_SENSOR)
            return true;
        item = item->getReference(RID_INPUT);
    }
    return item && isAverageLapSpeed(*item);
}

void updateUnitsCompanion(UnifiedChannel& channel) {
    const UnitID sensorUnits = channel.sensorUnits();
    const UnitID wanted = reachableUnits(channel, sensorUnits);
    if (wanted == sensorUnits) return removeUnitsCompanion(channel);

    const SetupChannel* const known = channel.member(Member::Units);
    const bool isLoading = !channel.getSetup().isInitialized();
    if (isLoading && !known && passesValueUnnamed(channel.item())) {
        // The channel's limits have no units, so they can't be converted.
        return setUnitsMode(*channel.item(), ChannelUnitsMode::PassThrough);
    }
    SetupItem& companion = *(known ? *known : addUnitsCompanion(channel)).item();
    connectUnitsCompanion(channel, companion);
    if (getSensorUnits(companion) != wanted) setSensorUnits(companion, wanted);
    setUnitsConversion(companion, sensorUnits, wanted);
}

// ---- The filters of a script's inputs

/// Removes the filters of inputs that the script doesn't read. An older program kept them.
void dropParkedFilters(const SetupItem& channel) {
    constexpr uint16_t parked = 2;
    for (uint32_t index = 0; index < channel.itemCount(TID_CHANNEL); ++index) {
        const RCPtr<SetupItem> input = channel.itemAt(TID_CHANNEL, index);
        if (!input->hasReference(parked)) continue;
        InputModifierChain(input, parked).clear();
        input->removeReference(parked);
    }
}

void updateInputFilters(const UnifiedChannel& channel) {
    if (!hasScript(*channel.item())) return;
    if (!channel.getSetup().isInitialized()) dropParkedFilters(*channel.item());
    const SetupItem& item = *channel.item();
    const bool hasStages = std::ranges::any_of(getReferenceNumbers(item), [&](uint16_t number) {
        const RCPtr<SetupItem> head = item.getReference(number);
        return head && InputModifierChain::isModifier(*head);
    });
    if (hasStages) MathsChannel(*channel.item()).spreadFilters();
}

// ---- Texts instead of units

/// Replaces texts for units, such as "MPH", by the units that they mean. Older programs stored the texts of
/// imported databases.
void nameUnits(SetupItem& item) {
    const quor::units::UnitSystem& known = *item.getSetup().getUnitSystem();
    for (const uint16_t vid : {VID_UNITS, VID_INPUT_UNITS, VID_UNITS_OVERRIDE}) {
        const UnitID units = UnitID::fromText(item.getString(vid));
        const bool isText = !units.unit.empty() && units.quantity.empty();
        if (isText && known.quantitiesOfUnit(units).size() == 1)
            item.changeString(vid, namedUnits(item.getSetup(), units).toText());
    }
}

void nameUnitsOf(const UnifiedChannel& channel) {
    if (channel.item()->getBool(VID_AUTO, false)) return; // the program has set the units itself
    nameUnits(*channel.item());
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    if (sensor && !isSensorFromLibrary(*channel.item())) nameUnits(*sensor);
}

} // namespace

UnitID sourceUnits(const InputModifierChain& chain) {
    return shownUnits(chain.source());
}

RCPtr<SetupItem> ownerOfCompanion(const RCPtr<SetupItem>& member) {
    const RCPtr<SetupItem> primary = getXref(*member, RID_SENSOR_OUTPUT);
    return primary ? primary : member;
}

RCPtr<SetupItem> primaryChannelItem(const RCPtr<SetupItem>& named) {
    const RCPtr<SetupItem> primary = named ? getXref(*named, RID_SENSOR_OUTPUT) : nullptr;
    return primary && getXref(*primary, RID_UNITS_COMPANION) == named ? primary : named;
}

void updateCompanions(UnifiedChannel& channel) {
    const SetupChannel* const primary = channel.setupChannel();
    // A companion that has lost its channel can't have companions of its own.
    if (!primary || primary->item()->getTid() != TID_OUTPUT || primary->isStage() || primary->isCompanion())
        return;
    nameUnitsOf(channel);
    adoptRevertCompanion(channel);
    removeRawOfNumber(channel);
    if (!channel.getSetup().isInitialized()) {
        showHiddenConversion(*channel.item());
        dropInputUnitsOfLogic(*channel.item());
    }
    for (const uint16_t number : getReferenceNumbers(*channel.item()))
        if (isInputNumber(number)) updateInputConversion(channel.item(), number);
    updateInputFilters(channel);
    updateUnitsCompanion(channel);
    updateRawCompanion(channel); // after the channel has got its name back from its value in other units
    updateLapSpeedUnits(channel.item());
}

bool hasInputUnits(const SetupItem& reader, uint16_t number) {
    const uint16_t sensor = getReferenceTid(reader, RID_SENSOR);
    if (number != RID_INPUT || reader.getTid() != TID_OUTPUT || sensor == 0 || sensor == TID_MATHS ||
        sensor == TID_ETA_SSR || sensor == TID_EVENT_MGR || sensor == TID_ALARM)
        return false; // each condition of a logic channel has units of its own
    // A sensor from the library can't be changed, so it has no place for units that it doesn't name.
    return !isSensorFromLibrary(reader) || !getInputUnits(reader).isEmpty();
}

UnitID keptInputUnits(const RCPtr<SetupItem>& reader, uint16_t number) {
    const RCPtr<SetupItem> stage = InputModifierChain(reader, number).conversionStage();
    return stage ? UnitID::fromText(stage->getString(VID_UNITS)) : UnitID();
}

void showHiddenConversion(SetupItem& reader) {
    const UnitID kept = keptInputUnits(&reader, RID_INPUT);
    if (!kept.isEmpty() && hasInputUnits(reader, RID_INPUT) && getInputUnits(reader).isEmpty())
        setInputUnits(reader, kept);
}

void convertInput(const RCPtr<SetupItem>& reader, uint16_t number, const UnitID& from, const UnitID& to) {
    InputModifierChain chain(reader, number);
    const RCPtr<SetupItem> stage = chain.conversionStage();
    // If the source has lost its units, the former ones still apply.
    const UnitID given = from.isEmpty() && stage ? UnitID::fromText(stage->getString(VID_INPUT_UNITS)) : from;
    if (given.isEmpty() || to.isEmpty() || given == to ||
        !findUnitsConversion(reader->getSetup(), given, to)) {
        if (stage) chain.remove(stage);
        return;
    }
    const bool fits = stage && UnitID::fromText(stage->getString(VID_UNITS)) == to &&
                      UnitID::fromText(stage->getString(VID_INPUT_UNITS)) == given;
    if (fits) return;
    requireReferable(*chain.source(), chain.displayName());
    convertUnits(*chain.findOrAddConversionStage(), given, to);
}
