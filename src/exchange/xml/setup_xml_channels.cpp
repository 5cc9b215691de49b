#include <algorithm>
#include <unordered_map>

#include "can/receive/can_port_setup.h"
#include "can/receive/can_setup_signal.h"
#include "can/transmit/can_transmit_msg.h"
#include "can/transmit/conversion_channel.h"
#include "exchange/xml/setup_xml_serializer.h"
#include "framework/base/can_id.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/serial/archive/archive.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/companion_upgrade.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/maths_channel.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/rate_code.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/sensors/sensor_items.h"
#include "setup/sensors/sensor_properties.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/can_identifiers.h"
#include "setup/store/ids.h"

using quor::ArchiveScope;
using quor::ArchiveSection;
using quor::String;
using quor::translate;
using quor::units::UnitID;

namespace {

using XmlItem = SetupXmlSerializer::Item;

/// The elements for the cross references between a channel and its companions.
constexpr std::pair<std::string_view, uint16_t> companionWords[] = {
    {"raw_channel", RID_RAW_COMPANION},       {"units_channel", RID_UNITS_COMPANION},
    {"revert_channel", RID_REVERT_COMPANION}, {"converts", RID_INPUT},
    {"companion_of", RID_SENSOR_OUTPUT},
};

constexpr uint16_t companionNumbers[] = {RID_RAW_COMPANION, RID_UNITS_COMPANION, RID_REVERT_COMPANION};

/// Returns the number of the primary channel's reference to this companion; 0 if there can't be any.
uint16_t companionNumberFor(const SetupItem& primary, const SetupItem& companion) {
    if (getXref(primary, RID_SENSOR_OUTPUT)) return 0; // the primary channel is a companion itself
    if (getXref(companion, RID_INPUT) == &primary) return RID_UNITS_COMPANION;
    const XmlItem sensor = primary.getReference(RID_SENSOR);
    if (sensor && isTextSensor(sensor.get())) return RID_RAW_COMPANION;
    return sensor && sensor->getTid() == TID_ON_CHANGE ? RID_REVERT_COMPANION : 0;
}

/// Returns the name of a companion's missing primary channel; empty if it isn't missing.
String missingPrimary(const SetupItem& companion) {
    const XmlItem others = companion.itemAt(TID_XREF, 0);
    return others && isReferenceBroken(*others, RID_SENSOR_OUTPUT)
               ? others->findReferenceItem(RID_SENSOR_OUTPUT)->getString(VID_NAME)
               : String();
}

bool isSecretSource(const XmlItem& source) {
    return source && source->getTid() == TID_SOURCE && isCanItem(*source) &&
           CanSetupSignal(source).hidesLayout();
}

bool isSecretChannel(const XmlItem& channel) {
    return isProtectedModelTransmit(*channel) ||
           isSecretSource(InputModifierChain::skipModifiers(channel->getReference(RID_INPUT)));
}

bool isChannelTid(uint16_t tid) {
    return std::ranges::find(channelTids, tid) != std::end(channelTids);
}

/// True for a signal received on CAN, which only its own channel can read.
bool isCanSignal(const SetupItem& item) {
    return item.getTid() == TID_SOURCE && isCanItem(item);
}

/// Returns the channel with this name. A computed channel is preferred to an input of the same name.
XmlItem findNamedChannel(const Setup& setup, const String& name) {
    if (XmlItem channel = setup.findChannelItem(name)) return channel;
    for (const uint16_t tid : channelTids)
        if (XmlItem input = setup.getRoot()->findUtf8(tid, VID_NAME, name.toUtf8());
            input && !isCanSignal(*input))
            return input;
    return nullptr;
}

bool isMessage(uint16_t sensorTid) {
    return sensorTid == TID_CAN_OUTPUT_SSR || sensorTid == TID_CAN_TRANSMIT || sensorTid == TID_CAN_TX_WAKEUP;
}

void writeNameAttribute(quor::Archive& archive, const SetupItem& item) {
    String name = item.getString(VID_NAME);
    archive.serializeAttribute("name", name);
}

String readNameAttribute(quor::Archive& archive) {
    String name;
    archive.serializeAttribute("name", name);
    return name;
}

} // namespace

