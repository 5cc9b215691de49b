#include "setup/channels/channel_companions.h"

#include <algorithm>
#include <unordered_map>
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
#include "setup/channels/maths_channel.h"
#include "setup/channels/unified_channel_model.h"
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
using Member = UnifiedChannel::Member;

namespace {

/// References go by names. This is asked before anything is written, so that nothing is left half made.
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
    removeXref(*channel.item(), reference);
    channel.release(companion);
    const RCPtr<SetupItem> sensor = companion.sensorItem();
    removeChannelItem(*companion.item());
    if (sensor && sensor->getTid() == TID_SCALAR) sensor->removeIfUnreferenced();
}

/// One that was made in the open step has to follow when the channel gets another name in it.
void adoptRevertCompanion(UnifiedChannel& channel) {
    SetupChannel* const revert = channelOfItem(getXref(*channel.item(), RID_REVERT_COMPANION));
    if (revert && !revert->ownFamily() && getXref(*revert->item(), RID_SENSOR_OUTPUT) == channel.item())
        channel.insert(*revert);
}

// ---- The units of the source, converted to those that the channel takes

UnitID shownUnits(const RCPtr<SetupItem>& source) {
    SetupChannel* const channel = channelOfItem(source);
    if (!channel) return {};
    const UnifiedChannel* const unified = channel->unifiedChannel();
    return unified ? unified->displayUnits() : channel->displayUnits();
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

SetupItemAdaptor sourceReference(const InputModifierChain& chain) {
    const std::vector<InputModifierChain::Stage> stages = chain.stages();
    const bool isDirect = stages.empty();
    const RCPtr<SetupItem>& reader = isDirect ? chain.getOwner() : stages.front();
    return reader->findReferenceItem(isDirect ? chain.getNumber() : RID_INPUT).get();
}

/// False where no conversion leads there.
bool convertInput(const RCPtr<SetupItem>& reader, uint16_t number, const UnitID& to) {
    InputModifierChain chain(reader, number);
    const UnitID from = sourceUnits(chain);
    const RCPtr<SetupItem> stage = chain.conversionStage();
    const bool isNeeded = !(from == to) && !from.isEmpty() && !to.isEmpty();
    if (!isNeeded || !findUnitsConversion(reader->getSetup(), from, to)) {
        if (stage) chain.remove(stage);
        return !isNeeded;
    }
    const bool fits = stage && UnitID::fromText(stage->getString(VID_UNITS)) == to &&
                      UnitID::fromText(stage->getString(VID_INPUT_UNITS)) == from;
    if (fits) return true;
    requireReferable(*chain.source(), chain.displayName());
    convertUnits(*chain.findOrAddConversionStage(), from, to);
    return true;
}

// ---- The number behind a text

SetupChannel& addRawCompanion(UnifiedChannel& channel) {
    Setup& setup = channel.getSetup();
    const RCPtr<SetupItem> item = addCompanionItem(channel, ChannelSuffix::value);
    const SetupItemAdaptor scalar = getIdentityScalar(setup.getInfoItem().get());
    item->setReference(RID_SENSOR, setup.getItemOfHandle(scalar.storeItem()));
    SetupChannel& raw = *channelOfItem(item);
    channel.link(Member::Raw, raw);
    return raw;
}

/// Users know one value, and filter that.
void updateRawFilters(const UnifiedChannel& channel, const SetupChannel& raw) {
    InputModifierChain number(raw.item(), RID_INPUT);
    const InputModifierChain text(channel.item(), RID_INPUT);
    if (!number.source() || number == text) return;
    number.copyFiltersFrom(text);
    if (!channel.getSetup().isInitialized())
        channel.getSetup().getSetupCheck().addAdhocInfo(
            quor::translate("The filters of channel %0 now count for whatever computes or compares with it")
                .arg(channel.name()),
            channel.item());
}

void updateRawCompanion(UnifiedChannel& channel) {
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    if (!sensor) return;
    SetupChannel* raw = channel.member(Member::Raw);
    if (!isTextSensor(sensor.get())) {
        if (!raw) return;
        redirectUsers(*raw->item(), *channel.item());
        removeCompanion(channel, *raw, RID_RAW_COMPANION);
        return;
    }
    const RCPtr<SetupItem> source = InputModifierChain(channel.item(), RID_INPUT).source();
    if (source) requireReferable(*source, channel.name());
    if (source && !raw) raw = &addRawCompanion(channel);
    if (!raw) return;
    setSourceItem(raw->item(), RID_INPUT, source);
    const InputModifierChain text(channel.item(), RID_INPUT), number(raw->item(), RID_INPUT);
    if (source) keepLostUnits(sourceReference(number), lostUnits(sourceReference(text), source));
    // It is the number that has the text.
    const UnitID units = getInputUnits(*channel.item());
    if (getInputUnits(*raw->item()) != units) setInputUnits(*raw->item(), units);
    convertInput(raw->item(), RID_INPUT, units);
    updateRawFilters(channel, *raw);
}

// ---- What channels take

void updateInputConversion(UnifiedChannel& channel) {
    const UnitID to = getInputUnits(*channel.item());
    if (to.isEmpty() && isPlainInput(*channel.item(), RID_INPUT)) return; // see `updateKeptInputs`
    if (convertInput(channel.item(), RID_INPUT, to)) return;
    // Another input may have come, of which the value would go on under the former units.
    const bool isPassedOn = sensorTypeInfoOf(channel.sensorItem().get()).keepsUnits;
    if (isPassedOn && channel.getSetup().isInitialized()) setInputUnits(*channel.item(), {});
}

// ---- The value in the units that the user wants

UnitID wantedUnits(const UnifiedChannel& channel, const UnitID& sensorUnits) {
    const ChannelUnitsMode mode = channel.unitsMode();
    if (mode == ChannelUnitsMode::Override) return getUnitsOverride(*channel.item());
    if (mode != ChannelUnitsMode::Convert || sensorUnits.isEmpty()) return sensorUnits;
    const Setup& setup = channel.getSetup();
    if (setup.isBatch()) return channel.displayUnits();
    const UnitPreferences& preferences = setup.part<UnitPreferences>();
    return preferences.isActive() ? preferences.preferredUnit(sensorUnits) : sensorUnits;
}

/// A value stays in its own units when it can't be had in the wanted ones.
UnitID reachableUnits(const UnifiedChannel& channel, const UnitID& sensorUnits) {
    const UnitID wanted = wantedUnits(channel, sensorUnits);
    const bool isReachable =
        !wanted.isEmpty() && findUnitsConversion(channel.getSetup(), sensorUnits, wanted);
    return isReachable ? wanted : sensorUnits;
}

/// The companion takes the channel's name, so that whoever refers to the channel has the converted value.
SetupChannel& addUnitsCompanion(UnifiedChannel& channel) {
    SetupItem& primary = *channel.item();
    const RCPtr<SetupItem> item = addCompanionItem(channel, ChannelSuffix::sensor);
    const String name = primary.getString(VID_NAME);
    primary.setString(VID_NAME, item->getString(VID_NAME));
    item->setString(VID_NAME, name);
    // Who opens the setup again looks for the display's own channels by their names.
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

/// What came through these had no units in older programs.
bool passesValueUnnamed(RCPtr<SetupItem> item) {
    constexpr int mostChannels = 64; // they may lead in a circle
    for (int count = 0; item && isUnitsTransparent(*item) && count < mostChannels; ++count) {
        const uint16_t tid = item->getReference(RID_SENSOR)->getTid();
        if (tid == TID_LIMIT_FILTER || tid == TID_RATE_FILTER || tid == TID_FREEZE || tid == TID_IF_SENSOR)
            return true;
        item = item->getReference(RID_INPUT);
    }
    return false;
}

/// Older programs called a sum over time as they called its input, and converted it so. All that reads it
/// counts on that.
void keepFormerUnitsOverTime(UnifiedChannel& channel) {
    SetupItem& item = *channel.item();
    const UnitID input = getInputUnits(item);
    if (countsOverTime(item.getReference(RID_SENSOR).get()) && channel.member(Member::Units) &&
        item.getString(VID_UNITS).empty() && !input.isEmpty())
        item.setString(VID_UNITS, input.toText());
}

void updateUnitsCompanion(UnifiedChannel& channel) {
    if (!channel.getSetup().isInitialized()) keepFormerUnitsOverTime(channel);
    const UnitID sensorUnits = channel.sensorUnits();
    const UnitID wanted = reachableUnits(channel, sensorUnits);
    if (wanted == sensorUnits) return removeUnitsCompanion(channel);

    const SetupChannel* const known = channel.member(Member::Units);
    const bool isLoading = !channel.getSetup().isInitialized();
    if (isLoading && !known && passesValueUnnamed(channel.item())) {
        // A limit of it was set for the number as it comes, and doesn't tell units that could be converted.
        return setUnitsMode(*channel.item(), ChannelUnitsMode::PassThrough);
    }
    SetupItem& companion = *(known ? *known : addUnitsCompanion(channel)).item();
    connectUnitsCompanion(channel, companion);
    if (getSensorUnits(companion) != wanted) setSensorUnits(companion, wanted);
    setUnitsConversion(companion, sensorUnits, wanted);
}

// ---- The filters of a script's inputs

void updateInputFilters(const UnifiedChannel& channel) {
    if (!hasScript(*channel.item())) return;
    const SetupItem& item = *channel.item();
    const bool hasStages = std::ranges::any_of(getReferenceNumbers(item), [&](uint16_t number) {
        const RCPtr<SetupItem> head = item.getReference(number);
        return head && InputModifierChain::isModifier(*head);
    });
    if (hasStages) MathsChannel(*channel.item()).spreadFilters();
}

// ---- Texts in the place of units

/// Imports of older programs stored what a database calls a unit. What several quantities have stays open.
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
    if (channel.item()->getBool(VID_AUTO, false)) return; // whoever made it goes on to write them
    const bool wasText = getSensorUnits(*channel.item()).quantity.empty();
    nameUnits(*channel.item());
    const RCPtr<SetupItem> sensor = channel.sensorItem();
    if (sensor && !isSensorFromLibrary(*channel.item())) nameUnits(*sensor);
    if (wasText) keepLengths(*channel.item(), getSensorUnits(*channel.item()));
}

} // namespace

