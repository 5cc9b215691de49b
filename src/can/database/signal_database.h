#pragma once

#include <cstdint>
#include <deque>
#include <list>
#include <string>
#include <string_view>
#include <vector>

#include "can/database/attributes.h"
#include "can/database/signal_properties.h"

struct CanDbcData;

namespace quor {
class CanId;
}

// What DBC files tell of CAN buses. Texts are UTF-8. Lists keep their order and may hold a name or an
// identifier twice: searches find the first, or null. Objects know their owners and stay where they are, so
// they are made by the `add` functions alone, and are neither copied nor moved.
//
// `selected` tells what an import takes. A message or a network is selected while anything in it is.

namespace sdb {

struct Database;
struct Message;
struct Network;

/// Stands in DBC files where no node is meant.
inline constexpr const char* noNodeName = "Vector__XXX";

struct Signal {
    Signal(Message& message, SignalProperties properties);
    Signal(const Signal&) = delete;

    Database& database() const;
    /// Where it lies, as setups tell it.
    CanDbcData layout() const;
    void setSelected(bool isOn);

    Message& message;
    SignalProperties properties;
    AttributeList attributes;
    bool selected = true;
    uint32_t sourceLine = 0;
};

/// A unit that sends messages.
struct Node {
    explicit Node(std::string name) : name(std::move(name)) {}
    Node(const Node&) = delete;

    void setSelected(bool isOn);

    std::string name;
    std::vector<Message*> messages;
    AttributeList attributes;
    bool selected = false;
};

struct Message {
    static constexpr uint32_t extendedFlag = 1u << 31;

    explicit Message(Network& network) : network(network) {}
    Message(const Message&) = delete;

    Signal& addSignal(SignalProperties properties = {});
    Signal* findSignal(std::string_view signalName);
    void setSelected(bool isOn);
    /// Of several that all frames hold, the one on which most signals depend.
    void chooseMultiplexor();

    bool isExtended() const { return id & extendedFlag; }
    /// The identifier as setups have it. Some files mark no extended ones: of 12 to 29 bits, it is one
    /// anyway.
    quor::CanId canId() const;
    void setCanId(quor::CanId setupId);

    /// The name of its node; empty without one.
    std::string transmitter() const { return sender ? sender->name : std::string(); }
    /// Moves it into the list of that node, which is made when there is none.
    void setTransmitter(const std::string& nodeName);

    /// Its own attribute, whatever it holds; 0 without one.
    int64_t cycleTime() const { return attributes.cycleTime(); }
    AttributeDef& cycleTimeDef() const;
    void setCycleTime(int64_t milliseconds);
    /// Its own or the database's default; 0 without either. Throws a quor::Exception, which tells the user
    /// what to mend, for what is no whole number from 0 to 2147483647.
    uint32_t cycleTimeMs() const;
    /// The nearest code of setup/model/rate_code.h at which messages are sent. Throws as `cycleTimeMs` does.
    uint8_t transmitRateCode() const;

    /// By its own frame format, or the database's default. Without either, its length tells.
    bool isCanFd() const;
    /// Standard or extended, as its identifier is.
    void setCanFd(bool isFd);
    void setBitRateSwitch(bool isOn);

    Network& network;
    std::string name;
    uint32_t id = 0;  ///< with `extendedFlag`
    uint16_t dlc = 8; ///< the length of its data in bytes
    std::string comment;
    std::deque<Signal> signals;
    /// The one signal by which displays tell its frames apart; null without one. Set by `chooseMultiplexor`.
    const Signal* multiplexor = nullptr;
    AttributeList attributes;
    bool selected = true;
    uint32_t sourceLine = 0;

  private:
    friend struct Network;
    Node* sender = nullptr;
};

/// One bus, as one DBC text tells it.
struct Network {
    explicit Network(Database& database) : database(database) {}
    Network(const Network&) = delete;

    Message& addMessage() { return messages.emplace_back(*this); }
    void removeMessage(const Message& message);
    Node* findNode(std::string_view nodeName);
    /// Makes one that is missing.
    Node& node(const std::string& nodeName);
    void setSelected(bool isOn);

    Database& database;
    std::string name;
    std::list<Message> messages;
    std::deque<Node> nodes;
    std::vector<std::string> nodeNames; ///< as the file lists them, whether they send anything or not
    bool selected = true;
    uint32_t sourceLine = 0; ///< of that list
};

struct Database {
    Database() = default;
    Database(const Database&) = delete;

    Network& addNetwork() { return networks.emplace_back(*this); }
    void setAllSelected(bool isOn);
    /// Those of all networks, in their order.
    std::vector<const Message*> selectedMessages() const;

    AttributeDef& addAttributeDef(AttributeDef definition);
    AttributeDef* findAttributeDef(std::string_view attributeName);
    /// The one of that name, whatever its types are; without one, a new one with these.
    AttributeDef& attributeDef(ObjectType objectType, const std::string& attributeName, AttributeType type);

    // These write into a message's attributes, and add the definitions that they need.

    /// "StandardCAN", "ExtendedCAN", or either with "_FD".
    void setFrameFormat(AttributeList& list, const std::string& format);
    /// Stores the index 0 for on, and 1 for off.
    void setBitRateSwitch(AttributeList& list, bool isOn);

    std::string name;
    std::string comment;
    std::list<Network> networks;
    std::deque<AttributeDef> attributeDefs;
    AttributeList attributes;
};

} // namespace sdb
