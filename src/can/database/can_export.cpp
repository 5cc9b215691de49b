/*
 * Builds a signal database from the CAN messages of a setup and writes it as DBC text.
 * makeCanDatabase() creates one network with one node for the display, then adds received
 * messages, sent messages or both, each with the layout, scaling, units and value texts of its
 * signals. writeCanAsDbc() lets the writer collect its lines first and edits the attribute lines
 * afterwards, because the edits work on the lists that collect() fills.
 */
#include "can/database/can_export.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "can/database/dbc_writer.h"
#include "can/layout/dbc_identifier.h"
#include "can/receive/can_port_setup.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/numbers.h"
#include "framework/services/files.h"
#include "setup/channels/channel_companions.h"
#include "setup/model/setup.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/sensors/function_string.h"

using quor::RCPtr;
using quor::String;

namespace {

// ---- The database

/// Returns the value of a mask in a BitStringTable. Older tables hold negative values in 32 bits.
int64_t valueOfPattern(uint64_t pattern, bool isSigned) {
    // For a signed signal, 0xFFFFFFFF fits in 32 bits and becomes -1 by way of int32_t, and
    // 0xFFFFFFFFFFFFFFFF becomes -1 by way of int64_t. For an unsigned signal, 0xFFFFFFFF stays
    // 4294967295.
    return isSigned && pattern == uint32_t(pattern) ? int32_t(pattern) : int64_t(pattern);
}

/// Returns the texts for a signal's values, except texts that only repeat the scaled number.
std::vector<sdb::ValueDescription> valueTextsOf(const RCPtr<SetupItem>& sensor, bool isSigned,
                                                CanScaling scaling) {
    std::vector<sdb::ValueDescription> texts;
    if (sensor && sensor->getTid() == TID_BIT_STRING) {
        BitStringTable table;
        table.load(sensor.get());
        for (const BitStringEntry& entry : table.items)
            texts.push_back({valueOfPattern(entry.mask, isSigned), entry.string.toUtf8()});
    } else if (sensor && sensor->getTid() == TID_FUNCTION_STRING) {
        FunctionString table;
        table.load(sensor.get());
        for (const FunctionString::Entry& entry : table.entries)
            texts.push_back({entry.input.toInt64(), entry.text.toUtf8()});
    }
    // With factor 0.5 and offset 1, the raw value 10 scales to 6, so its text is dropped if it
    // equals the formatted 6. Such a text would tell a reader nothing beyond the number.
    std::erase_if(texts, [scaling](const sdb::ValueDescription& each) {
        return each.text == quor::formatDouble(double(each.value) * scaling.factor + scaling.offset).toUtf8();
    });
    return texts;
}

sdb::SignalProperties propertiesOfBits(const quor::CanBitField& bits, bool isFloat, bool isSigned) {
    sdb::SignalProperties properties{.startBit = uint16_t(bits.dbcStartBit()),
                                     .length = uint16_t(bits.length),
                                     .bigEndian = bits.endian == quor::CanEndian::Big,
                                     .isSigned = isSigned};
    // The width alone chooses between the two float types. For integers, the default value type
    // stays in place.
    if (isFloat)
        properties.valueType = bits.length <= 32 ? sdb::SignalValueType::Float : sdb::SignalValueType::Double;
    return properties;
}

void setSignalAttribute(sdb::Signal& signal, const char* name, const sdb::AttributeValue& value) {
    // The definition is requested with the value's own type, because AttributeList::set() throws
    // if a new value's type differs from that of its definition.
    signal.attributes.set(signal.database().attributeDef(sdb::ObjectType::Signal, name, value.type), value);
}

// Each function here that adds a signal calls this one, which lets addUnitsLines() use the units
// attribute of a signal without testing for null.
void setLabelAndUnits(sdb::Signal& signal, const String& label, const quor::units::UnitID& units) {
    setSignalAttribute(signal, "GenSigLabel", sdb::AttributeValue::ofString(label.toUtf8()));
    setSignalAttribute(signal, sdb::unitsAttribute, sdb::AttributeValue::ofString(units.toText().toUtf8()));
}

/// Returns the sign of a unit, or the unit's id if the sign isn't in Latin-1.
std::string unitForDbc(const String& sign, const quor::units::UnitID& units) {
    const bool isLatin1 = std::ranges::all_of(sign.view(), [](wchar_t each) { return each <= 0xFF; });
    // The degree sign is U+00B0 and passes, whereas the Greek omega is U+03A9 and makes the unit's
    // id take its place. If there is no id, the sign is kept all the same, since it is all that is
    // known.
    return (isLatin1 || units.unit.empty() ? sign : units.unit).toUtf8();
}

void addReceivedSignal(sdb::Message& message, const CanSetupSignal& received,
                       std::set<std::string>& usedNames) {
    // In a source without a DBC data type, the scaling tells whether the value is signed.
    const bool isSigned = received.sourceItem()->hasValue(VID_CAN_DBC_DATA_TYPE)
                              ? received.place().dbcDataType() == CanDataType::Signed
                              : received.scaling().isSigned();
    sdb::SignalProperties told =
        propertiesOfBits(received.place().bitField(), received.place().isFloat(), isSigned);
    // The set grows with each signal of the message, so two channels whose names give the same
    // identifier still end up with different names.
    told.name = uniqueDbcIdentifier(toDbcIdentifier(received.name()), usedNames);
    told.isMultiplexor = received.multiplexing().isMultiplexor();
    told.isMultiplexed = received.multiplexing().isMultiplexed();
    told.multiplexValue = received.multiplexing().value().index;
    told.factor = received.scaling().multiplier();
    told.offset = received.scaling().offset();
    // Factor and offset can't express a reciprocal scaling, so a mark in front of the unit carries
    // that fact.
    told.unit = std::string(received.scaling().isReciprocal() ? sdb::reciprocalMark : "") +
                unitForDbc(received.scaling().unitsText(), received.scaling().units());
    told.comment = received.comment().toUtf8();
    told.receivers = message.network.nodeNames;
    // Factor and offset must be set before this call, as they decide which texts merely repeat the
    // number.
    told.valueDescriptions = valueTextsOf(received.scalingItem(), isSigned, {told.factor, told.offset});

    sdb::Signal& signal = message.addSignal(std::move(told));
    setLabelAndUnits(signal, received.name(), received.scaling().units());
    if (const std::optional<double> initial = received.timing().initialValue())
        setSignalAttribute(signal, "GenSigStartValue", sdb::AttributeValue::ofFloat(*initial));
}

/// Adds the message's multiplexor if the setup has no channel for it. Without the multiplexor, readers of the
/// file can't find the signals that depend on it.
void addUnreadMultiplexor(sdb::Message& message, const std::vector<CanSetupSignal>& signals,
                          std::set<std::string>& usedNames) {
    const auto knowsItsPlace = [](const CanSetupSignal& each) {
        return each.multiplexing().isMultiplexed() && !each.multiplexing().isLinkMissing();
    };
    const auto known = std::ranges::find_if(signals, knowsItsPlace);
    const auto isMultiplexor = [](const CanSetupSignal& each) { return each.multiplexing().isMultiplexor(); };
    // Nothing is added if no signal knows where its multiplexor lies, or if a channel already
    // reads the multiplexor and was exported with the others.
    if (known == signals.end() || std::ranges::any_of(signals, isMultiplexor)) return;
    // One dependent signal is enough to describe the multiplexor: its source item holds the start
    // bit and the length, and its own byte order is used for the multiplexor as well.
    const SetupItem& source = *known->sourceItem();
    sdb::SignalProperties told =
        propertiesOfBits({int(source.getInteger(VID_CAN_MULTIPLEX_START_BIT)),
                          int(source.getInteger(VID_CAN_MULTIPLEX_LENGTH)), known->place().byteOrder()},
                         false, false);
    // The names of the other signals are already in the set, so a channel that is itself called
    // "Multiplexor" doesn't clash with this one.
    told.name = uniqueDbcIdentifier("Multiplexor", usedNames);
    told.isMultiplexor = true;
    told.receivers = message.network.nodeNames;
    setLabelAndUnits(message.addSignal(std::move(told)), "Multiplexor", {});
}

void addReceivedMessage(sdb::Network& network, const CanMessage& received) {
    std::vector<CanSetupSignal> signals = received.signals;
    // A signal without a layout or with a length of 0 bits has no place in a DBC message. The copy
    // of the list is filtered, and the setup's message stays as it is.
    std::erase_if(signals, [](const CanSetupSignal& each) {
        return !each.hasLayout() || each.place().bitLength() == 0;
    });
    // This test precedes addMessage(), so a message with no usable signal leaves no empty entry in
    // the network.
    if (signals.empty()) return;

    sdb::Message& message = network.addMessage();
    message.setCanId(received.canId());
    message.name = frameName(received.canId());
    message.dlc = uint16_t(received.length());
    // The first remaining signal gives the rate for the whole message. A result of 0 leaves the
    // cycle time unset.
    if (const uint32_t rate = signals.front().timing().ensureRate(signals.front().timing().rate()))
        message.setCycleTime(rate);
    message.setCanFd(received.isCanFd());
    std::set<std::string> usedNames;
    for (const CanSetupSignal& signal : signals) addReceivedSignal(message, signal, usedNames);
    addUnreadMultiplexor(message, signals, usedNames);
}

/// Returns the texts for the values of a sent signal. If a channel shows texts, the display sends the
/// companion channel with the raw number.
std::vector<sdb::ValueDescription> sentValueTexts(const RCPtr<SetupItem>& channel, CanScaling sent,
                                                  bool isSigned) {
    const RCPtr<SetupItem> scalar = channel->getReference(RID_SENSOR);
    const double factor = scalar ? scalar->getValueOr<double>(VID_MULTIPLIER, 1) : 1;
    const double offset = scalar ? scalar->getValueOr<double>(VID_OFFSET, 0) : 0;
    // The texts belong to the owner of the companion channel, while factor and offset come from
    // the channel that is sent. They are first read as raw values of that channel's scaling.
    std::vector<sdb::ValueDescription> texts =
        valueTextsOf(ownerOfCompanion(channel)->getReference(RID_SENSOR), isSigned, {factor, offset});
    // A sent factor of 0 counts as the same scaling, which keeps the division below from dividing
    // by zero.
    const bool isSame = sent.factor == 0 || (factor == sent.factor && offset == sent.offset);
    // Moves each text from the channel's raw value to the raw value on the bus. With a channel
    // factor of 0.1, a sent factor of 0.5 and no offsets, raw 20 means 2.0 and becomes 2.0 / 0.5 =
    // 4. Values between two steps are rounded to the nearest.
    for (sdb::ValueDescription& each : texts)
        if (!isSame)
            each.value = std::llround((double(each.value) * factor + offset - sent.offset) / sent.factor);
    return texts;
}

void addSentSignal(sdb::Message& message, const CanTransmitSignal& sent, const String& identifier) {
    sdb::SignalProperties told = propertiesOfBits(sent.bits(), sent.isFloat(), sent.isSigned());
    told.name = identifier.toUtf8();
    const CanScaling scaling = sent.hasScaling() ? sent.scaling() : CanScaling();
    told.factor = scaling.factor;
    told.offset = scaling.offset;
    // Units chosen for the export take precedence over the effective units of the signal.
    told.unit = sent.exportUnits().empty()
                    ? unitForDbc(sent.effectiveUnitsText(), sent.effectiveUnits())
                    : unitForDbc(sent.exportUnitsText(), quor::units::UnitID::fromText(sent.exportUnits()));
    if (const RCPtr<SetupItem> channel = sent.sourceChannel())
        told.valueDescriptions = sentValueTexts(channel, scaling, told.isSigned);
    // The attribute gets the signal's own units, even if the DBC unit above was taken from the
    // export units.
    setLabelAndUnits(message.addSignal(std::move(told)), sent.defaultName(), sent.units());
}

void addSentMessage(sdb::Network& network, const CanTransmitMsg& sent) {
    sdb::Message& message = network.addMessage();
    message.setCanId(sent.canId());
    message.name = sent.name().empty() ? frameName(sent.canId()) : toDbcIdentifier(sent.name());
    message.dlc = uint16_t(sent.payloadLength());
    // Requires a node in the network; makeCanDatabase() enters the display's node before it adds
    // messages.
    message.setTransmitter(network.nodeNames.front());
    message.setCycleTime(sent.ratePeriodMs());
    message.setCanFd(sent.isCanFd());
    // Bit rate switching exists only in CAN FD frames, so nothing is set for a classic one.
    if (sent.isCanFd()) message.setBitRateSwitch(sent.isBrs());
    const std::vector<String> identifiers = sent.dbcIdentifiers();
    // Identifiers are made for the whole message at once and matched to the signals by index, so
    // both lists must have the same order.
    for (int index = 0; index < sent.signalCount(); ++index)
        addSentSignal(message, sent.signalAt(index), identifiers[size_t(index)]);
}

// ---- Lines that replace or complete those of the writer

bool isMsgCycleTimeLine(const std::string& line) {
    // In a line such as BA_ "GenMsgCycleTime" BO_ 100 20; the first quote opens the attribute's
    // name. The closing quote is part of the comparison, so a longer name with the same beginning
    // doesn't match.
    const size_t quote = line.find('"');
    return quote != std::string::npos &&
           std::string_view(line).substr(quote).starts_with(R"("GenMsgCycleTime")");
}

/// Replaces the writer's lines for cycle times, as these give the time 0 to messages without a cycle time.
void replaceCycleTimeLines(sdb::dbc::Writer& writer, const sdb::Network& network) {
    for (auto* const lines :
         {&writer.attributeDefinitions, &writer.attributeDefaults, &writer.attributeValues})
        std::erase_if(*lines, isMsgCycleTimeLine);
    // The definition is written only if at least one message has a cycle time other than 0. No
    // default line returns, and messages without a cycle time get no value line.
    if (std::ranges::any_of(network.messages, &sdb::Message::cycleTime))
        writer.attributeDefinitions.emplace_back(R"(BA_DEF_ BO_ "GenMsgCycleTime" INT 0 2147483647;)");
    for (const sdb::Message& message : network.messages)
        if (message.cycleTime() != 0)
            writer.attributeValues.push_back(R"(BA_ "GenMsgCycleTime" BO_ )" + std::to_string(message.id) +
                                             " " + std::to_string(message.cycleTime()) + ";");
}

void addFrameFormatLines(sdb::dbc::Writer& writer, const sdb::Network& network) {
    const sdb::AttributeDef* const definition = network.database.findAttributeDef(sdb::frameFormatAttribute);
    if (!definition) return;
    std::string choices;
    // Joins the choices as quoted texts with commas between them: A and B become "A","B".
    for (const std::string& choice : definition->enumValues)
        choices += (choices.empty() ? "\"" : ",\"") + choice + '"';
    writer.attributeDefinitions.push_back(R"(BA_DEF_ BO_ "VFrameFormat" ENUM )" + choices + ";");
    writer.attributeDefaults.emplace_back(R"(BA_DEF_DEF_ "VFrameFormat" "StandardCAN";)");
    // The value is written as the index of the choice, not as its text. Once the definition
    // exists, each message must have this attribute, because find() returns null for a missing
    // one.
    for (const sdb::Message& message : network.messages)
        writer.attributeValues.push_back(
            R"(BA_ "VFrameFormat" BO_ )" + std::to_string(message.id) + " " +
            std::to_string(message.attributes.find(sdb::frameFormatAttribute)->toInteger()) + ";");
}

std::string withBackslashes(const std::string& text) {
    std::string escaped;
    for (const char character : text) {
        // A bare quote would end the DBC string early, and a bare backslash would be read as an
        // escape, so both get a backslash in front.
        if (character == '"' || character == '\\') escaped += '\\';
        escaped += character;
    }
    return escaped;
}

void addUnitsLines(sdb::dbc::Writer& writer, const sdb::Network& network) {
    if (!network.database.findAttributeDef(sdb::unitsAttribute)) return;
    writer.attributeDefinitions.emplace_back(R"(BA_DEF_ SG_ "quor_units" STRING ;)");
    for (const sdb::Message& message : network.messages)
        for (const sdb::Signal& signal : message.signals)
            writer.attributeValues.push_back(
                R"(BA_ "quor_units" SG_ )" + std::to_string(message.id) + " " + signal.properties.name +
                " \"" + withBackslashes(signal.attributes.find(sdb::unitsAttribute)->text) + "\";");
}

} // namespace