// ---- Finding what was read

XmlItem SetupXmlSerializer::findNamed(SetupItem& parent, uint16_t tid, const String& name) {
    GroupNames& known = groupNames[{&parent, tid}];
    if (known.count != parent.itemCount(tid)) {
        known.names.clear();
        for (const Item& item : parent.getGroup(tid)->items()) known.names.insert(item->getString(VID_NAME));
        known.count = parent.itemCount(tid);
    }
    return known.names.contains(name) ? parent.findLocalUtf8(tid, VID_NAME, name.toUtf8()) : nullptr;
}

void SetupXmlSerializer::noteName(const SetupItem& item) {
    const Item parent = item.getParent();
    GroupNames& known = groupNames[{parent.get(), item.getTid()}];
    known.names.insert(item.getString(VID_NAME));
    if (known.count + 1 == parent->itemCount(item.getTid())) ++known.count; // the item is new
}

XmlItem SetupXmlSerializer::findOrAppendNamed(SetupItem& parent, uint16_t tid, const String& name) {
    if (Item found = findNamed(parent, tid, name)) return found;
    Item added = parent.appendItem(tid);
    added->setString(VID_NAME, name);
    noteName(*added);
    return added;
}

/// Returns the channel of the archive's present element, or appends it. Renames a channel of the display if
/// the file converts its units differently.
XmlItem SetupXmlSerializer::findOrAppendChannel(const String& name) {
    if (String converted; archive.createMemento()->serializeElement("units_channel", converted))
        if (const Item plain = setup.findChannelItem(converted);
            plain && !getXref(*plain, RID_SENSOR_OUTPUT) && !setup.findChannelItem(name)) {
            plain->setString(VID_NAME, name);
            noteName(*plain);
        }

    Item named = findOrAppendNamed(*setup.getInfoItem(), TID_OUTPUT, name);
    Item primary = archive.hasElement("companion_of") ? nullptr : getXref(*named, RID_SENSOR_OUTPUT);
    if (!primary || getXref(*primary, RID_UNITS_COMPANION) != named) return named;
    removeXref(*primary, RID_UNITS_COMPANION);
    removeOwnSensor(*named);
    named->remove();
    primary->setName(name);
    noteName(*primary);
    return primary;
}

bool SetupXmlSerializer::isFirst(const Item& item, const String& name) {
    const bool isNew = itemsRead.emplace(item.get(), item).second;
    if (!isNew) warn(translate("'%0' is in the file twice. The second one isn't imported.").arg(name));
    return isNew;
}

// ---- CAN ports

void SetupXmlSerializer::writeCanPorts() {
    bool hasSecrets = false;
    for (const Item& channel : getChannelItems(setup)) {
        if (channel->getTid() != TID_OUTPUT) continue;
        if (isSecretChannel(channel))
            hasSecrets = true;
        else
            channelsByPort[computeChannelFlags(*channel) & ChannelFlag::Can ? getCanPort(channel) : -1]
                .push_back(channel);
    }
    if (hasSecrets) warn(translate("Protected CAN channels are not exported."));

    const ArchiveScope section("can_ports", archive);
    for (uint32_t port = 0; getCanPortItem(setup, port); ++port) {
        const ArchiveScope element("can_port", archive);
        uint32_t number = port + 1;
        archive.serializeAttribute("port", number);
        exchangePortSettings(port);
        if (const ArchiveScope list("signals", archive); list) {
            const Item equipment = getCanPortItem(setup, port);
            for (uint32_t index = 0; index < equipment->itemCount(TID_SOURCE); ++index) {
                const Item source = equipment->itemAt(TID_SOURCE, index);
                if (isSecretSource(source)) continue;
                const ArchiveScope signal("signal", archive);
                writeNameAttribute(archive, *source);
                exchangeSource(source);
            }
        }
        writeChannels(int(port));
    }
}

