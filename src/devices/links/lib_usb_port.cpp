#include "devices/links/lib_usb_port.h"

#include "devices/driver_info.h"
#include "framework/base/log.h"
#include "framework/base/translate.h"

namespace quor {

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
        if (error.code() == std::errc::permission_denied)
            setOpenFailure(
                translate(
                    "You may not open the USB device '%0'. An administrator can allow it by a udev rule.")
                    .arg(device.productName));
        return CommsError::UsbOpenFailed;
    }
    if (link->claim()) return {};
    close();
    return CommsError::DriverFailed;
}

void LibUsbPort::close() {
    const auto locked = lockIo();
    if (link) link->clearHalt(inEndpoint);
    link.reset();
}

void LibUsbPort::useAlternateInEndpoint() {
    const auto locked = lockIo();
    inEndpoint = 0x82;
}

void LibUsbPort::useAlternateOutEndpoint() {
    const auto locked = lockIo();
    outEndpoint = 0x01;
}

CommsCount LibUsbPort::read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun) {
    if (!link) return {CommsError::NotOpen};
    size_t filled = 0;
    while (filled < buffer.size() && mayRun(canRun)) {
        const auto transfer = link->read(inEndpoint, buffer.subspan(filled), timeout);
        filled += transfer.count;
        if (transfer.error == 0) continue;
        link->clearHalt(inEndpoint);
        break;
    }
    if (filled < buffer.size()) {
        recordError(Direction::Received);
        return {CommsResult(CommsError::Timeout).withIf(filled > 0, CommsError::Incomplete), filled};
    }
    recordData(Direction::Received, buffer);
    return {{}, filled};
}

CommsCount LibUsbPort::write(std::span<const uint8_t> bytes) {
    if (!link) return {CommsError::NotOpen};
    const auto transfer = link->write(outEndpoint, bytes, timeout);
    if (transfer.error == 0 && transfer.count > 0) {
        recordData(Direction::Sent, bytes.first(transfer.count));
        return {{}, transfer.count};
    }
    recordError(Direction::Sent);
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
