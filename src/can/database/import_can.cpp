/*
 * Imports the signals of a CAN database into the setup as sources, channels and conversions of one
 * port. run() works in one step: it indexes the present names and the port, imports, and refreshes
 * the multiplexor links last. findSources() pairs the file's signals with existing sources;
 * importSignal() claims a source for one signal, which may ask the user, writes its place and
 * rate, and gives its channel a conversion. The name indexes, remembered answers and message rates
 * carry over from signal to signal, so the result for one depends on those before it.
 */
#include "can/database/import_can.h"

#include <algorithm>

#include "can/receive/can_setup_signal.h"
#include "can/receive/received_channels.h"
#include "can/receive/received_texts.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/awaited_channels.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/foreign_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/channels/signal_numbers.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/new_channels.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_item_walker.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/function_table.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/reference_labels.h"
#include "setup/store/session.h"

using quor::String;
using quor::translate;

namespace {

using Item = ImportCan::Item;

// Lets writeLayout() serve open and protected signals alike. The constants below fill the fields
// by position, and as all have the same type, a swapped pair would still compile.
struct ImportedLayoutVids {
    uint16_t littleEndian, startBit, length, dataType, multiplexor, multiplexIndex;
};
constexpr ImportedLayoutVids openLayoutVids{VID_BOOL,
                                            VID_CAN_DBC_START_BIT,
                                            VID_CAN_DBC_LENGTH,
                                            VID_CAN_DBC_DATA_TYPE,
                                            VID_CAN_DBC_MULTIPLEXOR,
                                            VID_CAN_DBC_MULTIPLEX_INDEX};
constexpr ImportedLayoutVids secretLayoutVids{
    VID_PROTECTED_LITTLE_ENDIAN,       VID_PROTECTED_CAN_DBC_START_BIT,
    VID_PROTECTED_CAN_DBC_LENGTH,      VID_PROTECTED_CAN_DBC_DATA_TYPE,
    VID_PROTECTED_CAN_DBC_MULTIPLEXOR, VID_PROTECTED_CAN_DBC_MULTIPLEX_INDEX};

/// The values that tell where a source finds its signal. Each kind of file sets only some of them, and an
/// import deletes the others.
constexpr uint16_t placeVids[] = {VID_CAN_PORT,
                                  VID_CAN_OUTPUT,
                                  VID_EXT_CAN_OUTPUT,
                                  VID_PROTECTED_CANCODE,
                                  VID_PROTECTED_EXT_CAN_CODE,
                                  VID_BOOL,
                                  VID_CAN_DBC_START_BIT,
                                  VID_CAN_DBC_LENGTH,
                                  VID_CAN_DBC_START_BIT_16,
                                  VID_CAN_DBC_LENGTH_16,
                                  VID_CAN_DBC_DATA_TYPE,
                                  VID_CAN_DBC_MULTIPLEXOR,
                                  VID_CAN_DBC_MULTIPLEX_INDEX,
                                  VID_PROTECTED_LITTLE_ENDIAN,
                                  VID_PROTECTED_CAN_DBC_START_BIT,
                                  VID_PROTECTED_CAN_DBC_LENGTH,
                                  VID_PROTECTED_CAN_DBC_DATA_TYPE,
                                  VID_PROTECTED_CAN_DBC_MULTIPLEXOR,
                                  VID_PROTECTED_CAN_DBC_MULTIPLEX_INDEX,
                                  VID_CAN_MULTIPLEX_START_BIT,
                                  VID_CAN_MULTIPLEX_LENGTH,
                                  VID_PROTOCOL_TYPE,
                                  VID_CANMASK,
                                  VID_CAN_DATA_TYPE,
                                  VID_OBDII_PID,
                                  VID_EXTENDED_OBDII_PID,
                                  VID_EXTENDED_OBDII_SIZE,
                                  VID_OBDII_MODE};

// The indexes aren't cleaned when an item is removed, so an entry may be dead. Such a name counts
// as free.
Item findLiveItem(const std::unordered_map<String, Item>& items, const String& name) {
    const auto found = items.find(name);
    return found != items.end() && found->second->isValid() ? found->second : nullptr;
}

// A companion is judged by the channel it belongs to, as it would be removed or replaced together
// with that one.
bool isNeededByDisplay(const Item& channel) {
    const Item primary = ownerOfCompanion(channel);
    return computeChannelFlags(*primary) & ChannelFlag::Predefined || primary->getBool(VID_AUTO, false);
}

// Returns 0, which stands for "no rate", if the value is too large. The test has to come before
// the cast: 4294967306 would otherwise turn into a plausible 10.
uint32_t usableRate(uint64_t milliseconds) {
    return milliseconds > CanSignalTiming::largestRate ? 0 : uint32_t(milliseconds);
}

/// Returns the name of the channel that a signal would replace.
String nameOfHolder(const ImportedSignal& signal) {
    const Item known = signal.source ? signal.source : signal.elsewhere;
    return known ? signalNameOf(known) : signal.name;
}

/// Makes all signals of a source's message follow the file's multiplexor, which may have moved.
void followMultiplexor(const CanSourceIndex& sources, const SetupItem& source, const sdb::Signal& multiplexor,
                       uint16_t mark) {
    for (const Item& each : sources.find(CanSourceIndex::messageKey(source))) {
        if (each->isPredefined()) continue;
        const CanSetupSignal signal(each);
        // A source that was the multiplexor at other bits loses its mark. Otherwise the message
        // would have two multiplexors after the import.
        if (each->hasValue(mark) && signal.place().bitField() != multiplexor.properties.bitField())
            each->deleteValue(mark);
        if (signal.multiplexing().isMultiplexed()) CanSignalMultiplexing::link(*each, multiplexor.layout());
    }
}

bool isReciprocal(const sdb::SignalProperties& signal) {
    return signal.unit.starts_with(sdb::reciprocalMark);
}

quor::units::UnitID unitsOf(const sdb::SignalProperties& signal, const Setup& setup) {
    const std::string text = signal.unit.substr(isReciprocal(signal) ? sdb::reciprocalMark.size() : 0);
    return unitsOfDatabase(namedUnits(setup, {String::fromTrimmed(String(text))}));
}

ImportCan::ChannelKind numberKind(const sdb::SignalProperties& signal) {
    const bool isPlain = signal.factor == 1 && signal.offset == 0 && !isReciprocal(signal);
    return isPlain ? ImportCan::ChannelKind::Plain : ImportCan::ChannelKind::Scaled;
}

// Compares exactly, without a tolerance: the slightest change of factor or offset in the file
// counts as a new scale. A signed sensor never fits.
bool hasScale(const SetupItem& scalar, const sdb::SignalProperties& signal) {
    return getSensorMultiplier(scalar) == signal.factor && getSensorOffset(scalar) == signal.offset &&
           isSensorReciprocal(scalar) == isReciprocal(signal) && !isSensorSigned(scalar);
}

void writeLayout(SetupItemAdaptor& source, const sdb::Signal& signal, const ImportedLayoutVids& vids) {
    const sdb::SignalProperties& told = signal.properties;
    // The multiplexor is recognized by its address, so `signal` must be the message's own object
    // and not a copy of it.
    if (told.isMultiplexed)
        source.insertValueT<uint32_t>(vids.multiplexIndex, told.multiplexValue);
    else if (&signal == signal.message.multiplexor)
        source.insertValueT<bool>(vids.multiplexor, true);
    if (signal.message.multiplexor && (told.isMultiplexed || &signal == signal.message.multiplexor))
        CanSignalMultiplexing::link(source, signal.message.multiplexor->layout());

    const CanDbcData layout = signal.layout();
    source.insertValueT<bool>(vids.littleEndian, layout.isLittleEndian);
    // A CAN FD frame has up to 64 bytes, so a start bit may be as high as 511 and needs 16 bits.
    // In classic frames with 8 bytes the places end at 63, and 8 bits are enough.
    if (signal.message.isCanFd()) {
        constexpr uint16_t canFdProtocol = 2;
        source.insertValueT<uint16_t>(VID_PROTOCOL_TYPE, canFdProtocol);
        source.insertValueT<uint16_t>(VID_CAN_DBC_START_BIT_16, layout.startBit);
        source.insertValueT<uint16_t>(VID_CAN_DBC_LENGTH_16, layout.length);
    } else {
        source.insertValueT<uint8_t>(vids.startBit, uint8_t(layout.startBit));
        source.insertValueT<uint8_t>(vids.length, uint8_t(layout.length));
    }
    source.insertValueT<CanDataType>(vids.dataType, layout.dataType);
    layout.insertCompatibleCanMask(source);
}

void setSensor(SetupItem& channel, const Item& sensor) {
    // These values belong together: a channel with a sensor of its own must not pass for one from
    // the library, and its output type has to follow the type of the sensor.
    channel.deleteValue(VID_FROM_LIBRARY);
    channel.setReference(RID_SENSOR, sensor);
    channel.insertValueT<SensorOutputType>(VID_OUTPUT_TYPE, sensorTypeInfo(sensor->getTid()).outputType);
}

/// Adds a sensor with the texts of a table. To save time, the sensor is built in a session of its own.
Item addTexts(SetupItem& info, const String& name, const BitStringTable& table) {
    const Velmora5::Session scratch;
    // The unique name is sought in the real setup, not in the scratch session, as the copy will
    // have to live there beside the other sensors.
    const SetupItemAdaptor sensor =
        createSensor(scratch.root(), uniqueSensorName(&info, name, TID_BIT_STRING), TID_BIT_STRING);
    table.save(sensor);
    return info.appendCopyOf(sensor);
}

/// Returns the type of the conversion that the file gives to a signal's channel.
uint16_t conversionOf(const sdb::SignalProperties& signal) {
    return ImportCan::channelKind(signal) == ImportCan::ChannelKind::Enumerated ? TID_BIT_STRING : TID_SCALAR;
}

uint16_t conversionOf(const SetupItem& channel) {
    // The library is asked first, so such a channel counts as TID_SENSOR_LIBRARY whatever type its
    // sensor has.
    return isSensorFromLibrary(channel) ? TID_SENSOR_LIBRARY : getReferenceTid(channel, RID_SENSOR);
}

/// Returns the conversion that the last file gave to a channel before the user chose another one.
Item findLeftConversion(const SetupItem& channel) {
    for (uint32_t index = 0; index < channel.itemCount(TID_REF_TEMPLATE); ++index) {
        const Item left = channel.itemAt(TID_REF_TEMPLATE, index);
        // Without VID_REF the type is 0 and the item is passed over, as are items with types that
        // an import doesn't give.
        const auto tid = left->getValueOr<uint16_t>(VID_REF, 0);
        if (tid == TID_SCALAR || tid == TID_BIT_STRING) return left;
    }
    return nullptr;
}

/// True if the channel has another type of conversion than the last file gave it.
bool isChosenByUser(const SetupItem& channel) {
    const Item left = findLeftConversion(channel);
    return left && left->getInteger(VID_REF) != conversionOf(channel);
}

/// True if the user has chosen another conversion, and the file's scale hasn't changed.
bool hasOwnConversion(const SetupItem& channel, const sdb::SignalProperties& signal) {
    const uint16_t present = conversionOf(channel), told = conversionOf(signal);
    // If the present conversion and the file's are both scalars, there is nothing of the user's to
    // protect: the scale simply follows the file.
    if (!isChosenByUser(channel) || (present == TID_SCALAR && told == TID_SCALAR)) return false;
    const Item left = findLeftConversion(channel);
    // Where the file gave texts, the user's conversion reads the raw number. It stays right as
    // long as the file tells texts again or a plain number; a scaled number would change its
    // meaning.
    if (left->getInteger(VID_REF) == TID_BIT_STRING)
        return told == TID_BIT_STRING || numberKind(signal) == ImportCan::ChannelKind::Plain;
    const Item scalar = left->getReference(RID_SENSOR);
    return scalar && hasScale(*scalar, signal);
}

/// Gives the channel a conversion of this type, and removes the last file's conversion. The settings of the
/// user's own conversion are kept.
void takeConversionOfFile(SetupItem& channel, uint16_t tid) {
    const uint16_t present = conversionOf(channel);
    // A scalar is replaced without a warning, as it holds no more than a factor and an offset.
    // Tables and library sensors are work that the user would miss.
    if (isChosenByUser(channel) && present != TID_SCALAR)
        channel.getSetup().getSetupCheck().addAdhocWarning(
            translate("The conversion of channel '%0' was replaced, as the CAN database has another scale.")
                .arg(channelBaseName(channel)),
            Item(&channel));
    // As with a choice by hand, whoever reads a number goes on reading it.
    if (channel.getReference(RID_SENSOR) && present != tid)
        unifiedChannelOfItem(&channel)->changeSensorType(tid);
    const Item left = findLeftConversion(channel);
    if (!left || left->getInteger(VID_REF) == tid) return;
    // The sensor is fetched before the item that refers to it goes, and can only be removed
    // afterwards, once nothing else uses it.
    const Item sensor = left->getReference(RID_SENSOR);
    left->remove();
    if (sensor) sensor->removeIfUnreferenced();
}

} // namespace