UnitID sourceUnits(const InputModifierChain& chain) {
    const RCPtr<SetupItem> source = chain.source();
    const UnitID lost = source ? lostUnits(sourceReference(chain), source) : UnitID();
    return lost.isEmpty() ? shownUnits(source) : lost;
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
    // A companion that has lost its channel is listed, but none could be linked to it.
    if (!primary || primary->item()->getTid() != TID_OUTPUT || primary->isStage() || primary->isCompanion())
        return;
    nameUnitsOf(channel);
    adoptRevertCompanion(channel);
    updateRawCompanion(channel);
    updateInputConversion(channel);
    updateKeptInputs(*channel.item());
    updateInputFilters(channel);
    updateUnitsCompanion(channel);
}

std::vector<uint16_t> plainInputs(const SetupItem& reader) {
    if (isOutputDriver(reader)) return {RID_INPUT, RID_FREQUENCY_INPUT};
    const SensorTypeInfo& sensor = sensorTypeInfo(getReferenceTid(reader, RID_SENSOR));
    if (sensor.tid != TID_EVENT_MGR && !sensor.takesPlainInputs) return {};
    std::vector<uint16_t> numbers = getReferenceNumbers(reader);
    if (sensor.keepsUnits) std::erase(numbers, RID_INPUT); // it goes on in the units in which it comes
    return numbers;
}

