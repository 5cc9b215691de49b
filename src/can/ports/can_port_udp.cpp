/*
 * Carries CAN frames in UDP datagrams. Each sent frame becomes one datagram, while a received
 * datagram may hold several frames, which wait in a queue and are handed out one by one. Opening
 * resolves the host and binds the local port; without a complete remote endpoint, frames go to
 * whoever sent last. The socket, queue and sender have no lock, so apart from waking, calls belong
 * on one thread.
 */
#include "can/ports/can_port_udp.h"

#include <boost/endian/conversion.hpp>

#include "can/ports/capture_record.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

namespace zcan {

constexpr std::array<uint8_t, 5> magicAndVersion = {'z', 'C', 'A', 'N', 0};
constexpr uint8_t classicRecord = 2, fdRecord = 3;
constexpr uint8_t fdFlag = 1, bitRateSwitchFlag = 2;
constexpr size_t recordHeadSize = 3, wordSize = 4, largestDatagram = 512;

std::vector<uint8_t> encode(const CanFrame& frame) {
    std::vector<uint8_t> content(wordSize);
    boost::endian::store_little_u32(content.data(), identifierWord(frame.id()));
    if (frame.isFd) content.push_back(fdFlag | (frame.switchesBitRate ? bitRateSwitchFlag : 0));
    content.insert(content.end(), frame.bytes().begin(), frame.bytes().end());

    std::vector<uint8_t> datagram(magicAndVersion.begin(), magicAndVersion.end());
    constexpr uint8_t recordCount = 1;
    // The length takes two bytes, low byte first. The high one can be 0, as the content has at
    // most 4 + 1 + 64 = 69 bytes. A classic frame with 8 data bytes has length 12, and its
    // datagram 5 + 1 + 3 + 12 = 21 bytes.
    datagram.insert(datagram.end(),
                    {recordCount, frame.isFd ? fdRecord : classicRecord, uint8_t(content.size()), 0});
    datagram.insert(datagram.end(), content.begin(), content.end());
    return datagram;
}

std::optional<CanFrame> decodeFrame(uint8_t type, qcap::Bytes content) {
    const size_t dataAt = type == fdRecord ? wordSize + 1 : wordSize;
    // Has to come before the identifier and the flag byte are read. A type 3 record of 5 bytes is
    // a frame without data, but one of 4 bytes is damaged.
    if (content.size() < dataAt || content.size() > dataAt + CanFrame::fdCapacity) return std::nullopt;
    const uint8_t flags = type == fdRecord ? content[wordSize] : 0;
    CanFrame frame = CanFrame::of(canIdOfIdentifierWord(boost::endian::load_little_u32(content.data())),
                                  content.subspan(dataAt));
    frame.isError = false; // this flag has no meaning in datagrams
    frame.isFd = flags & fdFlag;
    frame.switchesBitRate = flags & bitRateSwitchFlag;
    return frame.isValid() ? std::optional(frame) : std::nullopt;
}

/// Returns the frames of a datagram, up to the first damage.
std::deque<CanFrame> decode(qcap::Bytes datagram) {
    constexpr size_t countAt = magicAndVersion.size();
    if (datagram.size() <= countAt || !std::ranges::equal(datagram.first(countAt), magicAndVersion))
        return {};
    std::deque<CanFrame> frames;
    qcap::Bytes rest = datagram.subspan(countAt + 1);
    // Stops at the record count or at the end of the bytes, whichever comes first. The 3 bytes
    // required here also keep the subtraction below from wrapping around.
    for (int left = datagram[countAt]; left > 0 && rest.size() >= recordHeadSize; --left) {
        const uint8_t type = rest[0];
        const size_t length = boost::endian::load_little_u16(&rest[1]);
        if (length > rest.size() - recordHeadSize) break;
        if (type == classicRecord || type == fdRecord) {
            const auto frame = decodeFrame(type, rest.subspan(recordHeadSize, length));
            if (!frame) break;
            frames.push_back(*frame);
        }
        // Records of other types are skipped by their length, so the frames after them are still
        // found.
        rest = rest.subspan(recordHeadSize + length);
    }
    return frames;
}

} // namespace zcan

} // namespace

// The timing is ignored, as datagrams have no bit rate. Closing first removes the frames and the
// sender of an earlier opening.
CanStatus CanPortUDP::open(const CanBitTiming&) {
    close();
    setOpenFailure({});
    if (!host.empty() && !resolveHost()) return CanStatus::HostUnknown;
    return bindSocket();
}

