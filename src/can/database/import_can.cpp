#include "can/database/import_can.h"

#include <algorithm>

#include "can/database/signal_database.h"
#include "can/receive/can_setup_signal.h"
#include "can/receive/received_channels.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/characters.h"
#include "framework/base/exception.h"
#include "framework/base/name_list.h"
#include "framework/base/translate.h"
#include "framework/units/unit_system.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/foreign_units.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/signal_numbers.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/new_channels.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/can_identifiers.h"

using quor::String;
using quor::translate;

namespace {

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

ImportCan::Item findLiveItem(const std::unordered_map<String, ImportCan::Item>& items, const String& name) {
    const auto found = items.find(name);
    return found != items.end() && found->second->isValid() ? found->second : nullptr;
}

/// References go by names, so one must be there, and be stored whole with all that may come behind it.
String storableName(const String& wanted) {
    constexpr size_t mostBytes = 220;
    String name = wanted.empty() ? String("Signal") : wanted.substr(0, mostBytes);
    while (name.toUtf8().size() > mostBytes) name.RemoveLast();
    return name;
}

/// Images show what it selects, and nothing for a number.
bool isImageSelector(const ImportCan::Item& channel) {
    const ImportCan::Item sensor = channel->getReference(RID_SENSOR);
    return sensor && sensor->getTid() == TID_BITMAP_SEL;
}

bool isNeededByDisplay(const ImportCan::Item& channel) {
    const ImportCan::Item primary = ownerOfCompanion(channel);
    return computeChannelFlags(*primary) & ChannelFlag::Predefined || primary->getBool(VID_AUTO, false);
}

/// Whether only the highest values have texts, as those for errors do. A text would be missing for all
/// others.
bool describesErrors(const sdb::SignalProperties& signal) {
    constexpr size_t mostErrors = 4;
    const size_t count = signal.valueDescriptions.size();
    const int bits = signal.length - signal.isSigned;
    if (bits < 2 || bits > 62 || count > mostErrors || count > size_t(1) << (bits - 1)) return false;
    const int64_t first = (int64_t(1) << bits) - int64_t(count);
    return std::ranges::all_of(signal.valueDescriptions,
                               [first](const sdb::ValueDescription& each) { return each.value >= first; });
}

/// Databases describe single values of quantities too, such as 65535 of a speed by "SNA". The others are
/// numbers all the same, unless each has its text.
bool isQuantity(const Setup& setup, const sdb::SignalProperties& signal) {
    const std::string_view unit =
        std::string_view(signal.unit)
            .substr(signal.unit.starts_with(sdb::reciprocalMark) ? sdb::reciprocalMark.size() : 0);
    const quor::units::UnitID named =
        setup.getUnitSystem()->canonicalize({String::fromTrimmed(String(unit))});
    const bool hasTextForAll = signal.length < 32 && signal.valueDescriptions.size() >> signal.length != 0;
    if (hasTextForAll) return false;
    if (describesErrors(signal)) return true;
    if (!named.unit.empty() && !named.quantity.empty()) return true;
    // Whatever the unit, lists of texts begin with 0 and 1.
    const auto hasText = [&](int64_t value) {
        return std::ranges::find(signal.valueDescriptions, value, &sdb::ValueDescription::value) !=
               signal.valueDescriptions.end();
    };
    const bool isMeasured =
        signal.factor != 1 || std::ranges::any_of(unit, [](char each) { return quor::isAsciiLetter(each); });
    return isMeasured && !(hasText(0) && hasText(1));
}

/// Of the first number that stands for a lost sensor or the like. Such a signal may send any number within
/// its range as a value.
const sdb::ValueDescription* findMissingValue(const sdb::SignalProperties& signal) {
    const bool areErrors = describesErrors(signal), hasRange = signal.minimum < signal.maximum;
    const auto found = std::ranges::find_if(signal.valueDescriptions, [&](const sdb::ValueDescription& each) {
        const double value = double(each.value) * signal.factor + signal.offset;
        return areErrors || (hasRange && (value < signal.minimum || value > signal.maximum));
    });
    return found == signal.valueDescriptions.end() ? nullptr : &*found;
}

ImportCan::ChannelKind numberKind(const sdb::SignalProperties& signal) {
    const bool isPlain =
        signal.factor == 1 && signal.offset == 0 && !signal.unit.starts_with(sdb::reciprocalMark);
    return isPlain ? ImportCan::ChannelKind::Plain : ImportCan::ChannelKind::Scaled;
}

/// Who reads the number behind a text finds it in the channel itself when that becomes a number.
void leaveNumberToChannel(const ImportCan::Item& channel) {
    const ImportCan::Item primary = ownerOfCompanion(channel);
    if (const ImportCan::Item number = getXref(*primary, RID_RAW_COMPANION)) redirectUsers(*number, *primary);
}

/// Of the first number whose text isn't what it was; empty for none. One that comes no more matters least.
String describeChange(const std::map<uint64_t, String>& former,
                      const std::vector<sdb::ValueDescription>& descriptions, bool areTextsShown) {
    std::map<uint64_t, String> texts;
    std::map<String, int64_t> numbers;
    for (const auto& [value, text] : descriptions) {
        texts.emplace(uint64_t(value), text);
        numbers.emplace(text, value);
    }
    String gone;
    for (const auto& [number, text] : former) {
        const auto about = [&](const char* change) {
            return translate(change).arg(int64_t(number)).arg(text);
        };
        if (const auto now = texts.find(number); now != texts.end()) {
            if (now->second != text) return about("%0 was \"%1\", and is \"%2\" now").arg(now->second);
        } else if (const auto moved = numbers.find(text); moved != numbers.end()) {
            return about("%0 was \"%1\", which is %2 now").arg(moved->second);
        } else if (areTextsShown && gone.empty()) {
            gone = about("%0 was \"%1\", and has no text now");
        }
    }
    return gone;
}

bool isNumberRead(const SetupItem& channel) {
    const ImportCan::Item number = getXref(channel, RID_RAW_COMPANION);
    return (number ? *number : channel).hasReferrer([](const SetupItem& reference) {
        return reference.getParent()->getTid() != TID_XREF;
    });
}

uint32_t usableRate(uint64_t milliseconds) {
    return milliseconds > CanSignalTiming::largestRate ? 0 : uint32_t(milliseconds);
}

void removeReplacedChannel(const ImportCan::Item& channel) {
    if (const CanTransmitMsg message(channel); message)
        message.remove();
    else
        removeWithCompanions(channel);
}

/// A message has one multiplexor. An earlier database may have had it at other bits, under another name.
void dismissMultiplexorsElsewhere(const CanSourceIndex& sources, const ImportCan::Item& multiplexor,
                                  uint16_t mark) {
    const quor::CanBitField bits = CanSetupSignal(multiplexor).place().bitField();
    for (const ImportCan::Item& other : sources.find(CanSourceIndex::messageKey(*multiplexor)))
        if (!other->isPredefined() && CanSetupSignal(other).place().bitField() != bits)
            other->deleteValue(mark);
}

} // namespace