// Without a resolver, conflicts are shown in the dialog.
ImportCan::ImportCan(uint32_t port, const UserTask& task, DuplicateResolver resolver)
    : task(task),
      setup(*task.setup),
      port(port),
      resolver(resolver ? std::move(resolver) : showItemConflictDialog) {}

// ---- The whole

bool ImportCan::run() {
    // Returns false only if the import was aborted, for instance by Cancel in resolve(). Other
    // exceptions, such as the one for a missing port, go on to the caller.
    try {
        if (!getCanPortItem(setup, port))
            throw quor::Exception(translate("This display has no CAN port %0.").arg(port + 1));
        runAsStep(setup, translate("Import CAN data"), [this] {
            // The order matters: indexAwaitedNames() asks holdersOf(), which reads the indexes of
            // indexNames(), and importing signals needs `portIndex`. The links come last, when all
            // multiplexors have their final places.
            indexNames();
            indexAwaitedNames();
            portIndex.emplace(setup, port);
            importDefinitions();
            linkMultiplexedSources();
        });
        return true;
    } catch (const quor::OperationAbortedException&) {
        return false;
    }
}

void ImportCan::indexNames() {
    for (const Item& item : getChannelItems(setup)) {
        const uint16_t tid = item->getTid();
        auto& index = tid == TID_OUTPUT ? outputsByName : tid == TID_SOURCE ? sourcesByName : inputsByName;
        // Of several channels with the same name in one index, the last one stays.
        index[item->getString(VID_NAME)] = item;
    }
}

