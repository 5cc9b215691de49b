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

// A CAN database holds the content of DBC files, in UTF-8. Names and identifiers may occur twice: searches
// return the first one, or null. Objects refer to one another, so only their owners' functions may create
// them.
//
// `selected` marks what an import takes. A message or a network is selected if anything in it is.

namespace sdb {

struct Database;
struct Message;
struct Network;

/// The name that DBC files write where there is no node.
inline constexpr const char* noNodeName = "Vector__XXX";

struct Signal {
    Signal(Message& message, SignalProperties properties);
    Signal(const Signal&) = delete;

    Database& database() const;
    /// Returns the signal's place in the frame, in the form that setups use.
    CanDbcData layout() const;
    void setSelected(bool isOn);

    Message& message;
    SignalProperties properties;
    AttributeList attributes;
    bool selected = true;
    uint32_t sourceLine = 0;
};

/// A control unit that sends messages.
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
    /// Sets `multiplexor` to a multiplexor that is in all frames. If there are several, it takes the one on
    /// which most signals depend.
    void chooseMultiplexor();

    bool isExtended() const { return id & extendedFlag; }
    /// Returns the identifier in the form that setups use. Long identifiers are extended even without
    /// `extendedFlag`, which some files leave out.
    quor::CanId canId() const;
    void setCanId(quor::CanId setupId);

    /// Returns the name of the node that sends the message; empty if there is none.
    std::string transmitter() const { return sender ? sender->name : std::string(); }
    /// Sets the node that sends the message. The node is added if it doesn't exist.
    void setTransmitter(const std::string& nodeName);

    /// Returns the message's own cycle time without a check; 0 if it has none.
    int64_t cycleTime() const { return attributes.cycleTime(); }
    AttributeDef& cycleTimeDef() const;
    void setCycleTime(int64_t milliseconds);
    /// Returns the message's own cycle time, or else the database's default; 0 if there is neither. Throws a
    /// quor::Exception if the time is invalid.
    uint32_t cycleTimeMs() const;
    /// Returns the code of the nearest rate at which displays send messages: see setup/model/rate_code.h.
    /// Throws the same exceptions as `cycleTimeMs`.
    uint8_t transmitRateCode() const;

    /// True if the message's frame format is CAN FD. Without a format, true for more than 8 bytes.
    bool isCanFd() const;
    /// Sets the frame format. Set the identifier before, as the format depends on it.
    void setCanFd(bool isFd);
    void setBitRateSwitch(bool isOn);

    Network& network;
    std::string name;
    uint32_t id = 0;  ///< may have `extendedFlag`
    uint16_t dlc = 8; ///< the length of its data in bytes
    std::string comment;
    std::deque<Signal> signals;
    /// The signal whose value tells which multiplexed signals a frame has; null if there is none. Set by
    /// `chooseMultiplexor`.
    const Signal* multiplexor = nullptr;
    AttributeList attributes;
    bool selected = true;
    uint32_t sourceLine = 0;

  private:
    friend struct Network;
    Node* sender = nullptr;
};

/// A bus, as one DBC text describes it.
struct Network {
    explicit Network(Database& database) : database(database) {}
    Network(const Network&) = delete;

    Message& addMessage() { return messages.emplace_back(*this); }
    void removeMessage(const Message& message);
    Node* findNode(std::string_view nodeName);
    /// Returns the node with this name, which is added if it doesn't exist.
    Node& node(const std::string& nodeName);
    void setSelected(bool isOn);

    Database& database;
    std::string name;
    std::list<Message> messages;
    std::deque<Node> nodes;
    std::vector<std::string> nodeNames; ///< all nodes that the file lists, even if they send nothing
    bool selected = true;
    uint32_t sourceLine = 0; ///< the line that lists the nodes
};

struct Database {
    Database() = default;
    Database(const Database&) = delete;

    Network& addNetwork() { return networks.emplace_back(*this); }
    void setAllSelected(bool isOn);
    /// Returns the selected messages of all networks, in their order.
    std::vector<const Message*> selectedMessages() const;

    AttributeDef& addAttributeDef(AttributeDef definition);
    AttributeDef* findAttributeDef(std::string_view attributeName);
    /// Returns the definition with this name. If there is none, adds one with these types.
    AttributeDef& attributeDef(ObjectType objectType, const std::string& attributeName, AttributeType type);

    // These functions set a message's attributes, and add the definitions that they need.

    /// `format` is "StandardCAN" or "ExtendedCAN", or either with "_FD".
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