ImportCan::ImportCan(uint32_t port, const UserTask& task, DuplicateResolver resolver)
    : task(task),
      setup(*task.setup),
      port(port),
      resolver(resolver ? std::move(resolver) : showItemConflictDialog) {}

// ---- The whole

bool ImportCan::run() {
    try {
        runAsStep(setup, translate("Import CAN data"), [this] {
            indexNames();
            portIndex.emplace(setup, port);
            choices.emplace(setup, port);
            importDefinitions();
            choices->keep([this](const String& name) {
                const Item channel = findLiveItem(outputsByName, name);
                return findSource(name) || (channel && isReceivedChannel(channel));
            });
            linkMultiplexedSources();
            tellOfRenamedSignals();
            tellOfDisplacedSignals();
            tellOfOtherNumbers();
        });
        tellOfMissingValues();
        return true;
    } catch (const quor::OperationAbortedException&) {
        return false;
    }
}

void ImportCan::indexNames() {
    for (const Item& item : getChannelItems(setup)) {
        const uint16_t tid = item->getTid();
        auto& index = tid == TID_OUTPUT ? outputsByName : tid == TID_SOURCE ? sourcesByName : inputsByName;
        index[item->getString(VID_NAME)] = item;
    }
}

/// Other ports too may have another multiplexor now. Without one, signals keep what they know.
void ImportCan::linkMultiplexedSources() {
    for (uint32_t number = 0; getCanPortItem(setup, number); ++number) {
        CanSourceIndex index(setup, number);
        const Item equipment = getCanPortItem(setup, number);
        for (uint32_t place = 0; place < equipment->itemCount(TID_SOURCE); ++place) {
            const CanSetupSignal signal = CanSetupSignal(equipment->itemAt(TID_SOURCE, place)).with(index);
            if (signal.multiplexing().findMultiplexor()) signal.multiplexing().refreshLink();
        }
    }
}