void ImportCan::indexAwaitedNames() {
    std::unordered_map<String, String> signalsByName;
    SetupItemWalker{.tid = TID_REFERENCE, .vid = VID_IDENTIFIER}.walk(setup.getRoot(), [&](const Item& each) {
        const String signal = each->getString(VID_IDENTIFIER), name = signalOf(signal);
        // If references to different signals end in the same signal name, the name alone no longer
        // tells which one is meant. mayComeBack() then refuses it.
        if (signalsByName.try_emplace(name, signal).first->second != signal) ambiguousNames.insert(name);
        const String channel = withoutProgramEndings(each->getString(VID_NAME));
        // A name that a channel still has isn't awaited. If several references name one signal,
        // the first one decides.
        if (!channel.empty() && holdersOf(channel).empty()) awaitedNames.try_emplace(signal, channel);
    });
}

/// Returns the name of a removed channel that something waits for, if it showed this signal. Null if there is
/// none.
const String* ImportCan::findAwaitedName(const ImportedSignal& signal) const {
    const auto found = awaitedNames.find(ReferenceLabels::signalOnPort(port, signal.id, signal.identity));
    return found == awaitedNames.end() ? nullptr : &found->second;
}

/// Updates the place of the multiplexor in the sources that depend on it. Other ports are updated, too, as
/// the import may have changed their multiplexors.
void ImportCan::linkMultiplexedSources() {
    for (uint32_t number = 0; getCanPortItem(setup, number); ++number) {
        // `portIndex` covers only the port of the import, so each port gets an index of its own
        // here.
        CanSourceIndex index(setup, number);
        const Item equipment = getCanPortItem(setup, number);
        for (uint32_t place = 0; place < equipment->itemCount(TID_SOURCE); ++place) {
            const CanSetupSignal signal = CanSetupSignal(equipment->itemAt(TID_SOURCE, place)).with(index);
            if (signal.multiplexing().findMultiplexor()) signal.multiplexing().refreshLink();
        }
    }
}