void SetupXmlSerializer::readCanPorts() {
    const ArchiveScope section("can_ports", archive);
    if (!section) return;
    for (ArchiveSection element("can_port", archive); element.next();) {
        auto number = uint32_t(element.count());
        readAt("can_port", [&] { archive.serializeAttribute("port", number); });
        const Item equipment = getCanPortItem(setup, number - 1);
        if (!equipment) {
            warn(translate("The display has no CAN port %0.").arg(number));
            continue;
        }
        const quor::ValueScope inPort(isInCanPort, true);
        readAt(translate("CAN port %0").arg(number), [&] { exchangePortSettings(number - 1); });
        if (const ArchiveScope list("signals", archive); list)
            for (ArchiveSection signal("signal", archive); signal.next();) {
                if (const String name = readNameAttribute(archive); name.empty())
                    warn(translate("A CAN signal has no name."));
                else
                    tellFailures(name, [&] {
                        const Item source = findOrAppendNamed(*equipment, TID_SOURCE, name);
                        if (isFirst(source, name)) exchangeSource(source);
                    });
            }
        readChannels();
    }
}

void SetupXmlSerializer::exchangePortSettings(uint32_t port) {
    static constexpr Word words[] = {
        {"data_bit_rate", VID_CANFD_DATA_BIT_RATE},        {"termination", VID_CAN_LOAD_ENABLED},
        {"monitor_all_defined", VID_MONITOR_ALL_USED_CAN}, {"monitor_any", VID_MONITOR_ANY_CAN},
        {"no_rx_timeout_ms", VID_TIMEOUT_MS_32},           {"transmit_delay", VID_MILLISECS},
    };
    const CanPortSetup settings(setup, port);
    if (!settings || settings.isProtected()) return;
    String rate = settings.bitRateText();
    if ((archive.isLoading() || settings.bitRate() != 0) && archive.serializeElement("bit_rate", rate) &&
        archive.isLoading() && !settings.setBitRateText(rate))
        warn(translate("CAN port %0: '%1' is no bit rate.").arg(port + 1).arg(rate));
    exchangeWords(archive, *settings.item(), words);
    exchangeRest(settings.item());
    // What the port's equipment item holds besides the signals.
    if (const ArchiveScope element("receiver", archive); element)
        exchangeRest(getCanPortItem(setup, port), {.tids = {TID_SOURCE, TID_OUTPUT, TID_KLX_PROTECTED_CAN}});
}

void SetupXmlSerializer::exchangeSource(const Item& source) {
    static constexpr Word words[] = {
        {"predefined", VID_PREDEFINED},
        {"start_bit", VID_CAN_DBC_START_BIT},
        {"length", VID_CAN_DBC_LENGTH},
        {"data_type", VID_CAN_DBC_DATA_TYPE},
        {"little_endian", VID_BOOL},
        {"multiplexor", VID_CAN_DBC_MULTIPLEXOR},
        {"multiplex_index", VID_CAN_DBC_MULTIPLEX_INDEX},
        {"multiplex_start_bit", VID_CAN_MULTIPLEX_START_BIT},
        {"multiplex_length", VID_CAN_MULTIPLEX_LENGTH},
        {"obdii_pid", VID_OBDII_PID},
        {"comment", VID_COMMENT},
    };
    steps.next();
    String text;
    if (archive.isLoading()) {
        const bool hasId = archive.serializeElement("can_id", text);
        if (const auto id = quor::parseCanIdText(text))
            writeCanId(*source, canOutputId, *id);
        else if (hasId)
            warn(translate("CAN signal '%0': '%1' is no CAN ID.").arg(source->getString(VID_NAME)).arg(text));
    } else if (const auto id = readCanId(*source, canOutputId)) {
        text = quor::formatCanIdText(*id);
        archive.serializeElement("can_id", text);
    }
    exchangeWords(archive, *source, words);
    if (archive.isLoading()) replaceUnknownDataType(*source);
    exchangeRest(source);
}