void ImportCan::listState(const std::function<String(const String&)>& describe, const quor::StringList& names,
                          const Item& first) {
    SetupLocation place(first);
    place.isOneOfSeveral = names.size() > 1;
    setup.getSetupCheck().addAdhocState(describe, listOfNames(names), place);
}

void ImportCan::tell(const std::function<String(const String&)>& describe, const quor::StringList& names,
                     const Item& first) {
    listState(describe, names, first);
    if (!names.empty()) tellAfterwards(describe(listOfNames(names)));
}

void ImportCan::tellAfterwards(const String& text) {
    found.push_back({quor::logging::Level::Warning, text});
}

/// Another signal may have taken the place of the former one.
void ImportCan::tellOfRenamedSignals() {
    const auto describe = [this](const String& signals) -> String {
        return translate(
                   "Signals on CAN port %0 have new names in the database, and go on in their channels: %1")
            .arg(port + 1)
            .arg(signals);
    };
    tell(describe, renamedSignals, firstRenamed);
}

/// They would show the bytes of others as if nothing had changed.
void ImportCan::tellOfDisplacedSignals() {
    quor::StringList displaced;
    Item first;
    for (const Item& source : formerSignals.gone()) {
        if (!source->isValid()) continue;
        const CanSetupSignal former(source);
        const auto takesItsPlace = [&](const Item& other) {
            const CanSetupSignal signal(other);
            return madeSources.contains(other) &&
                   signal.place().bitField().overlaps(former.place().bitField()) &&
                   (!former.multiplexing().isMultiplexed() ||
                    signal.multiplexing().matches(former.multiplexing().value().index));
        };
        const CanSourceIndex::Sources message = portIndex->find(CanSourceIndex::messageKey(*source));
        const auto other = std::ranges::find_if(message, takesItsPlace);
        if (other == message.end()) continue;
        displaced.push_back(translate("%0 (%1)")
                                .arg(FormerSignals::channelNameOf(*source))
                                .arg(FormerSignals::channelNameOf(**other)));
        if (!first) first = source;
    }
    const auto describe = [this](const String& signals) -> String {
        return translate("On CAN port %0, the database has other signals in the place of: %1")
            .arg(port + 1)
            .arg(signals);
    };
    tell(describe, displaced, first);
}

/// Earlier versions dropped the offset, and the database may have another one now.
void ImportCan::tellOfOtherNumbers() {
    const auto tellOfScaling = [this](const String& channels) -> String {
        return translate(
                   "On CAN port %0, the numbers of these channels have another scale or offset now. Check "
                   "the limits that are compared with them: %1")
            .arg(port + 1)
            .arg(channels);
    };
    const auto tellOfTexts = [this](const String& channels) -> String {
        return translate(
                   "On CAN port %0, numbers of these channels have other texts now. Check the limits that "
                   "are compared with them: %1")
            .arg(port + 1)
            .arg(channels);
    };
    // The next file for the port says nothing about those of this one.
    if (!renumberedChannels.empty()) tell(tellOfScaling, renumberedChannels, firstRenumbered);
    if (exchangedTexts.empty()) return;
    found.push_back({quor::logging::Level::Warning, tellOfTexts(listOfNames(exchangedTexts))});
    // Setup Check tells of comparisons, one by one, until they have their texts again.
    labelExchangedTexts(setup, exchangedChannels);
    quor::StringList readOtherwise;
    Item first;
    for (size_t index = 0; index < exchangedTexts.size(); ++index) {
        const Item& channel = exchangedChannels[index].first;
        if (!isReadOtherwise(*channel)) continue;
        readOtherwise.push_back(exchangedTexts[index]);
        if (!first) first = channel;
    }
    if (first) listState(tellOfTexts, readOtherwise, first);
}

