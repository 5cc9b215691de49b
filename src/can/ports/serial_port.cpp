/*
 * Runs a serial line as a port, and turns the exceptions of the line into `CommsResult` flags.
 * `open` creates the line and applies the stored settings; the other calls return NotOpen or do
 * nothing while there is no line. Errors that the line has noted, such as parity or framing, are
 * collected along with each status and each read. A blocking `read` is put together from short
 * waits, so that its checker can stop it.
 */
#include "can/ports/serial_port.h"

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

// Only system errors become DriverFailed; other exceptions pass through. A count that the call
// assigns keeps its old value if it throws.
template <class Call>
CommsResult callSerialDriver(Call call) {
    try {
        call();
        return {};
    } catch (const std::system_error&) {
        return CommsError::DriverFailed;
    }
}

String serialRefusalText(const std::filesystem::path& path, const std::error_code& error) {
    if (error == std::errc::permission_denied)
        return translate(
                   "You may not open the serial line '%0'. Ask to be added to the group that owns it, "
                   "usually 'dialout', and log in again.")
            .arg(fromSystemPath(path));
    return translate("The serial line '%0' can't be opened: %1.")
        .arg(fromSystemPath(path))
        .arg(systemErrorText(error.value()));
}

} // namespace

CommsResult SerialPort::open(const std::filesystem::path& path) {
    const auto locked = lockIo();
    close();
    setOpenFailure({});
    // Zero is the default of the settings and means that no rate has been chosen.
    if (settings.baudRate == 0) return CommsError::Refused;
    try {
        line.emplace(path);
    } catch (const std::system_error& error) {
        setOpenFailure(serialRefusalText(path, error.code()));
        return CommsError::NotOpen;
    }
    // `configure` assigns its argument to `settings`, so it gets a copy instead of a reference to
    // that same member.
    const CommsResult result = configure(SerialSettings(settings));
    if (failed(result)) close();
    purgeReceive();
    return result;
}

CommsResult SerialPort::configure(const SerialSettings& newSettings) {
    if (!line) return CommsError::NotOpen;
    try {
        // The line only learns whether there is more than one stop bit, so 1.5 and 2 are passed
        // alike.
        if (!line->setFormat({newSettings.baudRate, newSettings.dataBits, newSettings.parity,
                              newSettings.stopBits != SerialSettings::StopBits::One,
                              newSettings.flowControl})) {
            close();
            return CommsError::ParityUnsupported;
        }
    } catch (const std::system_error&) {
        return CommsError::Refused;
    }
    // Stored only once the line has accepted them, so after a failure the timing still follows the
    // old settings.
    settings = newSettings;
    return {};
}

CommsCount SerialPort::readAvailable(std::span<uint8_t> buffer, std::chrono::milliseconds timeout,
                                     const platform::WakeEvent* wake) {
    if (!line) return {CommsError::NotOpen};
    platform::PollSet sources({&*line});
    if (wake) sources.add(*wake);
    if (!sources.poll(timeout)) return {};
    size_t count = 0;
    const CommsResult result = callSerialDriver([&] { count = line->read(buffer); });
    // The errors are taken after the read, so those noted during it are reported with its bytes.
    return {result | takeErrors(), count};
}

void SerialPort::close() {
    const auto locked = lockIo();
    line.reset();
}

CommsCount SerialPort::statusAndQueued() {
    if (!line) return {CommsError::NotOpen};
    size_t count = 0;
    const CommsResult result = callSerialDriver([&] { count = line->bytesWaiting(); });
    return {result | takeErrors(), count};
}

void SerialPort::purgeReceive() {
    if (line) callSerialDriver([&] { line->discardInput(); });
}

CommsCount SerialPort::read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun) {
    if (!line) return {CommsError::NotOpen};
    // Errors noted since the last call make the read fail before it waits for a byte.
    CommsCount got{status()};
    if (!failed(got.result)) got = fill(buffer, canRun);
    if (!failed(got.result)) return got;
    purgeReceive();
    // The count is 0 even if some bytes had arrived, as they can't be relied on to be complete.
    return {got.result};
}

CommsCount SerialPort::fill(std::span<uint8_t> buffer, const PortCanRunChecker& canRun) {
    using namespace std::chrono;
    constexpr milliseconds betweenChecks(20);
    // The limit covers the whole buffer, not each wait: with the default times, 10 bytes may take
    // 40 + 10 * 3 = 70 ms.
    const auto end = steady_clock::now() + settings.readTimeout.constant +
                     settings.readTimeout.perByte * int64_t(buffer.size());
    size_t filled = 0;
    while (filled < buffer.size() && mayRun(canRun)) {
        // Rounded up, so that a remaining 0.4 ms becomes a wait of 1 ms, not of 0. Waits are cut
        // to 20 ms to ask the checker in between.
        const auto left = ceil<milliseconds>(end - steady_clock::now());
        const CommsCount got = readAvailable(buffer.subspan(filled), std::min(left, betweenChecks));
        filled += got.count;
        if (failed(got.result))
            return {got.result.withIf(!got.result.has(CommsError::DriverFailed), CommsError::Incomplete),
                    filled};
        // Time is up only if the last attempt brought nothing, so bytes that arrive at the very
        // end still count.
        if (got.count == 0 && left <= milliseconds(0))
            return {CommsResult(CommsError::Timeout).withIf(filled > 0, CommsError::Incomplete), filled};
    }
    // Also reached when the checker stops the read. The result is then a success with fewer bytes
    // than asked for, and the caller has to compare the count.
    return {{}, filled};
}

CommsCount SerialPort::write(std::span<const uint8_t> bytes) {
    if (!line) return {CommsError::NotOpen};
    const auto timeout =
        settings.writeTimeout.constant + settings.writeTimeout.perByte * int64_t(bytes.size());
    size_t count = 0;
    const CommsResult result = callSerialDriver([&] { count = line->write(bytes, timeout); });
    // The driver reported no error but didn't take all bytes within the time-out, which means that
    // its buffer stayed full.
    if (!failed(result) && count < bytes.size())
        return {CommsError::Incomplete | CommsError::TransmitBufferFull, count};
    return {result, count};
}

double SerialPort::byteTimeMs() const {
    if (settings.baudRate == 0) return 0;
    // A start bit, the data bits, a parity bit if there is one, and the stop bits, with 1.5
    // counted as 2. Eight data bits without parity and with one stop bit make 10 bits: 10000 /
    // 9600 gives 1 ms, while 115200 baud gives 0.
    const int bits = 1 + settings.dataBits + (settings.parity != platform::Parity::None ? 1 : 0) +
                     (settings.stopBits == SerialSettings::StopBits::One ? 1 : 2);
    const uint32_t whole = uint32_t(bits) * 1000 / settings.baudRate;
    return whole;
}

CommsResult SerialPort::setReadTimeout(std::chrono::milliseconds timeout) {
    settings.readTimeout.constant = timeout;
    return {};
}

// Needs an open line; the callers check that first. Parity errors are taken from the line even
// when the settings ignore them.
CommsResult SerialPort::takeErrors() {
    const platform::LineErrors errors = line->takeErrors();
    return CommsResult()
        .withIf(errors.bufferOverrun, CommsError::ReceiveOverrun)
        .withIf(errors.overrun, CommsError::Overrun)
        .withIf(errors.parity && !settings.ignoresParityErrors, CommsError::Parity)
        .withIf(errors.framing, CommsError::Framing)
        .withIf(errors.breakReceived, CommsError::Break);
}

} // namespace quor