// ---- Channels

void SetupXmlSerializer::writeChannels(int port) {
    const ArchiveScope section("channels", archive);
    for (const Item& channel : channelsByPort[port]) {
        const ArchiveScope element("channel", archive);
        writeNameAttribute(archive, *channel);
        exchangeChannel(channel);
    }
}

void SetupXmlSerializer::readChannels() {
    const ArchiveScope section("channels", archive);
    if (!section) return;
    for (ArchiveSection element("channel", archive); element.next();) {
        if (const String name = readNameAttribute(archive); name.empty())
            warn(translate("A channel has no name."));
        else
            tellFailures(name, [&] {
                const Item channel = findOrAppendChannel(name);
                if (isFirst(channel, name)) exchangeChannel(channel);
            });
    }
}

void SetupXmlSerializer::exchangeChannel(const Item& channel) {
    static constexpr Word words[] = {
        {"output_type", VID_OUTPUT_TYPE},
        {"predefined", VID_PREDEFINED},
        {"automatic", VID_AUTO},
        {"hidden", VID_HIDDEN},
        {"comment", VID_COMMENT},
        {"input_units", VID_INPUT_UNITS},
        {"units", VID_UNITS},
        {"units_override", VID_UNITS_OVERRIDE},
        {"use_units_override", VID_IS_UNITS_OVERRIDE},
        {"units_pass_through", VID_UNITS_PASSTHROUGH},
        {"editor_min", VID_EDITOR_MIN},
        {"editor_max", VID_EDITOR_MAX},
        {"latch", VID_LATCH},
    };
    steps.next();
    exchangeWords(archive, *channel, words);
    if (archive.isLoading())
        readSensor(channel);
    else
        writeSensor(channel);
    if (const Item sensor = channel->getReference(RID_SENSOR)) {
        createSensorProperties(sensor->getTid())->serializeItem(archive, channel.get());
        if (archive.isLoading() && isMessage(sensor->getTid())) replaceUnknownNumbers(*channel);
    }
    exchangeInputs(channel, false);
    exchangeSentSignals(channel);

    for (const auto& [element, number] : companionWords) {
        const Item companion = archive.isLoading() ? nullptr : getXref(*channel, number);
        String name = companion ? companion->getString(VID_NAME) : String();
        if (archive.serializeElementUnlessDefault(element, name, String()) && archive.isLoading())
            setReferenceByName(*channel->firstItem(TID_XREF), number, TID_OUTPUT, name);
    }
    exchangeRest(channel, {.tids = {TID_SIGNAL}});
    if (archive.isLoading()) restoreOwnScaling(*channel);
}

/// Restores the scaling of the display's own inputs, which a file can't change.
void SetupXmlSerializer::restoreOwnScaling(SetupItem& channel) {
    const Item sensor = channel.isPredefined() ? channel.getReference(RID_SENSOR) : nullptr;
    if (!sensor || getXref(channel, RID_INPUT)) return;
    const std::vector<ScaledAnalogue>& inputs = setup.getDisplayType().scaledAnalogues;
    const auto input = std::ranges::find(inputs, sensor->getString(VID_NAME).toUtf8(), &ScaledAnalogue::name);
    if (input == inputs.end()) return;
    channel.changeString(VID_UNITS, input->units);
    if (sensor->getTid() != TID_SCALAR) return;
    sensor->changeValueT<double>(VID_MULTIPLIER, input->scale.m);
    sensor->changeValueT<double>(VID_OFFSET, input->scale.c);
}