/// The numbers as the filter's fields take them: by now, the channels have the units in which they are shown.
void ImportCan::tellOfMissingValues() {
    quor::StringList signals;
    for (const auto& [channel, number, text] : missingValues) {
        if (!channel->isValid()) continue;
        const std::optional<quor::units::UnitScaling> scaling = shownScaling(channel);
        const String value = scaling
                                 ? textWithUnit(convertLimit(double(number), *scaling), limitKind(channel))
                                 : textWithUnit(double(number), {.unit = {translate("raw")}});
        signals.push_back(translate("%0 (%1 is \"%2\")").arg(channelBaseName(*channel)).arg(value).arg(text));
    }
    if (signals.empty()) return;
    const bool hasFilter = setup.getDisplayType().supportsSensor(TID_LIMIT_FILTER);
    const char* const message =
        hasFilter
            ? "On CAN port %0, some numbers of these signals mean that there is no value, and are shown "
              "as if they were one. The filter Value Reject keeps them away: %1"
            : "On CAN port %0, some numbers of these signals mean that there is no value, and are shown "
              "as if they were one: %1";
    tellAfterwards(translate(message).arg(port + 1).arg(listOfNames(signals)));
}

void ImportCan::reportProgress(size_t done, size_t total) {
    const size_t percent = done * 100 / total;
    if (std::exchange(lastPercent, percent) != percent) progress.emit(double(percent) / 100);
}

ImportCan::Item ImportCan::importSignal(const sdb::Signal& signal, quor::CanId id, const String& name) {
    const Item source = createCanSource(name, signal, id);
    if (!source) return nullptr;
    formerSignals.keepIdentity(*source, signal, isProtected());
    const String claimed = source->getString(VID_NAME);
    const Item channel = createChannels(source, claimed, signal);
    // Its name tells the next import, too, that the user chose the channel's.
    if (formerSignals.isRenamed(claimed))
        renameChannelItem(*source, freeChannelName(setup, claimed + ChannelSuffix::value));
    if (const String* const formerName = formerSignals.formerName(&signal);
        formerName && claimed == *formerSignals.find(&signal)) {
        renamedSignals.push_back(translate("%0 (%1)").arg(String(signal.properties.name)).arg(*formerName));
        if (!firstRenamed) firstRenamed = channel;
    }
    return channel;
}

// ---- Earlier imports

void ImportCan::findFormerSignals(std::vector<FormerSignals::NamedSignal> signals) {
    for (auto& [signal, name] : signals) name = storableName(name);
    formerSignals = FormerSignals(setup, port, signals, isProtected());
}

// ---- Names

ImportCan::Item ImportCan::findSource(const String& name) const {
    return findLiveItem(sourcesByName, name);
}

std::vector<ImportCan::Item> ImportCan::holdersOf(const String& name) const {
    std::vector<Item> holders;
    for (const auto* const index : {&outputsByName, &sourcesByName, &inputsByName})
        if (const Item holder = findLiveItem(*index, name)) holders.push_back(holder);
    return holders;
}

String ImportCan::suggestSourceName(const String& name) {
    for (unsigned& taken = takenNumbers[name];; ++taken) {
        String numbered = name + " (" + quor::toString(taken + 1) + ")";
        if (holdersOf(numbered).empty() && !formerSignals.isAwaited(numbered)) return numbered;
    }
}

