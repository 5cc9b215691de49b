#include "can/database/signal_database.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unordered_map>

#include "framework/base/can_id.h"
#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "setup/channels/can_signal_layout.h"
#include "setup/model/rate_code.h"

namespace sdb {

namespace {

void selectWithSignals(Message& message, bool isOn) {
    message.selected = isOn;
    for (Signal& signal : message.signals) signal.selected = isOn;
}

void followMessages(Network& network) {
    network.selected = std::ranges::any_of(network.messages, &Message::selected);
}

/// Returns a message's attribute, or else the database's default; null if there is neither.
const AttributeValue* valueOrDefault(const Message& message, const char* name) {
    if (const AttributeValue* const own = message.attributes.find(name)) return own;
    const AttributeDef* const definition = message.network.database.findAttributeDef(name);
    return definition ? &definition->defaultValue : nullptr;
}

/// Adds the usual frame formats. Each gets the index that other programs expect, unless that is taken.
void addUsualFrameFormats(AttributeDef& definition) {
    const std::string reserved = "reserved";
    std::vector<std::string> usual{"StandardCAN", "ExtendedCAN"};
    usual.resize(14, reserved);
    usual.insert(usual.end(), {"StandardCAN_FD", "ExtendedCAN_FD"});

    std::vector<std::string>& values = definition.enumValues;
    for (size_t index = 0; index < usual.size(); ++index) {
        if (usual[index] != reserved && definition.hasEnumValue(usual[index])) continue;
        if (index >= values.size())
            values.push_back(usual[index]);
        else if (values[index] == reserved)
            values[index] = usual[index];
    }
    for (const std::string& format : usual)
        if (format != reserved) definition.addEnumValue(format);
}

} // namespace

// ---- Signals and nodes

Signal::Signal(Message& message, SignalProperties properties)
    : message(message), properties(std::move(properties)) {}

Database& Signal::database() const {
    return message.network.database;
}

CanDbcData Signal::layout() const {
    CanDbcData layout;
    layout.name = properties.name;
    layout.startBit = uint16_t(properties.bitField().offset);
    layout.length = properties.length;
    layout.isLittleEndian = !properties.bigEndian;
    layout.dataType = properties.isSigned ? CanDataType::Signed : CanDataType::Unsigned;
    if (properties.valueType == SignalValueType::Float) layout.dataType = CanDataType::Float;
    if (properties.valueType == SignalValueType::Double) layout.dataType = CanDataType::Double;
    return layout;
}

void Signal::setSelected(bool isOn) {
    selected = isOn;
    const bool hasSelected = isOn || std::ranges::any_of(message.signals, &Signal::selected);
    if (std::exchange(message.selected, hasSelected) != hasSelected) followMessages(message.network);
}

void Node::setSelected(bool isOn) {
    selected = isOn;
    for (Message* const message : messages) selectWithSignals(*message, isOn);
    if (!messages.empty()) followMessages(messages.front()->network);
}

// ---- Messages

Signal& Message::addSignal(SignalProperties properties) {
    return signals.emplace_back(*this, std::move(properties));
}

Signal* Message::findSignal(std::string_view signalName) {
    for (Signal& signal : signals)
        if (signal.properties.name == signalName) return &signal;
    return nullptr;
}

void Message::setSelected(bool isOn) {
    selectWithSignals(*this, isOn);
    followMessages(network);
}

void Message::chooseMultiplexor() {
    std::unordered_map<std::string_view, size_t> dependants;
    for (const Signal& signal : signals)
        if (signal.properties.isMultiplexed) ++dependants[signal.properties.multiplexor];
    multiplexor = nullptr;
    for (const Signal& signal : signals) {
        const SignalProperties& told = signal.properties;
        if (told.isMultiplexor && !told.isMultiplexed &&
            (!multiplexor || dependants[told.name] > dependants[multiplexor->properties.name]))
            multiplexor = &signal;
    }
}

quor::CanId Message::canId() const {
    const bool lacksMark = id > quor::CanId::standardMask && id <= quor::CanId::extendedMask;
    return isExtended() || lacksMark ? quor::CanId::extended(id) : quor::CanId::standard(id);
}

void Message::setCanId(quor::CanId setupId) {
    id = setupId.number() | (setupId.isExtended() ? extendedFlag : 0);
}

void Message::setTransmitter(const std::string& nodeName) {
    Node& node = network.node(nodeName);
    if (sender == &node) return;
    if (sender) std::erase(sender->messages, this);
    sender = &node;
    node.messages.push_back(this);
}

AttributeDef& Message::cycleTimeDef() const {
    return network.database.attributeDef(ObjectType::Message, cycleTimeAttribute, AttributeType::Int);
}

void Message::setCycleTime(int64_t milliseconds) {
    attributes.set(cycleTimeDef(), AttributeValue::ofInt(milliseconds));
}

uint32_t Message::cycleTimeMs() const {
    const AttributeValue* const value = valueOrDefault(*this, cycleTimeAttribute);
    if (!value || value->type == AttributeType::None) return 0;
    const auto refusal = [this](const char* text) {
        return quor::translate(text)
            .arg(quor::String(name))
            .arg(quor::formatInteger(id & ~extendedFlag, 8, 16, '0').Upper());
    };
    if (value->type != AttributeType::Int && value->type != AttributeType::Float)
        throw quor::Exception(refusal(
            "CAN frame '%0' (CAN ID 0x%1) has a non-numeric GenMsgCycleTime. Define the DBC attribute "
            "as INT with a range of 0 to 2147483647 milliseconds and import it again."));
    const double time = std::visit([](auto number) { return double(number); }, value->number);
    if (time >= 0 && time <= std::numeric_limits<int32_t>::max() && time == std::trunc(time))
        return uint32_t(time);
    throw quor::Exception(
        refusal("CAN frame '%0' (CAN ID 0x%1) has GenMsgCycleTime %2 ms. Set GenMsgCycleTime to a whole "
                "number from 0 to 2147483647 milliseconds in the DBC and import it again.")
            .arg(quor::formatDouble(time)));
}

uint8_t Message::transmitRateCode() const {
    constexpr uint8_t fastest = 3; // 10 ms
    constexpr uint8_t usual = 8;   // 500 ms
    constexpr uint8_t slowest = 9; // 1 s
    const int64_t time = cycleTimeMs();
    if (time == 0) return usual;
    const auto distance = [time](uint8_t code) { return std::abs(time - ratePeriodMs(code)); };
    uint8_t nearest = fastest;
    for (uint8_t code = fastest; code <= slowest; ++code)
        if (distance(code) <= distance(nearest)) nearest = code;
    return nearest;
}

bool Message::isCanFd() const {
    const AttributeValue* const format = valueOrDefault(*this, frameFormatAttribute);
    return format ? isCanFdFormat(*format) : dlc > quor::CanBitField::classicBytes;
}

void Message::setCanFd(bool isFd) {
    const std::string classic = isExtended() ? "ExtendedCAN" : "StandardCAN";
    network.database.setFrameFormat(attributes, isFd ? classic + "_FD" : classic);
}

void Message::setBitRateSwitch(bool isOn) {
    network.database.setBitRateSwitch(attributes, isOn);
}

// ---- Networks

void Network::removeMessage(const Message& message) {
    if (message.sender) std::erase(message.sender->messages, &message);
    messages.remove_if([&message](const Message& each) { return &each == &message; });
}

Node* Network::findNode(std::string_view nodeName) {
    const auto found = std::ranges::find(nodes, nodeName, &Node::name);
    return found == nodes.end() ? nullptr : &*found;
}

Node& Network::node(const std::string& nodeName) {
    Node* const known = findNode(nodeName);
    return known ? *known : nodes.emplace_back(nodeName);
}

void Network::setSelected(bool isOn) {
    selected = isOn;
    for (Message& message : messages) selectWithSignals(message, isOn);
}

// ---- The database

void Database::setAllSelected(bool isOn) {
    for (Network& network : networks) network.setSelected(isOn);
}

std::vector<const Message*> Database::selectedMessages() const {
    std::vector<const Message*> found;
    for (const Network& network : networks)
        for (const Message& message : network.messages)
            if (network.selected && message.selected) found.push_back(&message);
    return found;
}

AttributeDef& Database::addAttributeDef(AttributeDef definition) {
    return attributeDefs.emplace_back(std::move(definition));
}

AttributeDef* Database::findAttributeDef(std::string_view attributeName) {
    const auto found = std::ranges::find(attributeDefs, attributeName, &AttributeDef::name);
    return found == attributeDefs.end() ? nullptr : &*found;
}

AttributeDef& Database::attributeDef(ObjectType objectType, const std::string& attributeName,
                                     AttributeType type) {
    AttributeDef* const known = findAttributeDef(attributeName);
    return known ? *known : addAttributeDef({attributeName, objectType, {type}});
}

void Database::setFrameFormat(AttributeList& list, const std::string& format) {
    AttributeDef& definition = attributeDef(ObjectType::Message, frameFormatAttribute, AttributeType::Enum);
    if (!definition.hasEnumValue(format)) addUsualFrameFormats(definition);
    definition.addEnumValue(format);
    list.setString(definition, format);
}

void Database::setBitRateSwitch(AttributeList& list, bool isOn) {
    AttributeDef& definition = attributeDef(ObjectType::Message, "CANFD_BRS", AttributeType::Enum);
    if (definition.enumValues.empty()) definition.enumValues = {"0", "1"};
    if (definition.type() != AttributeType::None) definition.defaultValue = AttributeValue::ofEnum("1", 1);
    list.set(definition, AttributeValue::ofInt(isOn ? 0 : 1));
}

} // namespace sdb