void SetupXmlSerializer::replaceUnknownNumber(SetupItem& item, std::string_view element, uint16_t vid,
                                              uint64_t count, uint8_t usual) {
    if (!item.hasValue(vid) || item.getInteger(vid) < count) return;
    warn(translate("'%0', %1: %2 doesn't exist, and was replaced by %3.")
             .arg(place)
             .arg(String(element))
             .arg(item.getInteger(vid))
             .arg(usual));
    item.changeValueT<uint8_t>(vid, usual);
}

void SetupXmlSerializer::replaceUnknownDataType(SetupItem& signal) {
    constexpr uint64_t count = uint64_t(CanDataType::Double) + 1;
    replaceUnknownNumber(signal, "data_type", VID_CAN_DBC_DATA_TYPE, count, uint8_t(CanDataType::Unsigned));
}

void SetupXmlSerializer::replaceUnknownNumbers(SetupItem& message) {
    const DisplayTypeInfo& display = setup.getDisplayType();
    const bool isRequest = message.getReference(RID_SENSOR)->getTid() == TID_CAN_TX_WAKEUP;
    const uint8_t longest =
        display.hasCANFD && !isRequest ? quor::CanBitField::fdBytes : quor::CanBitField::classicBytes;
    replaceUnknownNumber(message, "can_port", VID_CAN_PORT, display.nCAN, 0);
    replaceUnknownNumber(message, "dlc", VID_CAN_DLC, longest + 1, longest);
    if (!isRequest) // requests have a period, and no rate
        replaceUnknownNumber(message, "rate", VID_ABS_RATE, rateCodeCount, CanTransmitMsg::usualRate);
}

/// Reads or writes the signals of a message with a DBC layout.
void SetupXmlSerializer::exchangeSentSignals(const Item& message) {
    static constexpr Word words[] = {
        {"start_bit", VID_CAN_DBC_START_BIT_16}, {"length", VID_CAN_DBC_LENGTH_16},
        {"data_type", VID_CAN_DBC_DATA_TYPE},    {"little_endian", VID_LITTLE_ENDIAN},
        {"identifier", VID_IDENTIFIER},
    };
    if (!archive.isLoading() && message->itemCount(TID_SIGNAL) == 0) return;
    exchangeItems("dbc_signal", *message, TID_SIGNAL, [this](const Item& signal) {
        exchangeWords(archive, *signal, words);
        if (archive.isLoading()) replaceUnknownDataType(*signal);
        exchangeInputs(signal, false);
        exchangeRest(signal);
    });
}

/// Keeps the units that channels have in the file, even if the setup's preferences differ. Limits in the file
/// are given in these units.
void SetupXmlSerializer::keepUnits(const quor::FileVersion& savedBy) {
    std::vector<Item> channels;
    for (const auto& [key, item] : itemsRead)
        if (item->getTid() == TID_OUTPUT && item->isValid()) channels.push_back(item);
    nameOutputUnits(channels, savedBy);
    for (const Item& channel : channels) showHiddenConversion(*channel);
    for (const Item& channel : channels) {
        if (getXref(*channel, RID_SENSOR_OUTPUT)) continue;
        const Item converted = getXref(*channel, RID_UNITS_COMPANION);
        keepShownUnits(*channel, unitsOfValues((converted ? converted : channel).get()));
    }
}