void ImportCan::requireUnprotected(const std::vector<Item>& holders) const {
    if (port == modelCanPort) return;
    for (const Item& holder : holders)
        if (holder->getTid() == TID_SOURCE && isProtectedModelSource(*holder))
            throw quor::Exception(
                translate("Cannot overwrite a protected model IPC signal from another CAN port."));
    for (const Item& holder : holders)
        if (isProtectedModelSource(*getRootSourceItem(holder)) || isProtectedModelTransmit(*holder))
            throw quor::Exception(
                translate("Cannot overwrite a protected model IPC output from another CAN port."));
}

ImportCan::Conflict ImportCan::conflictOf(const std::vector<Item>& holders, const sdb::Signal* signal) const {
    if (formerSignals.formerName(signal)) return Conflict::RenamedSignal;
    if (formerSignals.find(signal)) return Conflict::SameSignal;
    if (std::ranges::all_of(holders, hasLostSignal)) return Conflict::LostSignal;
    if (!std::ranges::all_of(holders, isReceivedChannel)) return Conflict::OtherChannel;
    const bool isOnPort = getCanPort(holders.front()) == int(port);
    return isOnPort && isOfOtherMessage(holders, signal) ? Conflict::MovedSignal : Conflict::OtherSignal;
}

bool ImportCan::isOfOtherMessage(const std::vector<Item>& holders, const sdb::Signal* signal) {
    return signal && std::ranges::any_of(holders, [&](const Item& holder) {
               return FormerSignals::isOfOtherMessage(*getRootSourceItem(holder), *signal);
           });
}

String ImportCan::describeConflict(const String& name, const Item& holder, const sdb::Signal* signal,
                                   Conflict kind) const {
    const int holdingPort = getCanPort(holder);
    const String taken = translate("'%0' already exists in the setup.").arg(name);
    switch (kind) {
        case Conflict::RenamedSignal:
            return translate(
                       "'%0' stands where the database had '%1', and seems to be the "
                       "same signal. The channel '%2' reads it.")
                .arg(String(signal->properties.name))
                .arg(*formerSignals.formerName(signal))
                .arg(name);
        case Conflict::MovedSignal:
            return taken + " " +
                   translate("There it comes in the message '%0', and in the database in '%1'.")
                       .arg(FormerSignals::messageOf(*getRootSourceItem(holder)))
                       .arg(String(signal->message.name))
                       .text();
        case Conflict::OtherChannel:
            return taken + " " +
                   (isImageSelector(holder) ? translate("It is a graphic selector, and stays.")
                                            : translate("It isn't received by CAN."));
        case Conflict::LostSignal:
            return taken + " " + translate("It has lost its CAN signal.");
        case Conflict::SameSignal:
            return taken;
        case Conflict::OtherSignal:
            break;
    }
    if (holdingPort == int(port)) return taken + " " + translate("It may be another signal.");
    return taken + " " + translate("It is received on port %0.").arg(holdingPort + 1).text();
}

ResolveDuplicateOptions ImportCan::describeConflict(const String& name, const std::vector<Item>& holders,
                                                    const sdb::Signal* signal, Conflict kind) const {
    const bool isReceived = std::ranges::all_of(holders, isReceivedChannel);
    const bool isRenamed = kind == Conflict::RenamedSignal;
    return {.title = task.title,
            .caption =
                isRenamed ? translate("Resolve Renamed Signal") : translate("Resolve Duplicate Channel Name"),
            .message = describeConflict(name, holders.front(), signal, kind),
            .name = name,
            .parent = task.parent,
            .canReplace = std::ranges::none_of(holders, isNeededByDisplay) &&
                          std::ranges::none_of(holders, isImageSelector),
            .isReceived = isReceived,
            .hasLostSignal = kind == Conflict::LostSignal,
            .isSameSignal = isRenamed || kind == Conflict::SameSignal,
            .isOfOtherBus =
                isReceived && getCanPort(holders.front()) != int(port) && isOfOtherMessage(holders, signal)};
}

