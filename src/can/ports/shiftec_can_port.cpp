/*
 * Drives a CAN adapter behind an FTDI converter through short binary messages with checksums.
 * Bytes that are read gather in `unread`, from which `takeFrame` cuts whole messages: frames go to
 * the caller, and status messages update the bus state, the adapter's time and what is known of
 * its version. The public calls that touch this state hold `lock`, which has to be recursive, as
 * `open` calls `close` while holding it. `receive`, `transmit` and `resetBus` also keep the
 * adapter alive, so one of them has to be called regularly.
 */
#include "can/ports/shiftec_can_port.h"

#include <numeric>

#include <boost/endian/conversion.hpp>

namespace quor {

namespace {

namespace shiftec {

constexpr uint64_t bitRates[] = {1'000'000, 500'000, 250'000, 125'000};
/// Returns 3, 7, 15 or 31 for these rates.
constexpr uint8_t bitRateCode(uint64_t rate) {
    return uint8_t(4'000'000 / rate - 1);
}

// The first bytes of the adapter's messages, and of the commands, which it may echo.
constexpr uint8_t frameMessage = 0xC1, statusMessage = 0xC2, configureCommand = 0xCE, sendCommand = 0xCF;
constexpr size_t messageSize = 15;
using Command = std::array<uint8_t, 19>;

// In the 15-byte messages and in the send command this is the last byte. The configure command has
// 19 bytes too, but keeps its checksum at 14.
constexpr size_t checksumPlace(uint8_t type) {
    return type == sendCommand ? 18 : 14;
}

/// Returns the sum of all bytes except the checksum itself.
uint8_t checksum(qcap::Bytes bytes) {
    // The place of the checksum is subtracted, so the result is the same before and after it has
    // been filled in. Only the low 8 bits count: a sum of 0x1D6 gives 0xD6.
    return uint8_t(std::accumulate(bytes.begin(), bytes.end(), 0) - bytes[checksumPlace(bytes[0])]);
}

Command sealed(Command command) {
    command[checksumPlace(command[0])] = checksum(command);
    return command;
}

/// Returns the size of the message or echo at the start of the bytes, even if it is incomplete. Returns 0 if
/// there is none.
size_t announcedSize(qcap::Bytes bytes) {
    // The bytes must not be empty.
    const uint8_t type = bytes[0];
    const bool isEcho = type == configureCommand || type == sendCommand;
    if (!isEcho && type != frameMessage && type != statusMessage) return 0;
    // Both commands leave the bytes 2 to 5 at zero. Anything else there shows that the first byte
    // only looks like the start of an echo.
    for (size_t place = 2; isEcho && place < std::min<size_t>(bytes.size(), 6); ++place)
        if (bytes[place] != 0) return 0;
    const size_t size = isEcho ? Command().size() : messageSize;
    // The checksum can be tested only when all bytes are there. Ten bytes of a frame message thus
    // give 15, which tells the caller to wait for the rest.
    return bytes.size() < size || checksum(bytes.first(size)) == bytes[checksumPlace(type)] ? size : 0;
}

CanStatus stateOfErrorCounter(uint8_t errors) {
    // Tested from the highest limit down: 255 is BusOff, 128 to 254 ErrorPassive, 97 to 127
    // ErrorWarning, and 96 still Ok.
    return errors == 0xFF   ? CanStatus::BusOff
           : errors >= 0x80 ? CanStatus::ErrorPassive
           : errors >= 97   ? CanStatus::ErrorWarning
                            : CanStatus::Ok;
}

} // namespace shiftec

} // namespace

FtdiDevices ShiftecCanPort::listAdapters(FtdiDevices converters) {
    std::erase_if(converters, [](const FtdiDevice& converter) {
        return !converter.description.Contains(L"Shiftec") || !converter.description.Contains(L"CAN");
    });
    return converters;
}

ShiftecCanPort::ShiftecCanPort(uint32_t deviceIndex, FtdiDeviceLister listDevices)
    // Lists only Shiftec adapters, as other converters must not get their commands.
    : deviceIndex(deviceIndex),
      converter({.baudRate = 2'000'000}, [list = std::move(listDevices)] { return listAdapters(list()); }) {}

CanBitTiming ShiftecCanPort::bitTiming(const CanBitTiming& wanted) const {
    const uint64_t rate = nearestBitRate(shiftec::bitRates, wanted.nominalBitRate);
    return {rate, rate};
}

std::optional<CanBitTiming> ShiftecCanPort::runningTiming() const {
    const std::scoped_lock locked(lock);
    return CanBitTiming{bitRate, 0};
}

CanStatus ShiftecCanPort::open(const CanBitTiming& timing) {
    const std::scoped_lock locked(lock);
    close();
    const CommsResult opened = converter.open(deviceIndex);
    setOpenFailure(converter.openFailure());
    if (failed(opened)) return CanStatus::DeviceRefused;

    // Must be set before the configuration is sent, which takes its rate code from it.
    bitRate = bitTiming(timing).nominalBitRate;
    if (failed(sendConfiguration(true))) {
        close();
        state = CanStatus::HardwareMissing;
        return state;
    }
    isConnected = true;
    state = CanStatus::Ok;
    // Unknown until the first status message tells the adapter's version.
    knowsRemoteFrames = false;
    adapterTime = {};
    lastKeepAlive = Clock::now();
    return CanStatus::Ok;
}

void ShiftecCanPort::close() {
    const std::scoped_lock locked(lock);
    isConnected = false;
    converter.close();
    // Half a message from this connection must not be joined to the first bytes of the next one.
    unread.clear();
}

CanStatus ShiftecCanPort::flush() {
    const std::scoped_lock locked(lock);
    if (!isConnected) return CanStatus::HardwareMissing;
    converter.purgeReceive();
    unread.clear();
    return CanStatus::Ok;
}

CanStatus ShiftecCanPort::busStatus() {
    const std::scoped_lock locked(lock);
    return state;
}

CanStatus ShiftecCanPort::resetBus() {
    const std::scoped_lock locked(lock);
    if (!isConnected) return CanStatus::HardwareMissing;
    keepAlive();
    return failed(sendConfiguration(true)) ? CanStatus::HardwareMissing : CanStatus::Ok;
}

CanStatus ShiftecCanPort::transmit(const CanFrame& frame) {
    const std::scoped_lock locked(lock);
    if (!isConnected) return CanStatus::HardwareMissing;
    // The data starts at byte 10 and the checksum is at 18, so there is room for 8 bytes and no
    // more.
    if (frame.length > CanFrame::classicCapacity) return CanStatus::InvalidParameter;

    // The length is in byte 1, the identifier in 6 to 9 with the lowest byte first, and the data
    // from 10 on. Unused bytes stay zero.
    shiftec::Command command = {shiftec::sendCommand, frame.length};
    const CanId id = frame.isExtended ? CanId::extended(frame.identifier) : CanId::standard(frame.identifier);
    boost::endian::store_little_u32(&command[6], id.bits());
    std::ranges::copy(frame.bytes(), &command[10]);
    keepAlive();
    const CommsResult result = converter.writeAll(shiftec::sealed(command));
    // A full buffer is a failure too, so it must be told apart before the general test, or it
    // would look like missing hardware.
    if (result.has(CommsError::TransmitBufferFull)) return CanStatus::TransmitQueueFull;
    return failed(result) ? CanStatus::HardwareMissing : CanStatus::Ok;
}

CanReception ShiftecCanPort::receive(std::chrono::milliseconds timeout) {
    const std::scoped_lock locked(lock);
    if (!isConnected) return {CanStatus::HardwareMissing};
    CanReception got = awaitFrame(Clock::now() + timeout);
    // Comes after the wait, so a long time-out also delays the sign of life.
    keepAlive();
    if (got.status == CanStatus::Ok) return got;
    constexpr CanStatus selfExplaining = lostFrames | CanStatus::HardwareMissing | CanStatus::NothingReceived;
    return {has(got.status, selfExplaining) ? got.status : got.status | CanStatus::UnknownError};
}

CanReception ShiftecCanPort::awaitFrame(Clock::time_point end) {
    CanStatus troubles = CanStatus::Ok;
    // Messages left from earlier reads are handled before new bytes are fetched. At least one read
    // takes place even with a time-out of 0, and the bytes of the last read are still examined
    // before the loop ends.
    for (bool mayRead = true;;) {
        CanReception got = takeFrame();
        const bool hasFrame = !has(got.status, CanStatus::NothingReceived);
        got.status = got.status | troubles;
        // Without a frame, the wait also ends early if there is a trouble to report, such as a
        // worse bus state or lost bytes.
        if (hasFrame || !mayRead || got.status != CanStatus::NothingReceived) return got;

        std::array<uint8_t, 512> bytes;
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now());
        const auto [result, count] = converter.readAvailable(bytes, left, &woken);
        if (result.has(CommsError::DriverFailed)) return {CanStatus::HardwareMissing};
        if (result.has(CommsError::ReceiveOverrun | CommsError::Overrun)) troubles = lostFrames;
        unread.insert(unread.end(), bytes.begin(), bytes.begin() + count);
        // The event is reset first, so that it is cleared even if time has run out as well.
        mayRead = !woken.reset() && Clock::now() < end;
    }
}

/// Handles the messages that have been read, up to the first frame. An incomplete message stays until its
/// rest has arrived.
CanReception ShiftecCanPort::takeFrame() {
    CanStatus told = CanStatus::Ok;
    std::optional<CanFrame> frame;
    qcap::Bytes rest = unread;
    while (!rest.empty() && !frame) {
        const size_t size = shiftec::announcedSize(rest);
        // The message is incomplete, so it stays in `unread`.
        if (size > rest.size()) break;
        if (size > 0 && rest[0] == shiftec::frameMessage) frame = frameOf(rest);
        if (size > 0 && rest[0] == shiftec::statusMessage) {
            takeStatus(rest);
            told = told | state;
        }
        // Where no message starts, a single byte is skipped to find the next start: a stray 0x00
        // before 0xC1 costs only itself. Echoes are skipped whole.
        rest = rest.subspan(std::max<size_t>(size, 1));
    }
    // `rest` is a view into `unread`, which therefore must not change before this point.
    unread.erase(unread.begin(), unread.end() - ptrdiff_t(rest.size()));
    if (!frame) return {told | CanStatus::NothingReceived};
    // The time is that of the latest status message, as frames carry none of their own.
    return {told, *frame, adapterTime};
}

std::optional<CanFrame> ShiftecCanPort::frameOf(qcap::Bytes message) const {
    constexpr uint8_t isDelivered = 0x10, lengthMask = 0x0F;
    if (!(message[1] & isDelivered)) return std::nullopt;
    // The low four bits can say up to 15, but only 8 data bytes fit between byte 6 and the
    // checksum at 14. A byte of 0x18 means a delivered frame with 8 bytes.
    const size_t length = std::min<size_t>(message[1] & lengthMask, CanFrame::classicCapacity);
    CanFrame frame =
        CanFrame::of(CanId(boost::endian::load_little_u32(&message[2])), message.subspan(6, length));
    // Until the version is known to support remote frames, that bit of the identifier isn't relied
    // on.
    if (!knowsRemoteFrames) frame.isRemote = false;
    if (frame.isError && !frame.isExtended) frame.identifier &= CanId::standardMask;
    return frame.isValid() ? std::optional(frame) : std::nullopt;
}

void ShiftecCanPort::takeStatus(qcap::Bytes message) {
    // By this test 1.7 and 2.0 know remote frames, and 1.6 doesn't.
    knowsRemoteFrames = message[1] >= 2 || message[2] >= 7; // the adapter's version has two numbers
    // The adapter sends two error counters, and the worse one decides.
    state = shiftec::stateOfErrorCounter(std::max(message[3], message[4]));
    adapterTime = std::chrono::milliseconds(boost::endian::load_little_u32(&message[6]));
}

CommsResult ShiftecCanPort::sendConfiguration(bool restarts) {
    // For 500 kbit/s with a restart, the bytes 0xCE, 7 and 1 add up to the checksum 0xD6.
    shiftec::Command command = {shiftec::configureCommand, shiftec::bitRateCode(bitRate)};
    command[8] = restarts;
    return converter.writeAll(shiftec::sealed(command));
}

void ShiftecCanPort::keepAlive() {
    if (Clock::now() - lastKeepAlive <= std::chrono::seconds(1)) return;
    // Set before sending, and the result is ignored: after a failure the next attempt waits for
    // more than a second again.
    lastKeepAlive = Clock::now();
    sendConfiguration(false);
}

} // namespace quor