/// Repairs the references between channels and their companions, which may be wrong in an edited file.
void SetupXmlSerializer::pairCompanions() {
    const auto knows = [](const Item& primary, const Item& companion) {
        return primary && UnifiedChannel::companionKind(*primary, *companion);
    };
    const std::vector<Item> channels = setup.getInfoItem()->getGroup(TID_OUTPUT)->items();
    for (const Item& channel : channels)
        for (const uint16_t number : companionNumbers) {
            const Item companion = getXref(*channel, number);
            const Item other = companion ? getXref(*companion, RID_SENSOR_OUTPUT) : nullptr;
            if (other && other != channel && knows(other, companion)) { // `channel` is a copy of `other`
                removeXref(*channel, number);
                continue;
            }
            const bool isOthers = other && other != channel;
            if (isOthers || (companion && !missingPrimary(*companion).empty()))
                setXref(*companion, RID_SENSOR_OUTPUT, VID_NAME, *channel);
        }
    for (const Item& companion : channels) {
        const Item primary = getXref(*companion, RID_SENSOR_OUTPUT);
        if (const String missing = missingPrimary(*companion); !missing.empty()) {
            warn(translate("'%0' is left out, as its channel '%1' is missing.")
                     .arg(companion->getString(VID_NAME))
                     .arg(missing));
            removeOwnSensor(*companion);
            companion->remove();
            continue;
        }
        if (!primary || knows(primary, companion)) continue;
        const uint16_t number = companionNumberFor(*primary, *companion);
        const Item present = number ? getXref(*primary, number) : nullptr;
        if (number && !(present && getXref(*present, RID_SENSOR_OUTPUT) == primary)) {
            setXref(*primary, number, VID_NAME, *companion);
            continue;
        }
        warn(translate("'%0' is left out, and '%1' is used in its place.")
                 .arg(companion->getString(VID_NAME))
                 .arg(primary->getString(VID_NAME)));
        redirectUsers(*companion, *primary);
        removeOwnSensor(*companion);
        companion->remove();
    }
}

/// Upgrades all maths scripts again, as the references to their inputs may have been edited.
void SetupXmlSerializer::completeMaths() {
    const SetupUndoScope step(setup, translate("Import Setup"));
    for (const Item& channel : setup.getInfoItem()->getGroup(TID_OUTPUT)->items()) {
        const Item sensor = channel->getReference(RID_SENSOR);
        if (!sensor || sensor->getTid() != TID_MATHS || channel->isPredefined()) continue;
        const String script = sensor->getString(VID_MATH_FUNCTION_SRC);
        if (script.empty()) continue;
        sensor->changeString(VID_LONG_VARSTR, script);
        sensor->deleteValue(VID_MATH_FUNCTION_SRC);
        MathsChannel(*channel).upgrade();
    }
}

/// Adds the hidden channels that apply the scales of transmitted signals, as a file may lack them.
void SetupXmlSerializer::convertSentSignals() {
    const SetupUndoScope step(setup, translate("Import Setup"));
    for (const CanTransmitMsg& message : CanTransmitMsg::listAll(setup))
        for (const CanTransmitSignal& signal : message.signals()) updateConversionChannel(signal);
}

// ---- Sensors

XmlItem SetupXmlSerializer::exchangeSensorIdentity(Item sensor, const String& usualName) {
    std::string type;
    String name = usualName;
    if (!archive.isLoading()) {
        const SensorTypeInfo& kind = sensorTypeInfo(sensor->getTid());
        type = kind.tid != 0 ? std::string(kind.name) : std::to_string(sensor->getTid());
        archive.serializeAttribute("type", type);
        if (sensor->getString(VID_NAME) != usualName) writeNameAttribute(archive, *sensor);
        return sensor;
    }
    archive.serializeAttribute("type", type);
    archive.serializeAttribute("name", name);
    const uint16_t tid = quor::parseNumber<uint16_t>(type).value_or(sensorTypeInfoByName(type).tid);
    if (tid == 0 || tid == TID_OUTPUT || tid == TID_SCREEN_PAGES || tid == TID_REFERENCE) {
        if (!type.empty() && type != sensorTypeInfo(0).name)
            warn(translate("Sensor '%0' has the unknown type '%1'.").arg(name).arg(String(type)));
        return nullptr;
    }
    SetupItem& contents = *setup.getInfoItem();
    if (Item known = findNamed(contents, tid, name)) return known;
    if (isInstanceBoundSensorType(tid) && contents.itemCount(tid) > 0) return contents.itemAt(tid, 0);
    if (sensorTypeInfo(tid).tid == 0) return findOrAppendNamed(contents, tid, name);
    Item made = setup.getItemOfHandle(createSensor(&contents, name, tid).storeItem());
    noteName(*made);
    return made;
}