ItemConflictChoice ImportCan::resolve(const String& name, const String& freeName,
                                      const std::vector<Item>& holders, const sdb::Signal* signal) {
    const Conflict kind = conflictOf(holders, signal);
    ResolveDuplicateOptions conflict = describeConflict(name, holders, signal, kind);
    conflict.suggestedName = freeName;
    std::optional<ItemConflictChoice>& remembered = rememberedChoices[kind];
    const ResolveDuplicateResult result =
        remembered ? ResolveDuplicateResult{*remembered, true} : resolver(conflict);
    if (result.applyToAll) remembered = result.choice;
    return result.choice == ItemConflictChoice::Replace && !conflict.canReplace ? ItemConflictChoice::Rename
                                                                                : result.choice;
}

std::optional<String> ImportCan::claimName(const String& wanted, const sdb::Signal* signal) {
    // Another channel may have got its name since.
    if (const String* const cleared = formerSignals.findCleared(signal);
        cleared && !holdersOf(*cleared).empty())
        formerSignals.forget(signal);
    const String* const former = formerSignals.find(signal);
    const String name = former ? *former : wanted;
    const std::vector<Item> holders = holdersOf(name);
    const bool isOfOtherSignal = !former && formerSignals.isAwaited(name);
    if (holders.empty() && !isOfOtherSignal) return name;
    if (isOfOtherSignal || madeSources.contains(findSource(name))) return suggestSourceName(wanted);
    requireUnprotected(holders);
    const bool isFree = holdersOf(wanted).empty() && !formerSignals.isAwaited(wanted);
    const String other = isFree ? wanted : suggestSourceName(wanted);
    switch (resolve(name, other, holders, signal)) {
        case ItemConflictChoice::Cancel:
            throw quor::OperationAbortedException();
        case ItemConflictChoice::Replace:
            for (const Item& holder : holders) {
                choices->note(name, holder);
                if (holder->getTid() == TID_OUTPUT)
                    formerUnits[name] = getSensorUnits(*primaryChannelItem(holder));
                if (signal && !hasTexts(setup, signal->properties)) leaveNumberToChannel(holder);
            }
            std::ranges::for_each(holders, removeReplacedChannel);
            return name;
        case ItemConflictChoice::Skip:
            return std::nullopt;
        case ItemConflictChoice::Rename:
            return other;
    }
    throw quor::InternalException("ImportCan: Unhandled duplicate resolution state");
}

// ---- Sources

ImportCan::Item ImportCan::createNamedSource(const String& name, const sdb::Signal* signal) {
    const String* const cleared = formerSignals.findCleared(signal);
    const String former = cleared ? *cleared : String();
    const std::optional<String> claimed = claimName(storableName(name), signal);
    if (!claimed) return nullptr;
    if (cleared && former != *claimed) choices->rename(former, *claimed);
    Item source = addCanSource(setup, *claimed, port);
    choices->giveToSource(*claimed, *source);
    sourcesByName[*claimed] = source;
    madeSources.insert(source);
    return source;
}

ImportCan::Item ImportCan::createCanSource(const String& name, const sdb::Signal& signal, quor::CanId id) {
    if (signal.message.isCanFd() && !setup.getDisplayType().hasCANFD) return nullptr;
    Item source = createNamedSource(name, &signal);
    if (!source) return nullptr;
    CanSetupSignal::writeDatabaseComment(*source, signal.properties.comment);
    if (isProtected()) source->deleteValue(canOutputId.standardVid);
    writeCanId(*source, isProtected() ? protectedCanId : canOutputId, id);
    portIndex->update(source);
    writeLayout(*source, signal);
    if (&signal == signal.message.multiplexor)
        dismissMultiplexorsElsewhere(*portIndex, source,
                                     (isProtected() ? secretLayoutVids : openLayoutVids).multiplexor);
    writeRate(source, signal.message.cycleTimeMs());
    return source;
}