// `total` must not be 0. The percentage is a whole number and is only sent when it changes: with
// 1000 steps, about every tenth call emits.
void ImportCan::reportProgress(size_t done, size_t total) {
    const size_t percent = done * 100 / total;
    if (std::exchange(lastPercent, percent) != percent) progress.emit(double(percent) / 100);
}

void ImportCan::findSources(std::vector<ImportedSignal>& signals) {
    // Names that the port uses already, counted without their numbers, can't be given back unseen
    // to a signal that merely has the same name.
    for (const Item& source : replaceableSources(setup, port))
        ambiguousNames.insert(withoutNumber(signalNameOf(source)));
    std::unordered_set<String> namesOfFile;
    for (ImportedSignal& each : signals) {
        // The name is shortened before it is compared, as two long names may become equal only by
        // that. The second of them makes the name ambiguous.
        each.name = channelNameFor(each.name);
        if (!namesOfFile.insert(each.name).second) ambiguousNames.insert(each.name);
    }
    ::findSources(signals, setup, port);
    // A signal that something waits for gets its own channel back, not that of another message.
    for (ImportedSignal& each : signals)
        if (const String* const awaited = findAwaitedName(each)) {
            // Reserves the awaited name: through freeName(), any other signal that wants it gets a
            // number instead.
            ambiguousNames.insert(*awaited);
            // Without a source, claimSource() creates a new one under the awaited name. This has
            // to happen before the search on other ports, which leaves alone the signals that have
            // a source.
            if (each.source && CanSetupSignal(each.source).canId() != each.id) each.source = nullptr;
        }
    findSourcesElsewhere(signals, setup, port);
}

void ImportCan::removeOthers(const std::vector<ImportedSignal>& signals) {
    std::unordered_set<Item> staying;
    for (const ImportedSignal& each : signals) staying.insert(each.source);
    std::vector<Item> others = replaceableSources(setup, port);
    // What no signal has claimed goes. The signals must therefore have been through findSources(),
    // or the whole port would be emptied.
    std::erase_if(others, [&](const Item& source) { return staying.contains(source); });
    removeSources(others);
}

void ImportCan::removeSources(const std::vector<Item>& sources) {
    for (const Item& source : sources) {
        // Removing the channels of one source may have removed a later one of the list, too.
        if (!source->isValid()) continue;
        // The channels go before their source, as they are found through it.
        std::ranges::for_each(channelsReading(source), removeWithCompanions);
        removeChannelItem(*source);
    }
}

// ---- Names

String ImportCan::channelNameFor(const String& wanted) {
    // The limit is in UTF-8 bytes, not characters. The first cut is only a shortcut, as a
    // character takes at least one byte; the loop does the rest. 220 letters of two bytes each are
    // reduced to 110.
    constexpr size_t mostBytes = 220;
    String name = wanted.empty() ? String("Signal") : wanted.substr(0, mostBytes);
    while (name.toUtf8().size() > mostBytes) name.RemoveLast();
    return name;
}

std::vector<Item> ImportCan::holdersOf(const String& name) const {
    std::vector<Item> holders;
    // Outputs come first, so front() is the channel that the user sees, if there is one. resolve()
    // and takeSource() rely on this.
    for (const auto* const index : {&outputsByName, &sourcesByName, &inputsByName})
        if (const Item holder = findLiveItem(*index, name)) holders.push_back(holder);
    return holders;
}

