/*
 * Carries the user's settings of received CAN signals over to the signals that replace them.
 * note() copies them from an item into a record in a private store, under the channel's name, and
 * giveToSource() and giveToChannel() write them to the new items. keep() then stores what is left
 * in the port's connection item, where the constructor of a later object finds it. So note() has
 * to run before the old items go, and keep() comes last, as it drops records that the other
 * methods look up.
 */
#include "setup/channels/signal_choices.h"

#include <algorithm>
#include <array>
#include <ranges>

#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/signal_numbers.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::String;

namespace {

using Item = SignalChoices::Item;

/// VID_LONG_VARSTR is the database's comment, where the user has written another one.
constexpr uint16_t choicesOfSource[] = {VID_REL_RATE,    VID_INITIAL_VALUE_DOUBLE, VID_COMMENT,
                                        VID_LONG_VARSTR, VID_EDITOR_MIN,           VID_EDITOR_MAX};
// These three describe one choice and are copied or left out together.
constexpr uint16_t choicesOfUnits[] = {VID_IS_UNITS_OVERRIDE, VID_UNITS_OVERRIDE, VID_UNITS_PASSTHROUGH};
constexpr uint16_t identifiers[] = {VID_IDENTIFIER, VID_CAN_OUTPUT, VID_EXT_CAN_OUTPUT, VID_PROTECTED_CANCODE,
                                    VID_PROTECTED_EXT_CAN_CODE};
/// Set for what was kept before the port had other signals.
constexpr uint16_t ageVid = VID_PRIORITY;

// Copies the stored bytes, so the types of the values needn't be known here. A value that `from`
// lacks leaves the one in `to` as it is.
template <class Vids>
void copyValues(const ValueInterface& from, ValueInterface& to, const Vids& vids) {
    for (const uint16_t vid : vids) {
        if (!from.hasValue(vid)) continue;
        const Velmora5::StoredBytes bytes = from.getBytes(vid);
        // An empty value is still written, as an empty text, instead of being skipped.
        bytes.empty() ? to.setUtf8(vid, {}) : to.setValue(vid, {bytes.data(), bytes.size()});
    }
}

/// All but what belongs to this one item.
void copySettings(const ValueInterface& from, ValueInterface& to) {
    std::vector<uint16_t> vids = from.getValueList();
    std::erase_if(vids, [](uint16_t vid) {
        // Without the name, a new stage keeps the one from newStageName() and a record the one it
        // is found by. The log rate is left to note(), which first works out whose it is.
        return vid == VID_NAME || vid == VID_UUID_STR || vid == VID_ABS_RATE || vid == VID_LOG_INDEX;
    });
    copyValues(from, to, vids);
}

// ---- Noting

void noteNumbers(SetupItemAdaptor& record, const SetupItem& channel) {
    // If the channel has a raw companion, that one's sensor has the factor and offset, while the
    // channel's own sensor may turn the number into text.
    const Item number = getXref(channel, RID_RAW_COMPANION);
    const Item scale = (number ? *number : channel).getReference(RID_SENSOR);
    if (scale && isSensorReciprocal(*scale)) return; // no factor tells what it makes
    // A channel without a sensor gets factor 1 and offset 0. The early return above leaves both
    // out, so that numbers() returns nothing for a reciprocal sensor.
    record.insertValueT<double>(VID_MULTIPLIER, scale ? scale->getValueOr<double>(VID_MULTIPLIER, 1) : 1);
    record.insertValueT<double>(VID_OFFSET, scale ? scale->getValueOr<double>(VID_OFFSET, 0) : 0);
    const quor::units::UnitID units = getSensorUnits(channel);
    if (!units.isEmpty()) record.setString(VID_INPUT_UNITS, units.toText());
    const SetupItemAdaptor sensor = channel.getReference(RID_SENSOR).get();
    // Only the presence of this value counts, not that it is false: giveToChannel() then doesn't
    // convert any numbers.
    if (isTextSensor(sensor)) record.insertValueT<bool>(VID_KEY_ID, false);
    if (!number) return;
    BitStringTable texts;
    if (texts.load(sensor)) texts.save(record);
    const String name = number->getString(VID_NAME);
    // Noted only if it differs from the usual name, so that an empty numberName() means the usual
    // one.
    if (name != record.getString(VID_NAME) + ChannelSuffix::value) record.setString(VID_VARSTR, name);
}

/// A conversion that no database tells, such as the user's table for a raw value.
void noteConversion(SetupItemAdaptor& record, const SetupItem& channel) {
    const Item sensor = channel.getReference(RID_SENSOR);
    // A conversion of this type that an earlier call has noted stays.
    if (!sensor || record.itemCount(sensor->getTid()) != 0) return;
    const bool isOwn = sensor->getTid() == TID_FUNCTION || sensor->getTid() == TID_BITMASK;
    if (!isOwn && !isSensorFromLibrary(channel)) return;
    sensor->copyInto(record.storeItem());
    // VID_FROM_LIBRARY tells giveConversion() later which way to set the sensor.
    copyValues(channel, record, std::array{VID_FROM_LIBRARY, VID_UNITS});
}

/// Its own settings and those of its sensor, and by name what it reads beside its input.
void noteFilter(SetupItemAdaptor& record, const Item& stage) {
    const Item sensor = stage->getReference(RID_SENSOR);
    if (!sensor) return;
    SetupItemAdaptor filter = record.appendItem(TID_CHANNEL);
    copySettings(*stage, filter);
    // The type of this child tells giveFilter() which kind of stage to create.
    SetupItemAdaptor settings = filter.appendItem(sensor->getTid());
    copySettings(*sensor, settings);
    for (uint32_t index = 0; index < stage->itemCount(TID_REFERENCE); ++index) {
        const Item reference = stage->itemAt(TID_REFERENCE, index);
        const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
        // The input follows from the place in the chain, and the sensor comes with the new stage.
        if (number == RID_INPUT || number == RID_SENSOR) continue;
        const Item input = InputModifierChain(stage, number).source();
        SetupItemAdaptor other = filter.appendItem(TID_GROUP);
        other.insertValueT<uint16_t>(VID_RID, number);
        // If no source is found, the type and name in the reference itself are noted, so that a
        // reference to a missing channel is carried over as well.
        other.insertValueT<uint16_t>(VID_REF,
                                     input ? input->getTid() : reference->getValueOr<uint16_t>(VID_REF, 0));
        other.setString(VID_NAME, (input ? input : reference)->getString(VID_NAME));
    }
}

void noteChannel(SetupItemAdaptor& record, const Item& channel) {
    copyValues(*channel, record, choicesOfUnits);
    // A companion is judged by the flags of the channel that it belongs to.
    const Item owner = getXref(*channel, RID_SENSOR_OUTPUT);
    if (!(computeChannelFlags(owner ? *owner : *channel) & ChannelFlag::Can)) return;
    if (record.itemCount(TID_GROUP) == 0) noteNumbers(record, *channel);
    noteConversion(record, *channel);
    // Channels noted later under the same name add no second set of filters, and no second
    // simulator below.
    if (record.itemCount(TID_CHANNEL) == 0)
        for (const Item& stage : InputModifierChain(channel, RID_INPUT).filters()) noteFilter(record, stage);
    if (const Item simulator = channel->itemAt(TID_SIMULATOR, 0);
        simulator && !record.itemCount(TID_SIMULATOR))
        simulator->copyInto(record.storeItem());
}

/// A source is also logged for the sake of what is computed from it. In older setups, it alone has a rate.
std::optional<uint8_t> ownLogRate(const Item& item, const Item& source) {
    // Returns no rate if the source has none. Otherwise the channel's own rate comes first, then
    // that of the source, unless something that depends on the source has a rate itself. With rate
    // 5 at the source and none at the channel, the result is 5; if a dependant also has a rate, it
    // is empty, as the source may be logged just for that one.
    const auto rate = source->getValueTP<uint8_t>(VID_ABS_RATE);
    if (!rate) return {};
    if (item != source)
        if (const auto own = item->getValueTP<uint8_t>(VID_ABS_RATE)) return own;
    const auto hasOwn = [&](const Item& each) { return each != source && each->hasValue(VID_ABS_RATE); };
    return std::ranges::any_of(withDependants({&source, 1}), hasOwn) ? std::nullopt : rate;
}

void noteSource(SetupItemAdaptor& record, const SetupItem& source) {
    copyValues(source, record, choicesOfSource);
    copyValues(source, record, std::array{VID_RATE_64});
    const String name = record.getString(VID_NAME), own = source.getString(VID_NAME);
    // What was copied above is noted in any case; the chosen name and the identifiers only from
    // the source that the name belongs to.
    if (channelBaseName(source) != name) return; // another channel reads it, too
    const bool isRenamed = own != name;
    if (isRenamed) record.setString(VID_DISPLAY_NAME, own);
    // In older setups, only its place tells which signal that was.
    if (isRenamed && !source.hasValue(VID_IDENTIFIER))
        copySettings(source, record);
    else
        copyValues(source, record, identifiers);
}

/// Whether there is more than any signal has.
bool isChosen(const SetupItemAdaptor& record) {
    // Values that say nothing about a choice. A record with just a name, a factor and units isn't
    // worth keeping; with a comment or any child item it is.
    const auto isUsual = [](uint16_t vid) {
        return vid == VID_NAME || vid == VID_MULTIPLIER || vid == VID_OFFSET || vid == VID_INPUT_UNITS ||
               vid == VID_KEY_ID || vid == ageVid ||
               std::ranges::find(identifiers, vid) != std::end(identifiers);
    };
    return !Velmora5::getTypeList(record.storeItem()).empty() ||
           !std::ranges::all_of(record.getValueList(), isUsual);
}

// ---- Giving

void giveFilter(const SetupItemAdaptor& filter, const Item& channel) {
    Setup& setup = channel->getSetup();
    InputModifierChain chain(channel, RID_INPUT);
    for (const uint16_t tid : Velmora5::getTypeList(filter.storeItem())) {
        // A filter that the display doesn't support is dropped.
        if (!setup.getDisplayType().supportsSensor(tid)) continue;
        const Item stage = addChannelWithTID(setup, tid, chain.newStageName());
        copySettings(filter, *stage);
        // For an instance-bound type, the sensor's own settings are left as they are.
        if (!isInstanceBoundSensorType(tid))
            copySettings(filter.getItem(tid, 0), *stage->getReference(RID_SENSOR));
        // The other inputs are found by type and name, as the items that were noted may have been
        // replaced.
        for (const SetupItemAdaptor other : filter.childRange(TID_GROUP))
            setReferenceByName(*stage, other.getValueOr<uint16_t>(VID_RID, 0),
                               other.getValueOr<uint16_t>(VID_REF, 0), other.getString(VID_NAME));
        chain.insertChannel(stage);
    }
}

/// The database's comes back when the user chooses its type.
void giveConversion(const SetupItemAdaptor& record, SetupItem& channel) {
    // Any other type means that the channel already has a conversion, which stays. The channel
    // must have a sensor.
    if (channel.getReference(RID_SENSOR)->getTid() != TID_SCALAR) return;
    for (const uint16_t tid : Velmora5::getTypeList(record.storeItem())) {
        // This check is also what keeps the record's other children, such as filters and
        // simulators, from being taken for a conversion.
        if (!channel.getSetup().getDisplayType().supportsSensor(tid)) continue;
        const SetupItemAdaptor sensor = record.getItem(tid, 0);
        if (record.getBool(VID_FROM_LIBRARY, false))
            setSensorFromLibrary(channel, sensor);
        else
            pasteSensor(channel, sensor);
        copyValues(record, channel, std::array{VID_UNITS});
    }
}

void giveUnits(const SetupItemAdaptor& record, SetupItem& channel) {
    const quor::units::UnitID own = getSensorUnits(channel);
    if (own.isEmpty() || !hasUnits(channel)) return;
    const auto shown = quor::units::UnitID::fromText(record.getString(VID_UNITS_OVERRIDE));
    const bool isOverridden = record.getBool(VID_IS_UNITS_OVERRIDE, false);
    // Overriding units are given only if the new signal's units convert to them: km/h suits a
    // signal in m/s, but not one in °C. Without an override there is nothing to check.
    if (!isOverridden || findUnitsConversion(channel.getSetup(), own, shown))
        copyValues(record, channel, choicesOfUnits);
}

/// What a signal that takes the place of another one needn't get from it, as it has been given its own.
void leaveOutOwn(SetupItemAdaptor& record, SetupItemAdaptor own) {
    // The user's comment stands before that of any database.
    if (record.hasValue(VID_LONG_VARSTR) && !own.hasValue(VID_LONG_VARSTR)) {
        // The record's VID_COMMENT is the user's. The new signal's comment takes the place of the
        // former database's, and is deleted from `own` so that the loop below doesn't drop the
        // user's comment in favour of it.
        record.setString(VID_LONG_VARSTR, own.getString(VID_COMMENT));
        own.deleteValue(VID_COMMENT);
    }
    const auto leaveOut = [&](const auto& vids) {
        for (const uint16_t vid : vids) record.deleteValue(vid);
    };
    for (const uint16_t vid : choicesOfSource)
        if (own.hasValue(vid)) record.deleteValue(vid);
    if (own.hasValue(VID_ABS_RATE)) record.deleteValue(VID_ABS_RATE);
    if (own.getBool(VID_IS_UNITS_OVERRIDE, false)) leaveOut(choicesOfUnits);
    // Filters and the initial value are numbers of one scaling.
    const bool hasNumbers = own.hasValue(VID_INITIAL_VALUE_DOUBLE) || own.itemCount(TID_CHANNEL) != 0;
    // Without a factor, giveToChannel() skips the conversion of numbers, as those that the channel
    // has already fit its scaling.
    if (hasNumbers) leaveOut(std::array{VID_INITIAL_VALUE_DOUBLE, VID_MULTIPLIER});
    // Drops child items of types that the channel has itself. Filters also go if it only has an
    // initial value, and conversions go in any case, as the channel keeps its own. A simulator
    // stays unless the channel has one.
    for (const uint16_t tid : Velmora5::getTypeList(record.storeItem()))
        if (own.itemCount(tid) != 0 || (tid == TID_CHANNEL ? hasNumbers : tid != TID_SIMULATOR))
            record.setItemCount(tid, 0);
}

} // namespace