void ImportCan::writeLayout(SetupItem& source, const sdb::Signal& signal) const {
    const ImportedLayoutVids& vids = isProtected() ? secretLayoutVids : openLayoutVids;
    const sdb::SignalProperties& told = signal.properties;
    if (told.isMultiplexed)
        source.insertValueT<uint32_t>(vids.multiplexIndex, told.multiplexValue);
    else if (&signal == signal.message.multiplexor)
        source.insertValueT<bool>(vids.multiplexor, true);

    if (const sdb::Signal* const multiplexor = signal.message.multiplexor;
        told.isMultiplexed && multiplexor && multiplexor->layout().startBit <= 0xFF) {
        source.insertValueT<uint8_t>(VID_CAN_MULTIPLEX_START_BIT, uint8_t(multiplexor->layout().startBit));
        source.insertValueT<uint8_t>(VID_CAN_MULTIPLEX_LENGTH, uint8_t(multiplexor->layout().length));
    }

    const CanDbcData layout = signal.layout();
    source.insertValueT<bool>(vids.littleEndian, layout.isLittleEndian);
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
    layout.insertCompatibleCanMask(&source);
}

/// The other sources of a message are visited once, and not for each of its signals. Where the database tells
/// no rate, the user's stays.
void ImportCan::writeRate(const Item& source, uint32_t milliseconds) {
    const uint32_t key = CanSourceIndex::messageKey(*source);
    const auto [known, isNew] = ratesOfMessages.try_emplace(key);
    if (isNew && milliseconds == 0)
        for (const Item& other : portIndex->find(key))
            if (other != source) known->second = usableRate(CanSetupSignal(other).timing().rate());
    if (milliseconds == 0) milliseconds = usableRate(choices->messageRate(source->getString(VID_NAME)));
    if (milliseconds == 0) milliseconds = known->second;
    if (std::exchange(known->second, milliseconds) != milliseconds || isNew)
        CanSetupSignal(source).with(*portIndex).timing().setRate(milliseconds);
    else if (milliseconds != 0)
        source->insertValueT<uint64_t>(VID_RATE_64, milliseconds);
}

// ---- Channels

ImportCan::ChannelKind ImportCan::channelKind(const sdb::SignalProperties& signal) {
    return signal.valueDescriptions.empty() ? numberKind(signal) : ChannelKind::Enumerated;
}

bool ImportCan::hasTexts(const Setup& setup, const sdb::SignalProperties& signal) {
    return channelKind(signal) == ChannelKind::Enumerated && !isQuantity(setup, signal);
}

ImportCan::Item ImportCan::createChannels(const Item& source, const String& name, const sdb::Signal& signal) {
    const sdb::SignalProperties& told = signal.properties;
    Item channel =
        hasTexts(setup, told) ? createTextOutput(source, name, told) : createNumberOutput(source, name, told);
    compareNumbers(channel, name, told);
    noteMissingValue(channel, told);
    return channel;
}

void ImportCan::putInPlaceOf(const Item& made, const Item& channel) {
    for (Item* const told : {&firstRenamed, &firstRenumbered})
        if (*told == made) *told = channel;
    for (MissingValue& missing : missingValues)
        if (missing.channel == made) missing.channel = channel;
    for (auto& [exchanged, former] : exchangedChannels)
        if (exchanged == made) exchanged = channel;
}

/// Not of what the user filters already.
void ImportCan::noteMissingValue(const Item& channel, const sdb::SignalProperties& signal) {
    const sdb::ValueDescription* const missing = findMissingValue(signal);
    const auto keepsItAway = [](const Item& filter) {
        const uint16_t tid = getReferenceTid(*filter, RID_SENSOR);
        return tid == TID_LIMIT_FILTER || tid == TID_VALUE_OUT_OF_RANGE;
    };
    if (!missing || isProtected() || hasTexts(setup, signal) ||
        std::ranges::any_of(InputModifierChain(channel, RID_INPUT).filters(), keepsItAway))
        return;
    missingValues.push_back({channel, missing->value, String(missing->text)});
}

/// Only of what has or had texts: other limits follow their quantity.
void ImportCan::compareNumbers(const Item& channel, const String& name, const sdb::SignalProperties& signal) {
    const std::optional<ReceivedNumbers> former = choices->numbers(name);
    if (!former || (former->texts.empty() && !getXref(*channel, RID_RAW_COMPANION))) return;
    if (former->scaling != std::pair(signal.factor, signal.offset)) {
        renumberedChannels.push_back(name);
        if (!firstRenumbered) firstRenumbered = channel;
        return;
    }
    if (!isNumberRead(*channel)) return;
    const String change = describeChange(former->texts, signal.valueDescriptions, hasTexts(setup, signal));
    if (change.empty()) return;
    exchangedTexts.push_back(translate("%0 (%1)").arg(name).arg(change));
    exchangedChannels.emplace_back(channel, *former);
}

