/*
 * Connects to a display by TCP and moves bytes in waits of at most 50 ms, so that `open` and
 * `read` can check between them for a cancelled task or a passed deadline. Errors that the socket
 * throws become result codes here. Each of them also closes the port, so later reads and writes
 * return NotOpen until `open` succeeds again.
 */
#include "devices/links/display_port_tcp.h"

#include <array>

#include "framework/base/log.h"

namespace Display {

using quor::CommsError;
using quor::logging::Log;
using std::chrono::steady_clock;

namespace {

/// The longest single wait. It is short, so that the user can stop a task at any time.
constexpr std::chrono::milliseconds longestSocketWait(50);

} // namespace

quor::CommsResult DisplayPortTCP::open(const quor::String& name, platform::Endpoint display,
                                       const quor::PortCanRunChecker& canRun) {
    const auto locked = lockIo();
    setOpenFailure({});
    try {
        // This destroys the socket of an earlier connection before the new one is made.
        socket.emplace(display);
        const auto deadline = steady_clock::now() + timeout;
        while (!socket->waitUntilConnected(longestSocketWait)) {
            // Cancelling and running out of time are thrown as system errors, so that they share
            // the closing, logging and failure text below with errors of the socket.
            if (!mayRun(canRun)) throw std::system_error(ECANCELED, std::generic_category());
            if (steady_clock::now() > deadline) throw std::system_error(ETIMEDOUT, std::generic_category());
        }
        return {};
    } catch (const std::system_error& failure) {
        close();
        const std::string attempt = "Failed to connect to " + name.toUtf8() + " on TCP " +
                                    platform::addressText(display.address) + ':' +
                                    std::to_string(display.port);
        Log::writeError(attempt);
        Log::writeError(platform::socketErrorText(failure));
        setOpenFailure(attempt + " (" + failure.code().message() + ')');
        return CommsError::Refused;
    }
}

quor::CommsCount DisplayPortTCP::statusAndQueued() {
    return {socket ? quor::CommsResult() : CommsError::NotOpen};
}

void DisplayPortTCP::purgeReceive() {
    try {
        // A full array may mean that more bytes are waiting, so the loop ends at the first shorter
        // read. With 5000 bytes waiting, reads of 4096 and 904 bytes finish it.
        std::array<uint8_t, 4096> dropped;
        while (socket && socket->read(dropped, {}) == dropped.size()) continue;
    } catch (const std::system_error& failure) {
        breakOff(failure);
    }
}

quor::CommsCount DisplayPortTCP::read(std::span<uint8_t> buffer, const quor::PortCanRunChecker& canRun) {
    if (!socket) return {CommsError::NotOpen};
    size_t filled = 0;
    try {
        for (auto deadline = steady_clock::now() + timeout; filled < buffer.size();) {
            const size_t count = socket->read(buffer.subspan(filled), longestSocketWait);
            filled += count;
            if (count > 0) {
                deadline = steady_clock::now() + timeout;
            } else if (!mayRun(canRun) || steady_clock::now() > deadline) {
                // A cancelled task ends like a time-out. If 4 of 10 bytes have come, Incomplete is
                // reported with a count of 4; with none, only Timeout.
                return {quor::CommsResult(CommsError::Timeout).withIf(filled > 0, CommsError::Incomplete),
                        filled};
            }
        }
    } catch (const std::system_error& failure) {
        return {breakOff(failure), filled};
    }
    return {{}, filled};
}

quor::CommsCount DisplayPortTCP::write(std::span<const uint8_t> bytes) {
    if (!socket) return {CommsError::NotOpen};
    try {
        // This is a single attempt, so the caller must send the rest if the count is smaller than
        // `bytes`.
        return {{}, socket->write(bytes, longestSocketWait)};
    } catch (const std::system_error& failure) {
        return {breakOff(failure)};
    }
}

quor::CommsResult DisplayPortTCP::setReadTimeout(std::chrono::milliseconds newTimeout) {
    timeout = newTimeout;
    return {};
}

quor::CommsResult DisplayPortTCP::breakOff(const std::system_error& failure) {
    Log::writeError("The connection to the display has ended: ", platform::socketErrorText(failure));
    close();
    return CommsError::DriverFailed;
}

} // namespace Display