bool ImportCan::isFree(const String& name) const {
    return holdersOf(name).empty() && !isChannelAwaited(setup, name);
}

// Unlike isFree(), this allows a name that something waits for, provided that only one signal can
// be meant. The new channel then takes the place of the removed one.
bool ImportCan::mayComeBack(const String& name) const {
    return holdersOf(name).empty() && !ambiguousNames.contains(name) && !hadSeveral(setup, name);
}

String ImportCan::freeName(const String& name) {
    if (isFree(name) || mayComeBack(name)) return name;
    // The reference keeps the counter for the next call, so long rows of numbers aren't tried
    // again from the start. A number is only passed over once it is found taken: a name that was
    // merely suggested is offered again, and after "Speed (1)" was used, the next call gives
    // "Speed (2)".
    for (unsigned& taken = takenNumbers[name];; ++taken) {
        String numbered = numberedName(name, taken + 1);
        if (isFree(numbered)) return numbered;
    }
}

void ImportCan::requireUnprotected(const std::vector<Item>& holders) const {
    // An import to the model's port may replace the model's own signals.
    if (port == modelCanPort) return;
    for (const Item& holder : holders)
        if (holder->getTid() == TID_SOURCE && isProtectedModelSource(*holder))
            throw quor::Exception(
                translate("Cannot overwrite a protected model IPC signal from another CAN port."));
    // A channel that isn't a source itself is judged by the source at its root. This also catches
    // outputs that get a protected signal only indirectly.
    for (const Item& holder : holders)
        if (isProtectedModelSource(*getRootSourceItem(holder)))
            throw quor::Exception(
                translate("Cannot overwrite a protected model IPC output from another CAN port."));
}

bool ImportCan::isReceivedHere(const Item& holder) const {
    return isReceivedChannel(holder) && getCanPort(holder) == int(port);
}

bool ImportCan::isOtherSignal(const Item& holder) const {
    // An identity shows that the source came from a file. Such a signal of another port keeps its
    // name, and claimSource() gives the new one a free name without asking. Signals of the model's
    // port don't have this privilege.
    return port != modelCanPort && isReceivedChannel(holder) && getCanPort(holder) != int(modelCanPort) &&
           getRootSourceItem(holder)->hasValue(VID_IDENTIFIER);
}

String ImportCan::describeConflict(const ImportedSignal& signal, const Item& holder) const {
    const String name = nameOfHolder(signal);
    // Ports count from 0 inside and from 1 in texts; -1 stands for a channel that no port
    // receives.
    const int home = isReceivedChannel(holder) ? getCanPort(holder) : -1;
    if (signal.elsewhere && name != signal.name)
        return translate("'%0' receives %1 on port %2.").arg(name).arg(signal.name).arg(home + 1);
    const String taken = translate("'%0' already exists in the setup.").arg(name);
    // Asked before the test for a port, so that a lost signal isn't described as a channel that
    // has nothing to do with CAN.
    if (hasLostSignal(holder)) return taken + " " + translate("It has lost its CAN signal.");
    if (home < 0) return taken + " " + translate("It isn't received by CAN.");
    return home == int(port) ? taken
                             : taken + " " + translate("It is received on port %0.").arg(home + 1).text();
}

ItemConflictChoice ImportCan::resolve(const ImportedSignal& signal, const std::vector<Item>& holders) {
    const bool isOfPort = std::ranges::all_of(
        holders, [this](const Item& holder) { return hasLostSignal(holder) || isReceivedHere(holder); });
    const bool canReplace = std::ranges::none_of(holders, isNeededByDisplay);
    // Two answers are remembered apart: "apply to all" for channels of this port says nothing
    // about those of other ports or other inputs.
    std::optional<ItemConflictChoice>& known = isOfPort ? choiceForPort : choiceForOthers;
    // Comes before the question, so the user isn't offered what can't be done. It is skipped if
    // Rename is already settled, as that overwrites nothing.
    if (known != ItemConflictChoice::Rename) requireUnprotected(holders);
    const ResolveDuplicateResult result =
        known ? ResolveDuplicateResult{*known, true}
              : resolver({.title = task.title,
                          .caption = translate("Resolve Duplicate Channel Name"),
                          .message = describeConflict(signal, holders.front()),
                          .name = nameOfHolder(signal),
                          .suggestedName = freeName(signal.name),
                          .parent = task.parent,
                          .canReplace = canReplace});
    // The choice is remembered as the user made it. If it was Replace, a channel that the display
    // needs is still renamed below, while the next ones are replaced.
    if (result.applyToAll) known = result.choice;
    return result.choice == ItemConflictChoice::Replace && !canReplace ? ItemConflictChoice::Rename
                                                                       : result.choice;
}

// ---- Sources

