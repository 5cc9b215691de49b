/*
 * Picks out the displays among the USB devices and exchanges bytes with them in bulk transfers of
 * at most 100 ms. Input arrives in whole packets in `received`, while `waiting` is a view of the
 * bytes that no caller has taken yet; each read starts with those. Transfers report failures as
 * values, and after most failures the halt of the endpoint is cleared before the method returns.
 */
#include "devices/links/lib_usb_port.h"

#include <algorithm>

#include "devices/driver_info.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"

namespace quor {

using std::chrono::steady_clock;

namespace {

/// The longest single transfer. It is short, so that the user can stop a task at any time.
constexpr std::chrono::milliseconds longestTransfer(100);

} // namespace

std::vector<LibUsbDevice> listLibUsbDevices() {
    try {
        return libUsbDevicesOf(platform::listUsbDevices());
    } catch (const std::system_error&) {
        throw LibUsbEnumException(translate("Libusb driver did not initialize"));
    }
}

std::vector<LibUsbDevice> libUsbDevicesOf(const std::vector<platform::UsbDevice>& devices) {
    std::vector<LibUsbDevice> found;
    for (const platform::UsbDevice& device : devices) {
        const platform::UsbIdentity& identity = device.identity;
        if (identity.manufacturer.empty() || identity.product.empty()) continue;
        // Older displays have the id of their processor's vendor.
        if (identity.vendorId == Display::DriverInfo().vendorId || identity.manufacturer == "QUOR Ltd.")
            found.push_back({device, identity.product, formatInteger(int(device.bus), 3, 10, '0'),
                             identity.serialNumber});
    }
    return found;
}

CommsResult LibUsbPort::open(const LibUsbDevice& device) {
    const auto locked = lockIo();
    close();
    setOpenFailure({});
    try {
        link = openLink(device.device);
    } catch (const std::system_error& error) {
        // Other errors leave `openFailure` empty, and the caller only gets UsbOpenFailed.
        if (error.code() == std::errc::permission_denied)
            setOpenFailure(
                translate(
                    "You may not open the USB device '%0'. An administrator can allow it by a udev rule.")
                    .arg(device.productName));
        return CommsError::UsbOpenFailed;
    }
    // A device that can't be claimed is closed again, so `isOpen` is true only after success.
    if (link->claim()) return {};
    close();
    return CommsError::DriverFailed;
}

void LibUsbPort::close() {
    const auto locked = lockIo();
    // This needs the link, so it comes before the reset. Leftover bytes are dropped too, or they
    // would appear in the input of the next device.
    if (link) link->clearHalt(inEndpoint);
    link.reset();
    waiting = {};
}

void LibUsbPort::useAlternateInEndpoint() {
    const auto locked = lockIo();
    inEndpoint = 0x82;
}

void LibUsbPort::useAlternateOutEndpoint() {
    const auto locked = lockIo();
    outEndpoint = 0x01;
}

size_t LibUsbPort::takeWaiting(std::span<uint8_t> buffer) {
    const size_t count = std::min(waiting.size(), buffer.size());
    std::ranges::copy(waiting.first(count), buffer.begin());
    waiting = waiting.subspan(count);
    return count;
}

platform::UsbLink::Transfer LibUsbPort::receive(size_t wanted) {
    const size_t packet = link->packetSize(inEndpoint);
    // Rounds up to whole packets, as a packet larger than the space left would overflow the
    // transfer. With packets of 64 bytes, 70 wanted bytes give (70 + 63) / 64 = 2 packets, or 128
    // bytes. Resizing can move the storage, so `waiting` must be used up before this call.
    received.resize((wanted + packet - 1) / packet * packet);
    auto transfer = link->read(inEndpoint, received, std::min(timeout, longestTransfer));
    waiting = std::span(received).first(transfer.count);
    return transfer;
}

CommsCount LibUsbPort::read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun) {
    if (!link) return {CommsError::NotOpen};
    // If leftover bytes fill the buffer, no transfer takes place.
    size_t filled = takeWaiting(buffer);
    auto deadline = steady_clock::now() + timeout;
    while (filled < buffer.size() && mayRun(canRun)) {
        const auto transfer = receive(buffer.size() - filled);
        // Bytes are taken before the error is examined, so those of a failed transfer still count.
        // Any surplus stays in `waiting`.
        filled += takeWaiting(buffer.subspan(filled));
        if (transfer.count > 0) deadline = steady_clock::now() + timeout;
        // Only a time-out or a transfer without an error may be repeated until the deadline. Other
        // errors end the read at once, and are reported below like a time-out.
        const bool isWaiting = transfer.hasTimedOut || transfer.error == 0;
        if (isWaiting && steady_clock::now() < deadline) continue;
        link->clearHalt(inEndpoint);
        break;
    }
    if (filled < buffer.size())
        return {CommsResult(CommsError::Timeout).withIf(filled > 0, CommsError::Incomplete), filled};
    return {{}, filled};
}

CommsCount LibUsbPort::write(std::span<const uint8_t> bytes) {
    if (!link) return {CommsError::NotOpen};
    const auto transfer = link->write(outEndpoint, bytes, longestTransfer);
    // A part that was sent before the time-out is a success. The caller must send the rest.
    if (transfer.count > 0 && (transfer.error == 0 || transfer.hasTimedOut)) return {{}, transfer.count};
    // Nothing was taken, but nothing failed either: the count is 0 and the caller may try again.
    if (transfer.hasTimedOut) return {};
    link->clearHalt(outEndpoint);
    if (transfer.error == 0) return {};
    logging::Log::writeError("usb_bulk_write failed: ", transfer.error, ": ", transfer.errorText);
    return {CommsError::DriverFailed};
}

CommsResult LibUsbPort::setReadTimeout(std::chrono::milliseconds newTimeout) {
    timeout = newTimeout;
    return {};
}

} // namespace quor