ImportCan::Item ImportCan::createNumberOutput(const Item& source, const String& name,
                                              const sdb::SignalProperties& signal) {
    return numberKind(signal) == ChannelKind::Scaled ? createScaledOutput(source, name, signal)
                                                     : createOutput(source, name, String(signal.unit));
}

ImportCan::Item ImportCan::appendOutput(const Item& source, const String& name, const Item& sensor) {
    Item output = setup.getInfoItem()->appendItem(TID_OUTPUT);
    output->setString(VID_NAME, name);
    output->insertValueT<SensorOutputType>(VID_OUTPUT_TYPE, sensorTypeInfo(sensor->getTid()).outputType);
    output->setReference(RID_INPUT, source);
    output->setReference(RID_SENSOR, sensor);
    // A source is only logged for the channels that ask for it.
    if (const auto rate = source->getValueTP<uint8_t>(VID_ABS_RATE))
        output->insertValueT<uint8_t>(VID_ABS_RATE, *rate);
    outputsByName[name] = output;
    return output;
}

void ImportCan::writeUnits(SetupItem& output, const String& text) const {
    const quor::units::UnitID own = namedUnits(setup, {String::fromTrimmed(text)});
    output.setString(VID_UNITS, own.toText());
    keepLengths(output, own);
    // A database may have forgotten them, or tell them at last.
    const auto former = formerUnits.find(output.getString(VID_NAME));
    if (former != formerUnits.end() && former->second.isEmpty() != own.isEmpty())
        nameLimits(output, former->second, own);
}

ImportCan::Item ImportCan::createOutput(const Item& source, const String& name, const String& units) {
    if (!unitScalar)
        unitScalar = setup.getItemOfHandle(getIdentityScalar(setup.getInfoItem().get()).storeItem());
    Item output = appendOutput(source, name, unitScalar);
    writeUnits(*output, units);
    choices->giveToChannel(name, output);
    return output;
}

ImportCan::Item ImportCan::createScaledOutput(const Item& source, const String& name,
                                              const sdb::SignalProperties& signal) {
    const Item scalar = findOrCreateSensor(setup, TID_SCALAR, name);
    setSensorMultiplier(*scalar, signal.factor);
    setSensorOffset(*scalar, signal.offset);
    const bool isReciprocal = signal.unit.starts_with(sdb::reciprocalMark);
    if (isReciprocal) scalar->insertValueT<bool>(VID_RECIPROCAL, true);
    Item output = appendOutput(source, name, scalar);
    writeUnits(*output, String(signal.unit.substr(isReciprocal ? sdb::reciprocalMark.size() : 0)));
    choices->giveToChannel(name, output);
    return output;
}

ImportCan::Item ImportCan::createTextOutput(const Item& source, const String& name,
                                            const sdb::SignalProperties& signal) {
    String numberName = choices->numberName(name);
    if (numberName.empty()) numberName = name + ChannelSuffix::value;
    const auto isTaken = [this](const String& each) { return bool(findLiveItem(outputsByName, each)); };
    const Item number = createNumberOutput(
        source, makeUniqueName({.prefix = numberName + ".", .baseName = numberName}, isTaken),
        {.factor = signal.factor, .offset = signal.offset});

    BitStringTable table{.items = {}, .matchOnValue = true};
    for (const auto& [value, text] : signal.valueDescriptions)
        table.items.push_back({uint16_t(table.items.size()), uint64_t(value), String(text)});
    const Item texts = findOrCreateSensor(setup, TID_BIT_STRING, name);
    table.save(texts.get());

    Item output = appendOutput(source, name, texts);
    setXref(*output, RID_RAW_COMPANION, VID_NAME, *number);
    setXref(*number, RID_SENSOR_OUTPUT, VID_NAME, *output);
    choices->giveToChannel(name, output);
    return output;
}