Item ImportCan::claimSource(const ImportedSignal& signal) {
    const Item known = signal.source ? signal.source : signal.elsewhere;
    const String* const awaited = findAwaitedName(signal);
    // An awaited name comes before a source on another port, so that whatever waits for it is
    // served again. The holders are asked anew, as a signal before this one may have taken the
    // name.
    if (!signal.source && awaited && holdersOf(*awaited).empty()) return addSource(*awaited);
    // A known source is treated as the only holder, even if its channel has been renamed and
    // something else now has the signal's name.
    const std::vector<Item> holders = known ? std::vector{known} : holdersOf(signal.name);
    // Another signal that has the name keeps it, and so does a message that is sent.
    const bool isNew = !known && std::ranges::any_of(holders, [this](const Item& holder) {
        return isReceivedHere(holder) || isOtherSignal(holder) || CanTransmitMsg(holder);
    });
    if (holders.empty() || isNew) return addSource(freeName(signal.name));
    // Signals with a known source get here, too: an import asks before it changes an existing
    // channel. Replace then means to keep the source and write the new place into it.
    switch (resolve(signal, holders)) {
        case ItemConflictChoice::Cancel:
            throw quor::OperationAbortedException();
        case ItemConflictChoice::Replace:
            return signal.source ? signal.source : takeSource(signal.name, holders);
        case ItemConflictChoice::Skip:
            // Null makes importSignal() leave the signal out.
            return nullptr;
        case ItemConflictChoice::Rename:
            return addSource(freeName(signal.name));
    }
    throw quor::InternalException("ImportCan: Unhandled duplicate resolution state");
}

Item ImportCan::addSource(const String& name) {
    // The entry makes the name count as taken for the signals that follow.
    return sourcesByName[name] = addCanSource(setup, name, port);
}

/// Returns a new source of this port for a name that is taken. A channel that is received on another port, or
/// that has lost its signal, stays and gets the new source. Any other holder of the name is removed.
Item ImportCan::takeSource(const String& name, const std::vector<Item>& holders) {
    const Item& holder = holders.front();
    // The new source is named after the input that the channel has lost, not after the signal, so
    // that the channel finds it again.
    if (hasLostSignal(holder))
        return addCanSource(setup, findLostChannel(*ownerOfCompanion(holder), RID_INPUT)->name, port);
    if (isReceivedChannel(holder) && !isReceivedHere(holder)) {
        // The source moves by copy: it is appended to this port with all its settings before the
        // original goes. Its old place is then overwritten by writePlace().
        const Item former = getRootSourceItem(holder);
        Item source = getCanPortItem(setup, port)->appendCopyOf(*former);
        former->remove();
        return source;
    }
    std::ranges::for_each(holders, removeWithCompanions);
    return addSource(name);
}

/// Writes where a source finds its signal.
void ImportCan::writePlace(SetupItem& source, const ImportedSignal& imported) const {
    // The wanted values are first written to an empty source in a session of its own, and then
    // compared with the real one. This also shows which values the file doesn't set.
    const Velmora5::Session scratch;
    SetupItemAdaptor place = Velmora5::appendItem(scratch.root(), TID_SOURCE);
    writeCanId(place, isProtected() ? protectedCanId : canOutputId, imported.id);
    writeLayout(place, *imported.signal, isProtected() ? secretLayoutVids : openLayoutVids);
    // Only values of this list reach the source. If writeLayout() is to write another one, it has
    // to be added to `placeVids`, too, or it is lost with the scratch session.
    for (const uint16_t vid : placeVids) {
        // Equal values aren't written again, so an import without changes leaves the source
        // untouched.
        if (source.isValueEqual(vid, place)) continue;
        const Velmora5::StoredBytes bytes = place.getBytes(vid);
        if (place.hasValue(vid))
            source.setValue(vid, {bytes.data(), bytes.size()});
        else
            source.deleteValue(vid);
    }
}

/// Sets the rate of a source and of all other sources of its message. If the database has no rate, the
/// present one stays. To save time, the other sources are only visited for a new rate.
void ImportCan::writeRate(const Item& source, uint32_t milliseconds) {
    const uint32_t key = CanSourceIndex::messageKey(*source);
    const auto [known, isNew] = ratesOfMessages.try_emplace(key);
    // For the first source of a message without a rate in the database, the rate of its neighbours
    // is looked up as a last resort. The source's own rate, if it has one, goes before it.
    if (isNew && milliseconds == 0)
        for (const Item& other : portIndex->find(key))
            if (other != source) known->second = usableRate(CanSetupSignal(other).timing().rate());
    if (milliseconds == 0) milliseconds = usableRate(source->getValueOr<uint64_t>(VID_RATE_64, 0));
    if (milliseconds == 0) milliseconds = known->second;
    // With 100 ms and three signals, the first call sets the rate for the whole message. The next
    // two find 100 already noted and only write their own source.
    if (std::exchange(known->second, milliseconds) != milliseconds || isNew)
        CanSetupSignal(source).with(*portIndex).timing().setRate(milliseconds);
    else if (milliseconds != 0)
        source->insertValueT<uint64_t>(VID_RATE_64, milliseconds);
}

// ---- Channels