void SetupXmlSerializer::exchangeSensorContents(const Item& sensor, const Item& channel) {
    static constexpr Word words[] = {
        {"predefined", VID_PREDEFINED},
        {"automatic", VID_AUTO},
        {"input_units", VID_INPUT_UNITS},
        {"units", VID_UNITS},
    };
    exchangeWords(archive, *sensor, words);
    createSensorProperties(sensor->getTid())->serializeFields(archive, sensor.get(), channel.get());
    exchangeRest(sensor);
}

void SetupXmlSerializer::writeSensor(const Item& channel) {
    const Item sensor = channel->getReference(RID_SENSOR);
    if (!sensor && !channel->hasValue(VID_NJ_MOD_TYPE)) return;
    const ArchiveScope element("sensor", archive);
    if (sensor) exchangeSensorIdentity(sensor, channel->getString(VID_NAME));
    exchangeWords(archive, *channel, {{{"modifier_type", VID_NJ_MOD_TYPE}}});
    if (!sensor || sensor->getTid() == TID_COLOUR_GRADIENT) return;

    // Sensors that exist only once in a setup never count as shared: the channels store their settings.
    const auto [listed, isNew] = isSensorListed.emplace(sensor.get(), false);
    if (isNew && !isInstanceBoundSensorType(sensor->getTid()) && sensor->getReferrers().size() > 1) {
        listed->second = true;
        sharedSensors.push_back(sensor);
    }
    if (bool isShared = listed->second)
        archive.serializeAttribute("shared", isShared);
    else
        exchangeSensorContents(sensor, channel);
}

void SetupXmlSerializer::readSensor(const Item& channel) {
    const ArchiveScope element("sensor", archive);
    if (!element) return;
    exchangeWords(archive, *channel, {{{"modifier_type", VID_NJ_MOD_TYPE}}});
    Item sensor = exchangeSensorIdentity(nullptr, channel->getString(VID_NAME));
    if (!sensor) return;
    bool isShared = false;
    archive.serializeAttribute("shared", isShared);
    const uint16_t tid = sensor->getTid();
    const bool isOwn = !isShared && tid != TID_COLOUR_GRADIENT && !isInstanceBoundSensorType(tid);
    if (isOwn && !itemsRead.emplace(sensor.get(), sensor).second)
        sensor = setup.getItemOfHandle(
            createSensor(setup.getInfoItem().get(), channel->getString(VID_NAME), tid).storeItem());
    channel->setReference(RID_SENSOR, sensor);
    if (!channel->hasValue(VID_OUTPUT_TYPE))
        channel->insertValueT<SensorOutputType>(VID_OUTPUT_TYPE, sensorTypeInfo(sensor->getTid()).outputType);
    if (!isShared && tid != TID_COLOUR_GRADIENT) exchangeSensorContents(sensor, channel);
}

void SetupXmlSerializer::exchangeSharedSensors() {
    if (!archive.isLoading() && sharedSensors.empty()) return;
    const ArchiveScope section("shared_sensors", archive);
    if (!section) return;
    if (archive.isLoading()) {
        for (ArchiveSection element("sensor", archive); element.next();)
            if (const Item sensor = exchangeSensorIdentity(nullptr, {}))
                tellFailures(sensor->getString(VID_NAME), [&] { exchangeSensorContents(sensor, nullptr); });
        return;
    }
    for (const Item& sensor : sharedSensors) {
        if (sensor->isPredefined()) continue;
        const ArchiveScope element("sensor", archive);
        exchangeSensorContents(exchangeSensorIdentity(sensor, {}), nullptr);
    }
}

