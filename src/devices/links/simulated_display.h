#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "devices/display_commands.h"
#include "devices/links/ethernet_presence_info.h"
#include "platform/tcp_socket.h"

namespace Display {

/// The other end of the link: a display that programs on this machine discover and reach over TCP, one at a
/// time. It keeps what it gets. A thread of its own serves it, and any other may look at it and change it.
class SimulatedDisplay {
  public:
    enum class Answers {
        Sound,
        Late,
        Wrong,   ///< every bit is the other one
        Half,    ///< the rest never comes
        TooLong, ///< more follows than was asked for
    };

    /// What goes wrong. Bytes and answers are counted from the start of each connection.
    struct Faults {
        std::optional<Opcode> refuses = {};
        std::optional<uint64_t> stallsAfter = {}; ///< then it neither reads nor answers
        std::optional<uint64_t> breaksOffAfter = {};
        bool damagesPayloads = false;
        int busyAnswers = 0;       ///< after each change, before it is ready
        int deafAfterFirmware = 0; ///< so many connections break off while it restarts
        Answers answers = Answers::Sound;
        int soundAnswers = 0; ///< so many come before those
        std::chrono::milliseconds lateness = std::chrono::seconds(1);
    };

    struct State {
        DeviceInfo info;
        std::map<Opcode, std::string> files = {}; ///< by the commands that have brought them; the clock too
        uint16_t logEntries = 0;
        std::vector<Opcode> changes = {}; ///< all commands that asked for nothing, in their order
        uint64_t bytesReceived = 0;       ///< in the last connection
        Faults faults = {};
        /// Told on the display's thread, which must not be called back. An erased file is empty.
        std::function<void(Opcode, const std::string& file)> stored = {};
    };

    /// A record as a display of that model has it. Throws a quor::Exception for an unknown one.
    static DeviceInfo recordOf(std::string_view model, uint32_t serialNumber = 1);

    /// With port 0, the system chooses where it answers the discovery. Throws a `std::system_error`.
    explicit SimulatedDisplay(const DeviceInfo& info, uint16_t discoveryPort = 0);
    ~SimulatedDisplay();

    uint16_t tcpPort() const { return listener.localPort(); }
    uint16_t discoveryPort() const { return discovery.localPort(); }
    /// What the discovery learns of it.
    quor::EthernetPresenceInfo presence() const;

    State state() const;
    /// Empty when it has none.
    std::string file(Opcode opcode) const;
    void change(const std::function<void(State&)>& edit);

  private:
    struct Connection {
        platform::TcpSocket socket;
        std::optional<Command> command = {}; ///< whose payload is coming
        std::string received = {};           ///< of a command, or of its payload
        std::string reply = {};
        size_t replied = 0;
        int answerCount = 0;
        std::chrono::steady_clock::time_point replyDue = {};
    };

    void serve(const std::stop_token& stop);
    void answerDiscovery();
    void acceptConnection();
    void exchange();
    bool isStalled() const;
    // Under the lock
    void receive(std::string_view bytes);
    void execute(const Command& command, std::string payload);
    std::optional<std::string> answer(Opcode request);
    void reply(std::string bytes);
    void store(Opcode opcode, std::string file);

    mutable std::mutex lock;
    State current;
    int busyAnswersLeft = 0;
    int deafConnectionsLeft = 0;
    platform::TcpListener listener;
    platform::UdpSocket discovery;
    const platform::WakeEvent woken;
    std::optional<Connection> connection;
    std::jthread thread;
};

} // namespace Display