SignalChoices::SignalChoices(Setup& setup, uint32_t port) : setup(setup), port(port) {
    // The port's own entries come first and try_emplace() keeps the first of a name, so they win
    // over entries of other ports.
    for (const Item& entry : keptSignals(setup, port))
        kept.try_emplace(entry->getString(VID_NAME), entry.get());
}

std::vector<Item> SignalChoices::keptSignals(const Setup& setup, uint32_t port) {
    std::vector<Item> signals;
    const auto add = [&](const Item& connection) {
        for (uint32_t index = 0; connection && index < connection->itemCount(TID_GROUP); ++index)
            signals.push_back(connection->itemAt(TID_GROUP, index));
    };
    add(getConnectionItem(setup, port));
    // Ports are taken to be numbered without gaps: the first one without a connection item ends
    // the search.
    for (uint32_t other = 0; const Item connection = getConnectionItem(setup, other); ++other)
        if (other != port) add(connection);
    return signals;
}

SetupItemAdaptor SignalChoices::find(const String& name) const {
    // A noted record hides a kept one of the same name completely; the two aren't merged.
    if (const auto found = noted.find(name); found != noted.end()) return found->second;
    const auto found = kept.find(name);
    return found == kept.end() ? SetupItemAdaptor() : found->second;
}

void SignalChoices::note(const String& name, const Item& item) {
    // Several items may be noted under one name, such as a channel and later its source. They
    // share one record.
    const auto [entry, isNew] = noted.try_emplace(name);
    SetupItemAdaptor& record = entry->second;
    if (isNew) {
        record = Velmora5::appendItem(store.root(), TID_GROUP);
        record.setString(VID_NAME, name);
    }
    // An output stands for its primary channel; any other item is taken as the source itself.
    const Item channel = item->getTid() == TID_OUTPUT ? primaryChannelItem(item) : nullptr;
    if (channel) noteChannel(record, channel);
    const Item source = channel ? InputModifierChain(channel, RID_INPUT).source() : item;
    if (!source || source->getTid() != TID_SOURCE || !isCanItem(*source)) return;
    if (const auto rate = ownLogRate(channel ? channel : source, source))
        record.insertValueT<uint8_t>(VID_ABS_RATE, *rate);
    noteSource(record, *source);
}

