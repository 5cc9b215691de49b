#include "platform/serial_line.h"

#include <asm/termbits.h>
#include <fcntl.h>
#include <linux/serial.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>

#include "platform/system_error.h"

namespace platform {

namespace {

constexpr tcflag_t parityMask = PARENB | PARODD | CMSPAR;

template <class Argument>
void command(const Descriptor& line, unsigned long request, Argument argument) {
    while (ioctl(line.get(), request, argument) != 0)
        if (errno != EINTR) throwSystemError();
}

tcflag_t parityFlags(Parity parity) {
    switch (parity) {
        case Parity::None:
            break;
        case Parity::Odd:
            return PARENB | PARODD;
        case Parity::Even:
            return PARENB;
        case Parity::Mark:
            return PARENB | CMSPAR | PARODD;
        case Parity::Space:
            return PARENB | CMSPAR;
    }
    return 0;
}

} // namespace

std::vector<UsbSerialLine> listUsbSerialLines(const std::filesystem::path& deviceTree) {
    std::vector<UsbSerialLine> lines;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(deviceTree / "class/tty", error)) {
        const auto device = entry.path() / "device";
        if (const auto usb = usbIdentityAt(device))
            lines.push_back({"/dev" / entry.path().filename(), driverNameAt(device), *usb});
    }
    std::ranges::sort(lines, isEarlierDeviceName,
                      [](const UsbSerialLine& line) { return line.path.string(); });
    return lines;
}

SerialLine::SerialLine(const std::filesystem::path& path)
    : Descriptor(open(path.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC)) {
    // The lock also keeps out root, and TIOCEXCL keeps out programs that don't check for locks.
    if (flock(get(), LOCK_EX | LOCK_NB) != 0) throwSystemError(EBUSY);
    command(*this, TIOCEXCL, 0);
    takeErrors();
}

SerialLine::~SerialLine() {
    // Waits a short time for unsent bytes, and then discards them. Closing would wait half a minute for them.
    int unsent = 0;
    for (int round = 0; round < 100 && ioctl(get(), TIOCOUTQ, &unsent) == 0 && unsent > 0; ++round)
        usleep(2000);
    if (unsent > 0) ioctl(get(), TCFLSH, TCOFLUSH);
    ioctl(get(), TIOCNXCL, 0);
}

bool SerialLine::setFormat(const LineFormat& format) {
    constexpr tcflag_t sizes[] = {CS5, CS6, CS7, CS8};
    termios2 mode = {};
    command(*this, TCGETS2, &mode);
    mode.c_iflag = (format.parity != Parity::None ? INPCK : 0) |
                   (format.flowControl == FlowControl::XonXoff ? IXON | IXOFF : 0);
    mode.c_oflag = 0;
    mode.c_lflag = 0;
    mode.c_cflag = CREAD | CLOCAL | BOTHER | sizes[std::clamp(format.dataBits, 5, 8) - 5] |
                   parityFlags(format.parity) | (format.hasLongStop ? CSTOPB : 0) |
                   (format.flowControl == FlowControl::RtsCts ? CRTSCTS : 0);
    mode.c_ispeed = mode.c_ospeed = format.baudRate;
    // With these values, reading returns 0 bytes only if the line is gone.
    mode.c_cc[VMIN] = 1;
    mode.c_cc[VTIME] = 0;
    command(*this, TCSETS2, &mode);
    command(*this, TCGETS2, &mode);
    return (mode.c_cflag & parityMask) == parityFlags(format.parity);
}

void SerialLine::preferLowLatency() {
    serial_struct line = {};
    if (ioctl(get(), TIOCGSERIAL, &line) != 0) return;
    line.flags |= ASYNC_LOW_LATENCY;
    ioctl(get(), TIOCSSERIAL, &line);
}

std::size_t SerialLine::read(std::span<std::uint8_t> buffer) {
    if (buffer.empty()) return 0;
    const ssize_t count = ::read(get(), buffer.data(), buffer.size());
    if (count == 0) throwSystemError(ENODEV);
    if (count < 0 && errno != EAGAIN && errno != EINTR) throwSystemError();
    return std::size_t(std::max<ssize_t>(count, 0));
}

std::size_t SerialLine::write(std::span<const std::uint8_t> bytes, std::chrono::milliseconds timeout) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + timeout;
    std::size_t written = 0;
    while (written < bytes.size()) {
        const ssize_t count = ::write(get(), bytes.data() + written, bytes.size() - written);
        if (count > 0) {
            written += std::size_t(count);
            continue;
        }
        if (count < 0 && errno != EAGAIN && errno != EINTR) throwSystemError();
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now());
        if (left.count() <= 0) break;
        pollfd room = {get(), POLLOUT, 0};
        poll(&room, 1, int(std::min<int64_t>(left.count(), 1000)));
    }
    return written;
}

void SerialLine::drain() {
    command(*this, TCSBRK, 1);
}

std::size_t SerialLine::bytesWaiting() const {
    int count = 0;
    command(*this, TIOCINQ, &count);
    return std::size_t(count);
}

void SerialLine::discardInput() {
    command(*this, TCFLSH, TCIFLUSH);
}

LineErrors SerialLine::takeErrors() {
    serial_icounter_struct now = {};
    if (ioctl(get(), TIOCGICOUNT, &now) != 0) return {};
    const ErrorCounts before =
        std::exchange(counted, {now.buf_overrun, now.overrun, now.parity, now.frame, now.brk});
    return {before.bufferOverruns != now.buf_overrun, before.overruns != now.overrun,
            before.parity != now.parity, before.framing != now.frame, before.breaks != now.brk};
}

void SerialLine::control(LineControl action) {
    const int dtr = TIOCM_DTR;
    const int rts = TIOCM_RTS;
    switch (action) {
        case LineControl::ClearBreak:
            return command(*this, TIOCCBRK, 0);
        case LineControl::ClearDtr:
            return command(*this, TIOCMBIC, &dtr);
        case LineControl::ClearRts:
            return command(*this, TIOCMBIC, &rts);
        case LineControl::SetBreak:
            return command(*this, TIOCSBRK, 0);
        case LineControl::SetDtr:
            return command(*this, TIOCMBIS, &dtr);
        case LineControl::SetRts:
            return command(*this, TIOCMBIS, &rts);
        case LineControl::Xoff:
            return command(*this, TCXONC, TCOOFF);
        case LineControl::Xon:
            return command(*this, TCXONC, TCOON);
    }
    throwSystemError(EINVAL);
}

ModemLines SerialLine::modemLines() const {
    int bits = 0;
    command(*this, TIOCMGET, &bits);
    return {(bits & TIOCM_CTS) != 0, (bits & TIOCM_DSR) != 0, (bits & TIOCM_RI) != 0, (bits & TIOCM_CD) != 0};
}

} // namespace platform