// ---- Inputs

void SetupXmlSerializer::exchangeInputs(const Item& owner, bool onlyFiltered) {
    if (archive.isLoading()) {
        const ArchiveScope list("inputs", archive);
        if (!list) return;
        const SetupUndoScope step(setup, translate("Import Setup"));
        for (ArchiveSection element("input", archive); element.next();) {
            auto number = uint16_t(element.count());
            std::string kind;
            archive.serializeAttribute("number", number);
            archive.serializeAttribute("kind", kind);
            const String name = readNameAttribute(archive);
            if (name.empty() || number == 0 || number == RID_SENSOR) continue;
            setReferenceByName(*owner, number, findId(IdFamily::TID, kind).value_or(TID_OUTPUT), name);
            pendingInputs.push_back({owner, number, name, isInCanPort});
        }
        return;
    }

    std::map<uint16_t, Item> inputs;
    for (uint32_t index = 0; index < owner->itemCount(TID_REFERENCE); ++index) {
        const auto number = owner->itemAt(TID_REFERENCE, index)->getValueOr<uint16_t>(VID_RID, 0);
        const Item input = owner->getReference(number);
        if (input && number != RID_SENSOR && isChannelTid(input->getTid()) &&
            (!onlyFiltered || InputModifierChain::isModifier(*input)))
            inputs[number] = input;
    }
    if (inputs.empty()) return;
    const ArchiveScope list("inputs", archive);
    for (const auto& [reference, input] : inputs) {
        const ArchiveScope element("input", archive);
        uint16_t number = reference;
        std::string kind(idName(IdFamily::TID, input->getTid()));
        archive.serializeAttribute("number", number);
        if (input->getTid() != TID_OUTPUT) archive.serializeAttribute("kind", kind);
        writeNameAttribute(archive, *input);
    }
}

void SetupXmlSerializer::exchangeChannelName(std::string_view element, const Item& owner, uint16_t number) {
    String name = archive.isLoading() ? String() : getReferenceName(*owner, number);
    archive.serializeElementUnlessDefault(element, name, String());
    if (!archive.isLoading()) return;
    const Item channel = name.empty() ? nullptr : findNamedChannel(setup, name);
    if (channel || name.empty())
        owner->setReference(number, channel);
    else
        setReferenceByName(*owner, number, TID_OUTPUT, name); // Setup Check reports the missing channel
}

void SetupXmlSerializer::resolveInputs(bool isLastTime) {
    std::unordered_map<String, Item> channels; // a map, as thousands of channels may be searched for
    const std::vector<Item> items = getChannelItems(setup);
    for (const bool isComputed : {true, false}) // computed channels are preferred, as in `findNamedChannel`
        for (const Item& item : items)
            if ((item->getTid() == TID_OUTPUT) == isComputed)
                channels.emplace(item->getString(VID_NAME), item);
    std::erase_if(pendingInputs, [&](const PendingInput& input) {
        if (!input.owner->isValid() || !isReferenceBroken(*input.owner, input.number)) return true;
        const auto known = channels.find(input.name);
        const Item channel = known == channels.end() ? nullptr : known->second;
        const bool isFound = channel && (input.mayBeSignal || !isCanSignal(*channel));
        if (isFound) input.owner->setReference(input.number, channel);
        if (isFound || !isLastTime) return isFound;
        String name = input.owner->getString(VID_NAME);
        if (name.empty()) name = input.owner->getParent()->getString(VID_NAME);
        warn(translate("'%0': there is no input channel '%1'.").arg(name).arg(input.name));
        if (channel && channel->isValid() && channel->getReferrers().empty()) {
            // Opening the setup would add a channel with the signal's raw bits.
            warn(translate("CAN signal '%0' is left out: no channel reads it.").arg(input.name));
            channel->remove();
        }
        return true; // the item's reference keeps the name of the missing channel
    });
}
