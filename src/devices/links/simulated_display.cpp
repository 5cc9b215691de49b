/*
 * Plays a display on the loopback address, with a thread that answers discovery requests over UDP
 * and serves one TCP connection. The thread runs serve(), which waits for an event and then lets
 * exchange() send a pending reply or read more bytes. Read bytes pass through receive(), which
 * assembles commands, to execute(), which either queues an answer or changes the state and stores
 * a file. The mutex guards `current`, which other threads read and edit, while the connection is
 * touched by the display's thread alone. The faults in `current` are applied at the point in this
 * path that each one concerns.
 */
#include "devices/links/simulated_display.h"

#include <algorithm>

#include <boost/endian/conversion.hpp>

#include "devices/device_clock.h"
#include "devices/driver_info.h"
#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/serial/streams/memory_streams.h"

namespace Display {

namespace {

template <class Length>
std::string behindLength(size_t length, const std::string& bytes) {
    quor::StdStringStream head;
    head.writeValue(Length(length));
    return head.take() + bytes;
}

} // namespace

DeviceInfo SimulatedDisplay::recordOf(std::string_view model, uint32_t serialNumber) {
    const DriverInfo* const known = findDriverInfoByName(model);
    if (!known)
        throw quor::Exception(quor::String("There is no display called '%0'.").arg(quor::String(model)));
    return {.model = std::string(model),
            .firmware = FirmwareVersion::parse(presence::simulatedCode),
            .serialNumber = serialNumber,
            .displayType = known->displayType,
            .setupMemory = 64 << 20,
            .keepsTracks = known->keepsTracks != Support::No};
}

// The thread starts last, when both sockets are bound, because serve() uses them at once. The
// listener asks for port 0, so the system chooses a free TCP port.
SimulatedDisplay::SimulatedDisplay(const DeviceInfo& info, uint16_t discoveryPort)
    : current{info}, listener({platform::loopbackAddress, 0}) {
    // Several displays may share a given port, but not a port that the system chooses.
    if (discoveryPort != 0) discovery.allowAddressReuse();
    discovery.bind({platform::anyAddress, discoveryPort});
    thread = std::jthread([this](const std::stop_token& stop) { serve(stop); });
}

SimulatedDisplay::~SimulatedDisplay() {
    // The stop must be requested before the signal, so that the woken thread sees it; without the
    // signal, the thread could stay in its wait for up to an hour. The thread is the last member
    // and so is destroyed first, which joins it while the sockets still exist.
    thread.request_stop();
    woken.signal();
}

quor::EthernetPresenceInfo SimulatedDisplay::presence() const {
    quor::EthernetPresenceInfo found;
    found.address = platform::addressText(platform::loopbackAddress);
    found.port = discoveryPort();
    uint8_t* const reply = found.reply.data();
    std::ranges::copy(quor::presenceTag, reply);
    std::ranges::copy(presence::simulatedCode, reply + presence::codeAt);
    boost::endian::store_little_u16(reply + presence::tcpPortAt, tcpPort());
    // The ports above don't belong to the guarded state. The mutex isn't recursive, so this method
    // must not be called by code that already holds it.
    const std::scoped_lock locked(lock);
    std::ranges::copy(fixedText(current.info.model, presence::typeNameWidth), reply + presence::typeNameAt);
    boost::endian::store_little_u32(reply + presence::serialNumberAt, current.info.serialNumber);
    return found;
}

SimulatedDisplay::State SimulatedDisplay::state() const {
    const std::scoped_lock locked(lock);
    return current;
}

std::string SimulatedDisplay::file(Opcode opcode) const {
    const std::scoped_lock locked(lock);
    const auto found = current.files.find(opcode);
    return found == current.files.end() ? std::string() : found->second;
}

// `edit` runs under the lock, so it must not call state(), file(), presence() or change(), which
// would lock again. The signal ends the current wait, so that serve() checks at once whether the
// display is still stalled.
void SimulatedDisplay::change(const std::function<void(State&)>& edit) {
    const std::scoped_lock locked(lock);
    edit(current);
    woken.signal();
}

void SimulatedDisplay::serve(const std::stop_token& stop) {
    while (!stop.stop_requested()) {
        // A stalled display waits for the next connection, which ends the stall.
        const bool isServing = connection && !isStalled();
        if (isServing && !connection->reply.empty()) {
            // Rounds up, so that a remainder of 0.4 ms waits 1 ms instead of polling with no delay
            // until the reply is due. A reply that is already due skips the wait and goes on to
            // exchange().
            const auto delay = std::chrono::ceil<std::chrono::milliseconds>(connection->replyDue -
                                                                            std::chrono::steady_clock::now());
            if (delay > std::chrono::milliseconds()) {
                platform::PollSet({&woken, &discovery}).poll(delay);
                woken.reset();
                answerDiscovery();
                continue;
            }
        } else {
            platform::PollSet sources({&woken, &discovery});
            // The cast gives both branches a common type, as a socket and a listener are different
            // classes.
            sources.add(isServing ? static_cast<const platform::Descriptor&>(connection->socket) : listener);
            // The hour is just an upper limit, as a signal or a ready socket ends the wait sooner.
            sources.poll(std::chrono::hours(1));
            woken.reset();
        }
        answerDiscovery();
        try {
            if (isServing)
                exchange();
            else
                acceptConnection();
        } catch (const std::system_error&) {
            // A socket error costs just this connection; the next round waits at the listener
            // again.
            connection.reset();
        }
    }
}

// Runs after each wake-up, whatever caused it, so there may be no datagram. Socket errors are
// caught here because serve() calls this outside its own try block, and an exception that leaves a
// thread ends the program.
void SimulatedDisplay::answerDiscovery() {
    try {
        std::array<uint8_t, quor::discoveryRequest.size()> request = {};
        const auto datagram = discovery.receiveFrom(request);
        if (datagram && request == quor::discoveryRequest &&
            datagram->sender.address == platform::loopbackAddress)
            discovery.sendTo(presence().reply, datagram->sender);
    } catch (const std::system_error& failure) {
        quor::logging::Log::writeError("Simulated display: ", platform::socketErrorText(failure));
    }
}

void SimulatedDisplay::acceptConnection() {
    std::optional<platform::TcpSocket> socket = listener.accept();
    if (!socket) return;
    const std::scoped_lock locked(lock);
    current.bytesReceived = 0;
    if (deafConnectionsLeft > 0) {
        --deafConnectionsLeft;
        // The accepted socket is closed on return, so the other side sees its connection break
        // off. With two deaf connections left, the third is served.
        return;
    }
    // Replaces a stalled connection along with its half-received command, its pending reply and
    // its count of answers.
    connection.emplace(std::move(*socket));
}

bool SimulatedDisplay::isStalled() const {
    const std::scoped_lock locked(lock);
    // Without this fault the limit is the largest number, which the count doesn't reach in
    // practice. A limit of 0 stalls each connection from its start.
    return current.bytesReceived >= current.faults.stallsAfter.value_or(UINT64_MAX);
}

// Does one thing per call: it sends part of the pending reply, or reads a block if there is none.
// Further commands are thus not read until the reply is out.
void SimulatedDisplay::exchange() {
    if (std::string& reply = connection->reply; !reply.empty()) {
        const std::span bytes(reinterpret_cast<const uint8_t*>(reply.data()), reply.size());
        // The short time limit brings control back to serve(), which can then stop or answer the
        // discovery. What is left is sent in later rounds, from `replied` on.
        connection->replied +=
            connection->socket.write(bytes.subspan(connection->replied), std::chrono::milliseconds(50));
        if (connection->replied < reply.size()) return;
        reply.clear();
        connection->replied = 0;
        return;
    }
    std::array<uint8_t, 64 << 10> block;
    const std::scoped_lock locked(lock);
    const uint64_t end = current.faults.breaksOffAfter.value_or(UINT64_MAX);
    const uint64_t limit = std::min(end, current.faults.stallsAfter.value_or(UINT64_MAX));
    // Reads no further than the nearer of the two limits: with a limit of 100000 and 65536 bytes
    // received, room is 34464. The inner minimum keeps the subtraction from wrapping around if a
    // fault with a lower limit is set during a connection.
    const uint64_t room = std::min<uint64_t>(block.size(), limit - std::min(limit, current.bytesReceived));
    const size_t count = connection->socket.read(std::span(block).first(room), {});
    current.bytesReceived += count;
    receive({reinterpret_cast<const char*>(block.data()), count});
    // Comes after receive(), so a command that the last byte completes is still executed, though
    // its reply is lost with the connection.
    if (current.bytesReceived >= end) connection.reset();
}

// Alternates between collecting a command and collecting its payload, and keeps incomplete parts
// in the connection for the next block. One block may therefore hold the end of a payload and
// several further commands.
void SimulatedDisplay::receive(std::string_view bytes) {
    auto& command = connection->command;
    std::string& received = connection->received;
    while (true) {
        // A command without a payload wants 0 bytes, so it is executed in the next turn of the
        // loop without waiting for more data.
        const size_t wanted = !command                        ? Command::size
                              : takesPayload(command->opcode) ? command->payloadLength
                                                              : 0;
        // `received` is no longer than `wanted` here, so the difference can't wrap around, and
        // substr() cuts it down to the bytes that are there.
        const std::string_view taken = bytes.substr(0, wanted - received.size());
        received += taken;
        bytes.remove_prefix(taken.size());
        if (received.size() < wanted) return;
        if (command) {
            execute(*std::exchange(command, std::nullopt), std::exchange(received, {}));
        } else {
            command = Command::decode(std::exchange(received, {}));
            // The length is whatever the sender claims, so the memory reserved in advance is
            // capped at the size of the setup memory.
            received.reserve(std::min(command->payloadLength, current.info.setupMemory));
        }
    }
}

// Returns nothing for a command that doesn't ask for data, which tells execute() to treat it as a
// possible change.
std::optional<std::string> SimulatedDisplay::answer(Opcode request) {
    // A file that isn't stored is answered like an empty one, with a length of 0 and no bytes
    // after it.
    const auto whole = [this](Opcode opcode) {
        const auto found = current.files.find(opcode);
        return found == current.files.end() ? behindLength<uint32_t>(0, {})
                                            : behindLength<uint32_t>(found->second.size(), found->second);
    };
    switch (request) {
        case Opcode::ListLog:
            // The length counts entries: 3 entries are sent as the number 3, followed by 3 times
            // `logEntrySize` zero bytes.
            return behindLength<uint16_t>(current.logEntries,
                                          std::string(current.logEntries * logEntrySize, '\0'));
        case Opcode::ReadDeviceInfo: {
            // A copy, so that a busy answer doesn't overwrite the real state, which shows again
            // once the busy answers are used up.
            DeviceInfo info = current.info;
            if (busyAnswersLeft > 0) {
                --busyAnswersLeft;
                info.state = DeviceInfo::State::Busy;
            }
            return behindLength<uint16_t>(DeviceInfo::size, info.encode());
        }
        case Opcode::ReadBootCodeVersion:
            return std::string(presence::simulatedCode);
        case Opcode::ReadSourceSetup:
            return whole(Opcode::SourceSetup);
        case Opcode::ReadTrackDatabase:
            return whole(Opcode::TrackDatabase);
        default:
            return std::nullopt;
    }
}

void SimulatedDisplay::reply(std::string bytes) {
    const Faults& faults = current.faults;
    // The count rises with sound answers too: if `soundAnswers` is 2, the third answer is the
    // first faulty one.
    if (connection->answerCount++ >= faults.soundAnswers) {
        switch (faults.answers) {
            case Answers::Sound:
                break;
            case Answers::Late:
                connection->replyDue = std::chrono::steady_clock::now() + faults.lateness;
                break;
            case Answers::Wrong:
                for (char& byte : bytes) byte = char(~byte);
                break;
            case Answers::Half:
                // The length in front isn't adjusted, so it still announces the whole answer. Five
                // bytes become two.
                bytes.resize(bytes.size() / 2);
                break;
            case Answers::TooLong:
                bytes += bytes;
                break;
        }
    }
    // Appends, as one block may bring several commands before the first reply is sent.
    connection->reply += bytes;
}

void SimulatedDisplay::execute(const Command& command, std::string payload) {
    const Opcode opcode = command.opcode;
    if (std::optional<std::string> bytes = answer(opcode)) return reply(std::move(*bytes));
    const bool isChange = takesPayload(opcode) || opcode == Opcode::SetClock || opcode == Opcode::EraseLog;
    if (!isChange || opcode == Opcode::Reserved) return;
    // Recorded before the refusal is decided, so that refused commands are listed too.
    current.changes.push_back(opcode);
    busyAnswersLeft = current.faults.busyAnswers;
    // Flips the lowest bit of the last byte before the checksum is taken, so the reported checksum
    // is that of the damaged payload.
    if (current.faults.damagesPayloads && !payload.empty()) payload.back() ^= 1;
    if (takesPayload(opcode)) current.info.payloadCrc = payloadCrc(payload);
    // Firmware must hold more than its name and version. This also ensures that the substr() below
    // starts within the payload.
    const bool lacksFirmware =
        opcode == Opcode::Firmware && payload.size() <= firmwareNameLength + versionLength;
    const bool isRefused = current.faults.refuses == opcode || lacksFirmware;
    current.info.state = isRefused ? DeviceInfo::State::Refused : DeviceInfo::State::Ready;
    // A refused payload has already changed the reported checksum, but it isn't stored.
    if (isRefused) return;
    switch (opcode) {
        case Opcode::EraseLog:
            current.logEntries = 0;
            return;
        case Opcode::EraseSourceSetup:
            return store(Opcode::SourceSetup, {});
        case Opcode::SetClock:
            // The clock travels in the arguments of the command and not in a payload.
            return store(opcode, std::string(command.arguments.begin(),
                                             command.arguments.begin() + sizeof(ClockStamp)));
        case Opcode::Firmware:
            current.info.firmware =
                FirmwareVersion::parse(trimmedText(payload.substr(firmwareNameLength, versionLength)));
            // Affects the connections that follow; the present one goes on. The payload is then
            // stored like any other file.
            deafConnectionsLeft = current.faults.deafAfterFirmware;
            [[fallthrough]];
        default:
            store(opcode, std::move(payload));
    }
}

void SimulatedDisplay::store(Opcode opcode, std::string file) {
    // Called before the move below, which takes the content out of `file`.
    if (current.stored) current.stored(opcode, file);
    current.files[opcode] = std::move(file);
}

} // namespace Display