ImportCan::ChannelKind ImportCan::channelKind(const sdb::SignalProperties& signal) {
    const auto& texts = signal.valueDescriptions;
    const auto hasText = [&](int64_t value) {
        return std::ranges::count(texts, value, &sdb::ValueDescription::value) != 0;
    };
    const auto isInRange = [&](const sdb::ValueDescription& each) {
        const double value = double(each.value) * signal.factor + signal.offset;
        return signal.minimum <= value && value <= signal.maximum;
    };
    // Equal limits, such as 0 and 0, mean that the file tells no range.
    const bool hasRange = signal.minimum < signal.maximum;
    // The texts must be part of the range. A plain signal from 0 to 250 whose only text belongs to
    // 255 stays a number, as that text merely marks a special value.
    const bool isState = numberKind(signal) == ChannelKind::Plain && signal.unit.empty() && !texts.empty() &&
                         (!hasRange || std::ranges::any_of(texts, isInRange));
    // Texts for both 0 and 1 make a state in any case, even if the signal has a unit or a scale.
    return isState || (hasText(0) && hasText(1)) ? ChannelKind::Enumerated : numberKind(signal);
}

Item ImportCan::importSignal(const ImportedSignal& imported) {
    const sdb::Signal& signal = *imported.signal;
    const sdb::SignalProperties& told = signal.properties;
    // Tested before a source is claimed, so that nothing is asked or created for a signal that the
    // display can't receive.
    if (signal.message.isCanFd() && !setup.getDisplayType().hasCANFD) return nullptr;
    const Item source = claimSource(imported);
    if (!source) return nullptr;

    writePlace(*source, imported);
    // The new place may have put the source into another message. The index has to know this
    // before followMultiplexor() and writeRate() look up the sources of the message.
    portIndex->update(source);
    if (const sdb::Signal* const multiplexor = signal.message.multiplexor;
        multiplexor && (multiplexor == &signal || told.isMultiplexed))
        followMultiplexor(*portIndex, *source, *multiplexor,
                          (isProtected() ? secretLayoutVids : openLayoutVids).multiplexor);
    writeRate(source, signal.message.cycleTimeMs());
    writeIdentity(*source, imported.identity);
    // A comment that is already there stays, as the user may have written it.
    if (source->getString(VID_COMMENT).empty() && !told.comment.empty())
        source->setUtf8(VID_COMMENT, told.comment);

    Item channel = signalChannelOf(source);
    if (!channel) channel = addOutput(source->getString(VID_NAME), source);
    writeConversion(channel, source, signal);
    return channel;
}

Item ImportCan::addOutput(const String& name, const Item& source) {
    Item channel = setup.getInfoItem()->appendItem(TID_OUTPUT);
    channel->setString(VID_NAME, name);
    channel->setReference(RID_INPUT, source);
    return outputsByName[name] = channel;
}

void ImportCan::writeConversion(const Item& channel, const Item& source, const sdb::Signal& signal) {
    const sdb::SignalProperties& told = signal.properties;
    const Item former = channel->getReference(RID_SENSOR);
    // Determined before anything is changed: writeUnits() keeps the present units only if the
    // scale was the same before the import.
    const bool hasFormerScale = former && former->getTid() == TID_SCALAR && hasScale(*former, told);
    // keepTable() changes the setup when it succeeds, so it must only run if hasOwnConversion()
    // has said no. It also needs the former units of the left conversion, which are overwritten
    // below.
    const bool hasOwn = hasOwnConversion(*channel, told), isOwn = hasOwn || keepTable(channel, told);
    const uint16_t tid = isOwn ? conversionOf(*channel) : conversionOf(told);
    // The user may return to the line that his own conversion has replaced.
    if (const Item left = isOwn ? findLeftConversion(*channel) : nullptr;
        left && left->getInteger(VID_REF) == TID_SCALAR)
        writeUnits(left, told, hasOwn);
    if (!isOwn) takeConversionOfFile(*channel, tid);
    // A scalar follows the file's scale even if the user has chosen it in place of the file's
    // texts. Any other conversion of his own is left alone.
    if (tid == TID_SCALAR) {
        writeScale(channel, told);
        writeUnits(channel, told, hasFormerScale);
    } else if (!isOwn) {
        writeTexts(channel, source, signal);
    }
}