void SignalChoices::rename(const String& former, const String& name) {
    // The record is also found under the new name from now on, unless something is noted under
    // that name. Remembering the former name makes keep() remove the entry stored under it.
    if (const SetupItemAdaptor record = find(former)) kept.insert_or_assign(name, record);
    renamed.insert(former);
}

std::optional<ReceivedNumbers> SignalChoices::numbers(const String& name) const {
    const SetupItemAdaptor record = find(name);
    // Without a factor, nobody can tell what the numbers mean, which differs from the default
    // scaling of 1 and 0.
    if (!record.hasValue(VID_MULTIPLIER)) return std::nullopt;
    ReceivedNumbers numbers{
        {record.getValueOr<double>(VID_MULTIPLIER, 1), record.getValueOr<double>(VID_OFFSET, 0)}, {}};
    BitStringTable table;
    table.load(record);
    for (const BitStringEntry& entry : table.items) numbers.texts[entry.mask] = entry.string;
    return numbers;
}

String SignalChoices::numberName(const String& name) const {
    return find(name).getString(VID_VARSTR);
}

uint64_t SignalChoices::messageRate(const String& name) const {
    return find(name).getValueOr<uint64_t>(VID_RATE_64, 0);
}

void SignalChoices::giveToSource(const String& name, SetupItem& source) const {
    const SetupItemAdaptor record = find(name);
    if (!record) return;
    copyValues(record, source, choicesOfSource);
    copyValues(record, source, std::array{VID_ABS_RATE});
}

