#pragma once

#include "can/ports/port_base.h"
#include "framework/base/exception.h"
#include "platform/usb_link.h"

namespace quor {

class LibUsbEnumException : public Exception {
    using Exception::Exception;
};

struct LibUsbDevice {
    platform::UsbDevice device; ///< with the ids of its vendor and product
    String productName;
    String busName;
    String serialNumber; ///< empty when it has none
};

/// The USB devices of the displays' maker, also those that the user may not open. Throws a
/// LibUsbEnumException on a machine without USB. Any thread may call it.
std::vector<LibUsbDevice> listLibUsbDevices();
/// Those among the devices that are the maker's.
std::vector<LibUsbDevice> libUsbDevicesOf(const std::vector<platform::UsbDevice>& devices);

/// The bulk endpoints of a display on USB.
class LibUsbPort : public PortBase {
  public:
    using Opener = std::function<std::unique_ptr<platform::UsbLink>(const platform::UsbDevice&)>;

    explicit LibUsbPort(Opener openLink = platform::UsbLink::open) : openLink(std::move(openLink)) {}
    ~LibUsbPort() override { close(); }

    /// `openFailure` tells when the user lacks the right.
    CommsResult open(const LibUsbDevice& device);
    /// 0x82 in place of 0x81.
    void useAlternateInEndpoint();
    /// 0x01 in place of 0x02.
    void useAlternateOutEndpoint();

    bool isOpen() const override { return link != nullptr; }
    void close() override;
    /// Only the rest of a packet waits before it is read.
    CommsCount statusAndQueued() override {
        return {link ? CommsResult() : CommsError::NotOpen, waiting.size()};
    }
    void purgeReceive() override { waiting = {}; }
    /// After a time-out, which begins anew with each packet, it counts what has arrived.
    CommsCount read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun = {}) override;
    /// Returns soon, with the bytes that the display has taken: maybe none.
    CommsCount write(std::span<const uint8_t> bytes) override;
    double byteTimeMs() const override { return 5; }
    CommsResult setReadTimeout(std::chrono::milliseconds newTimeout) override;
    std::chrono::milliseconds readTimeout() const override { return timeout; }

  private:
    size_t takeWaiting(std::span<uint8_t> buffer);
    platform::UsbLink::Transfer receive(size_t wanted);

    const Opener openLink;
    std::unique_ptr<platform::UsbLink> link;
    std::vector<uint8_t> received;      // whole packets
    std::span<const uint8_t> waiting{}; // what of them nobody has read yet
    std::chrono::milliseconds timeout{100};
    uint8_t inEndpoint = 0x81;
    uint8_t outEndpoint = 0x02;
};

} // namespace quor
