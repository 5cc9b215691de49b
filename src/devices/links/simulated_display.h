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

/// A simulated display. Programs on this computer can discover it and connect to it over TCP, one at a time.
/// It stores all that it receives. Any thread may read and change its state.
class SimulatedDisplay {
  public:
    enum class Answers {
        Sound,
        Late,
        Wrong,   ///< every bit is inverted
        Half,    ///< the rest never comes
        TooLong, ///< more follows than was asked for
    };

    /// The faults of the display. Bytes and answers are counted from the start of each connection.
    struct Faults {
        std::optional<Opcode> refuses = {};
        std::optional<uint64_t> stallsAfter = {}; ///< after so many bytes, it neither reads nor answers
        std::optional<uint64_t> breaksOffAfter = {};
        bool damagesPayloads = false;
        int busyAnswers = 0;       ///< how often it answers that it is busy, after each change
        int deafAfterFirmware = 0; ///< how many connections break off while it restarts
        Answers answers = Answers::Sound;
        int soundAnswers = 0; ///< how many sound answers come before `answers` applies
        std::chrono::milliseconds lateness = std::chrono::seconds(1);
    };

    struct State {
        DeviceInfo info;
        std::map<Opcode, std::string> files = {}; ///< the stored payloads and the clock, by their commands
        uint16_t logEntries = 0;
        /// The received commands that change a display, including refused commands.
        std::vector<Opcode> changes = {};
        uint64_t bytesReceived = 0; ///< in the last connection
        Faults faults = {};
        /// Called on the display's thread for each stored file. It must not call the display. An erased file
        /// is empty.
        std::function<void(Opcode, const std::string& file)> stored = {};
    };

    /// Returns the record of a display of this model. Throws a quor::Exception if the model is unknown.
    static DeviceInfo recordOf(std::string_view model, uint32_t serialNumber = 1);

    /// Answers the discovery at `discoveryPort`. If this is 0, the system chooses a port. Throws a
    /// `std::system_error` if a port can't be opened.
    explicit SimulatedDisplay(const DeviceInfo& info, uint16_t discoveryPort = 0);
    ~SimulatedDisplay();

    uint16_t tcpPort() const { return listener.localPort(); }
    uint16_t discoveryPort() const { return discovery.localPort(); }
    /// Returns the display's reply to the discovery.
    quor::EthernetPresenceInfo presence() const;

    State state() const;
    /// Returns a stored file; empty if there is none.
    std::string file(Opcode opcode) const;
    void change(const std::function<void(State&)>& edit);

  private:
    struct Connection {
        platform::TcpSocket socket;
        std::optional<Command> command = {}; ///< the command whose payload is being received
        std::string received = {};           ///< the bytes of a command, or of its payload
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
    // The caller must hold the lock.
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