void SignalChoices::giveToChannel(const String& name, const Item& channel) const {
    const SetupItemAdaptor record = find(name);
    if (!record) return;
    // The conversion comes before the units, as giveUnits() checks them against those of the
    // sensor.
    giveConversion(record, *channel);
    giveUnits(record, *channel);
    for (const SetupItemAdaptor filter : record.childRange(TID_CHANNEL)) giveFilter(filter, channel);
    for (const SetupItemAdaptor simulator : record.childRange(TID_SIMULATOR))
        channel->appendCopyOf(simulator);
    const auto factor = record.getValueTP<double>(VID_MULTIPLIER);
    // Without a usable factor, there is no former scaling to convert from.
    if (!factor || *factor == 0 || record.hasValue(VID_KEY_ID)) return; // texts have the numbers in the frame
    const SignalScaling former{{*factor, record.getValueOr<double>(VID_OFFSET, 0)},
                               quor::units::UnitID::fromText(record.getString(VID_INPUT_UNITS))};
    // Comes last, so that the filters given above, whose numbers are in the former scaling, are in
    // place.
    for (const Item& holder : numberHolders(channel)) keepReceivedNumbers(channel, holder, former);
}

void SignalChoices::giveBack(const Item& channel) {
    const String name = channelBaseName(*channel);
    SignalChoices choices(channel->getSetup(), uint32_t(getCanPort(channel)));
    const auto former = choices.kept.find(name);
    const Item source = InputModifierChain(channel, RID_INPUT).source();
    // Only a channel that reads a source and whose name the setup has an entry for gets anything.
    if (former == choices.kept.end() || !source || source->getTid() != TID_SOURCE) return;
    // Notes what the channel has now, to compare it with the entry.
    choices.note(name, channel);
    // extract() also takes the new record out of `noted`, where it would hide the kept one from
    // the calls of giveToSource() and giveToChannel() below.
    leaveOutOwn(former->second, choices.noted.extract(name).mapped());
    choices.giveToSource(name, *source);
    if (former->second.hasValue(VID_ABS_RATE)) copyValues(former->second, *channel, std::array{VID_ABS_RATE});
    choices.giveToChannel(name, channel);
    // The entry has been used up and is removed. As nothing is noted any more, the other entries
    // don't grow older.
    choices.keep([&](const String& each) { return each == name; });
}