bool ImportCan::keepTable(const Item& channel, const sdb::SignalProperties& signal) {
    const Item left = findLeftConversion(*channel), scalar = left ? left->getReference(RID_SENSOR) : nullptr;
    // Applies to a function table that the user has put in place of the file's scalar. The old
    // scalar is needed to tell what the table's raw numbers meant.
    if (conversionOf(*channel) != TID_FUNCTION || !scalar || scalar->getTid() != TID_SCALAR) return false;
    SignalScaling former{
        {getSensorMultiplier(*scalar), getSensorOffset(*scalar)}, {}, isSensorReciprocal(*scalar)};
    const SignalScaling now{{signal.factor, signal.offset}, unitsOf(signal, setup), isReciprocal(signal)};
    const auto conversion = findUnitsConversion(setup, unitsOfDatabase(getSensorUnits(*left)), now.units);
    // All reasons to give up come before the first change, so a false result leaves the channel as
    // it was.
    if (!former.scaling.isKnown() || !now.scaling.isKnown() || !conversion) return false;
    former.scaling = former.scaling.then(*conversion);

    // Works on a sensor that belongs to this channel alone, as other channels may use the same
    // table with another scale.
    const Item sensor = unshareSensor(*channel);
    FunctionTable table;
    table.load(sensor.get());
    // The point keeps its physical value and gets the raw number that now stands for it. If the
    // factor goes from 0.1 to 0.01 in the same units, raw 50 means 5 and becomes 500.
    for (FunctionTable::Point& point : table.points)
        point.raw = now.numberFor(former.valueOf(point.raw.toDouble()));
    // A negative factor or a reciprocal scale can turn the order of the points round.
    table.sortPoints();
    table.save(sensor.get());
    // Whoever compares or stores raw numbers of this channel has to change with the table.
    for (const Item& holder : numberHolders(channel)) convertNumbers(holder, former, now);

    // The left conversion gets the new scalar first. Only then may the old one be unreferenced and
    // go.
    left->createReference(RID_SENSOR, VID_NAME, *scalarFor(signal, channelBaseName(*channel)));
    scalar->removeIfUnreferenced();
    return true;
}

Item ImportCan::scalarFor(const sdb::SignalProperties& signal, const String& name) {
    const Item& info = setup.getInfoItem();
    // All plain numbers share one scalar with factor 1 and offset 0 instead of getting one each.
    if (numberKind(signal) == ChannelKind::Plain)
        return setup.getItemOfHandle(ensureIdentityScalar(info.get()).storeItem());
    Item scalar = findOrCreateSensor(setup, TID_SCALAR, name);
    setSensorMultiplier(*scalar, signal.factor);
    setSensorOffset(*scalar, signal.offset);
    if (isReciprocal(signal)) scalar->insertValueT<bool>(VID_RECIPROCAL, true);
    return scalar;
}

void ImportCan::writeScale(const Item& channel, const sdb::SignalProperties& signal) {
    const Item present = channel->getReference(RID_SENSOR);
    // An equal scale keeps the present sensor, together with its name and whatever else refers to
    // it.
    if (present && present->getTid() == TID_SCALAR && hasScale(*present, signal)) return;
    removeOwnSensor(*channel); // frees its name for the new sensor
    setSensor(*channel, scalarFor(signal, channelBaseName(*channel)));
}

void ImportCan::writeTexts(const Item& channel, const Item& source, const sdb::Signal& signal) {
    const sdb::SignalProperties& told = signal.properties;
    BitStringTable table{.items = {}, .matchOnValue = true};
    // A negative value becomes its 64-bit two's complement: -1 is stored as 18446744073709551615.
    for (const auto& [value, text] : told.valueDescriptions)
        table.items.push_back({uint16_t(table.items.size()), uint64_t(value), String(text)});
    addNumbersToTexts(table, signal.layout(), told.factor, told.offset);
    const Item present = channel->getReference(RID_SENSOR);
    // A table that has entries is rewritten within its sensor, which is made the channel's own
    // first. In all other cases the channel gets a new sensor.
    if (present && present->getTid() == TID_BIT_STRING && present->itemCount(TID_GROUP) > 0) {
        table.save(unshareSensor(*channel).get());
    } else {
        removeOwnSensor(*channel);
        setSensor(*channel, addTexts(*setup.getInfoItem(), channelBaseName(*channel), table));
    }

    // A channel with texts has a second one that shows the number behind them. It is created once
    // and found again by this reference at the next import.
    Item number = getXref(*channel, RID_RAW_COMPANION);
    if (!number) {
        const String name = channelBaseName(*channel) + ChannelSuffix::value;
        const auto isTaken = [this](const String& each) { return bool(findLiveItem(outputsByName, each)); };
        number = addOutput(makeUniqueName({.prefix = name + ".", .baseName = name}, isTaken), source);
        // The two channels refer to each other, so both references have to be set or removed
        // together.
        setXref(*channel, RID_RAW_COMPANION, VID_NAME, *number);
        setXref(*number, RID_SENSOR_OUTPUT, VID_NAME, *channel);
        leaveNumberToUsers(*channel);
    }
    writeScale(number, told);
    // Passing false makes the file's units count in any case, even if they are empty.
    writeUnits(number, told, false);
}

/// Sets the channel's units. If the file has none, and the scale is the same as before, the present units
/// stay.
void ImportCan::writeUnits(const Item& channel, const sdb::SignalProperties& signal,
                           bool hasFormerScale) const {
    const quor::units::UnitID own = unitsOf(signal, setup);
    // An empty unit doesn't erase a choice: if the scale is still 0.1 and the user has set units,
    // an import without units keeps them. With a new scale they no longer fit and are cleared.
    if (hasFormerScale && own.isEmpty()) return;
    if (!hasFormerScale || own != getSensorUnits(*channel)) channel->changeString(VID_UNITS, own.toText());
}