bool CanPortUDP::resolveHost() {
    note(translate("Resolving remote host: %0").arg(String(host)));
    auto [address, error] = platform::resolveHost(host);
    if (!address) logging::Log::writeError("getaddrinfo failed with error: ", error);
    if (!address && host == "localhost") address = platform::loopbackAddress;
    if (!address) return false;
    remote.address = *address;
    note(translate("Resolved remote host: %0").arg(String(platform::addressText(*address))));
    return true;
}

CanStatus CanPortUDP::bindSocket() {
    try {
        socket.emplace();
        note(translate("Binding to local port %0, remote port is %1.")
                 .arg(int(localPort))
                 .arg(int(remote.port)));
        // With local port 0, the port of an earlier opening is tried first. If it is taken,
        // binding to 0 gets a new one, which the next line keeps.
        if (!bindAgain()) socket->bind({platform::anyAddress, localPort});
        if (localPort == 0) chosenPort = socket->localPort();
        return CanStatus::Ok;
    } catch (const std::system_error& error) {
        // Tells which step failed, as `emplace` leaves the optional empty if making the socket
        // throws. It has to be read before the reset.
        const bool wasMade = socket.has_value();
        socket.reset();
        setOpenFailure(translate(wasMade ? "Bind failed - %0" : "Open socket failed - %0")
                           .arg(String(platform::socketErrorText(error))));
        return wasMade ? CanStatus::LocalPortRefused : CanStatus::OutOfResources;
    }
}

bool CanPortUDP::bindAgain() {
    if (chosenPort == 0) return false;
    try {
        socket->bind({platform::anyAddress, chosenPort});
        return true;
    } catch (const std::system_error&) {
        return false; // another program uses the port
    }
}

// `chosenPort` is kept for `bindAgain`. The last sender is forgotten, so a reopened port without a
// fixed remote sends nothing until it has received a datagram.
void CanPortUDP::close() {
    socket.reset();
    lastSender.reset();
    received.clear();
}

CanStatus CanPortUDP::flush() {
    if (!socket) return CanStatus::NotOpen;
    received.clear();
    try {
        // Each call takes one waiting datagram and discards its content, until none is left.
        while (socket->receiveFrom({})) {
        }
    } catch (const std::system_error&) {
        return CanStatus::UnknownError;
    }
    return CanStatus::Ok;
}

CanStatus CanPortUDP::resetBus() {
    flush();
    return CanStatus::Ok;
}

CanStatus CanPortUDP::busStatus() {
    // Doesn't wait. Frames that are read here stay in the queue for the next `receive`.
    return awaitFrames({});
}

CanReception CanPortUDP::receive(std::chrono::milliseconds timeout) {
    const CanStatus status = awaitFrames(timeout);
    if (status != CanStatus::Ok) return {status};
    const CanFrame frame = received.front();
    received.pop_front();
    return {status, frame};
}

CanStatus CanPortUDP::awaitFrames(std::chrono::milliseconds timeout) {
    if (!socket) return CanStatus::NotOpen;
    // Polls only when the queue is empty, so the assignment below overwrites no frames. `wake`
    // ends the poll too; without a datagram, the result is then NothingReceived, and the caller
    // can go on to send.
    if (received.empty() && platform::PollSet({&*socket, &woken}).poll(timeout)) {
        woken.reset();
        try {
            std::array<uint8_t, zcan::largestDatagram> buffer;
            const auto datagram = socket->receiveFrom(buffer);
            if (datagram) lastSender = datagram->sender;
            if (datagram && datagram->size <= buffer.size())
                received = zcan::decode(std::span(buffer).first(datagram->size));
        } catch (const std::system_error&) {
            return CanStatus::UnknownError;
        }
    }
    return received.empty() ? CanStatus::NothingReceived : CanStatus::Ok;
}

CanStatus CanPortUDP::transmit(const CanFrame& frame) {
    if (!socket) return CanStatus::NotOpen;
    // Both parts of the remote endpoint are needed: with a port but no host, frames go to the last
    // sender.
    const auto receiver = remote.address != platform::anyAddress && remote.port != 0 ? remote : lastSender;
    if (!receiver) return CanStatus::Ok; // nobody listens yet, which is no error on a bus
    try {
        socket->sendTo(zcan::encode(frame), *receiver);
    } catch (const std::system_error&) {
        return CanStatus::UnknownError;
    }
    return CanStatus::Ok;
}

} // namespace quor