std::string frameName(quor::CanId id) {
    // Drops the first character of the formatted id and keeps the rest. The formatted text must
    // not be empty, or substr(1) throws.
    return "Frame_" + formatCanIdText(id).toUtf8().substr(1);
}

std::unique_ptr<sdb::Database> makeCanDatabase(const Setup& setup, ExportCANSelection selection) {
    auto database = std::make_unique<sdb::Database>();
    sdb::Network& network = database->addNetwork();
    const String display(setup.getDisplayType().name);
    // Ports count from 0 in the selection and from 1 in the name, so port 0 gives "CAN1".
    network.name = display.toUtf8() + " CAN" + std::to_string(selection.port + 1);
    // This one node serves as the receiver of the received signals and as the transmitter of the
    // sent messages.
    network.nodeNames = {network.node(toDbcIdentifier(display)).name};

    const CanPortSetup port(setup, selection.port);
    // A missing or protected port gives a database with its network but without messages, so
    // writeCanAsDbc() can still take the first network.
    if (!port || port.isProtected() || port.item()->getBool(VID_PROTECTED, false)) return database;
    // Each direction is tested by excluding its opposite, so All passes both tests.
    if (selection.direction != ExportCANSelection::Direction::Transmit)
        for (const CanMessage& message : port.messages()) addReceivedMessage(network, message);
    if (selection.direction != ExportCANSelection::Direction::Receive)
        for (const CanTransmitMsg& message : CanTransmitMsg::listOnPort(setup, selection.port))
            if (!message.isProtected()) addSentMessage(network, message);
    return database;
}

std::string writeCanAsDbc(const Setup& setup, ExportCANSelection selection) {
    const std::unique_ptr<sdb::Database> database = makeCanDatabase(setup, selection);
    const sdb::Network& network = database->networks.front();
    sdb::dbc::Writer writer;
    writer.collect(*database);
    replaceCycleTimeLines(writer, network);
    addFrameFormatLines(writer, network);
    addUnitsLines(writer, network);
    std::ostringstream text;
    writer.write(text);
    return std::move(text).str();
}

void exportCanToDbc(const String& path, const Setup& setup, ExportCANSelection selection) {
    // The whole text is made before the file is touched, so an exception during the export leaves
    // an existing file as it was.
    quor::writeFileBytes(path, writeCanAsDbc(setup, selection));
}