bool isPlainInput(const SetupItem& reader, uint16_t number) {
    return std::ranges::count(plainInputs(reader), number) != 0;
}

bool keepInput(SetupItem& reader, uint16_t number, const UnitID& units) {
    // Of the display's own channels, only these count by numbers that the user gives. The others follow.
    const uint16_t sensor = getReferenceTid(reader, RID_SENSOR);
    const bool hasUsersNumbers =
        sensor == TID_EVENT_MGR || sensor == TID_FUEL || sensor == TID_DIST_COUNTDOWN;
    if (reader.isPredefined() && !hasUsersNumbers) return false;
    const RCPtr<SetupItem> item(&reader);
    return convertInput(item, number, units);
}

UnitID keptInputUnits(const RCPtr<SetupItem>& reader, uint16_t number) {
    const RCPtr<SetupItem> stage = InputModifierChain(reader, number).conversionStage();
    return stage ? UnitID::fromText(stage->getString(VID_UNITS)) : UnitID();
}

void updateKeptInputs(SetupItem& reader) {
    const RCPtr<SetupItem> item(&reader);
    std::vector<uint16_t> numbers = plainInputs(reader);
    if (!numbers.empty() && !getInputUnits(reader).isEmpty()) std::erase(numbers, RID_INPUT);
    std::unordered_map<RCPtr<SetupItem>, UnitID> taken;
    for (const uint16_t number : numbers) {
        const InputModifierChain chain(item, number);
        const RCPtr<SetupItem> stage = chain.conversionStage(), source = stage ? chain.source() : nullptr;
        // One that has lost its units still gives the same numbers.
        if (source && !sourceUnits(chain).isEmpty())
            taken.emplace(source, UnitID::fromText(stage->getString(VID_UNITS)));
    }
    if (taken.empty()) return;
    for (const uint16_t number : numbers) {
        const RCPtr<SetupItem> source = InputModifierChain(item, number).source();
        // Only in a script do several inputs belong together.
        const UnitID own = hasScript(reader) ? UnitID() : keptInputUnits(item, number);
        if (own.isEmpty() && !hasScript(reader)) continue;
        if (const auto found = taken.find(source); found != taken.end())
            convertInput(item, number, own.isEmpty() ? found->second : own);
    }
}

void returnScriptInput(SetupItem& channel) {
    const UnitID units = getInputUnits(channel);
    if (!hasScript(channel) || units.isEmpty() || isSensorShared(channel)) return;
    setInputUnits(channel, {});
    keepInput(channel, RID_INPUT, units);
}

void keepInputsLike(SetupItem& channel, const SetupItem& other) {
    for (const uint16_t number : getReferenceNumbers(other))
        if (isInputNumber(number))
            keepInput(channel, number, ChannelLimits{other.storeItem(), number, {}}.units());
}