void SignalChoices::keep(const std::function<bool(const String& name)>& isBack, bool hasOtherSignals) {
    // Has to come first, as the ageing below depends on whether anything is left to store.
    std::erase_if(noted, [&](const auto& each) { return isBack(each.first) || !isChosen(each.second); });
    for (const Item& entry : std::views::reverse(keptSignals(setup, port))) { // the last one goes the fastest
        const String name = entry->getString(VID_NAME);
        // Entries of this port age only when new ones join them. An entry A gets the mark when
        // keep() first stores others, and is removed when that happens again. Entries of other
        // ports don't age.
        const bool growsOld =
            hasOtherSignals && !noted.empty() && entry->getParent() == getConnectionItem(setup, port);
        // An entry that is noted again is removed here, as its new record is appended below.
        if (isBack(name) || renamed.contains(name) || noted.contains(name) ||
            (growsOld && entry->hasValue(ageVid)))
            entry->remove();
        else if (growsOld)
            entry->insertValueT<uint16_t>(ageVid, 1);
    }
    // Only after the loop, which would otherwise find the new entries by their names and remove
    // them. A port without a connection item stores nothing.
    if (const Item connection = getConnectionItem(setup, port))
        for (const auto& [name, record] : noted) connection->appendCopyOf(record);
}

void SignalChoices::forgetLogRates(Setup& setup) {
    // The port only decides the order here; the entries of the other ports are listed, too.
    for (const Item& entry : keptSignals(setup, 0)) {
        entry->deleteValue(VID_ABS_RATE);
        // An entry that was kept just for its log rate has no purpose any more.
        if (!isChosen(entry.get())) entry->remove();
    }
}
