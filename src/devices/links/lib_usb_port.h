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

/// Returns the USB devices of the displays' maker, including those that the user may not open. Throws a
/// LibUsbEnumException on a computer without USB. Any thread may call it.
std::vector<LibUsbDevice> listLibUsbDevices();
/// Returns the devices that the displays' maker has made.
std::vector<LibUsbDevice> libUsbDevicesOf(const std::vector<platform::UsbDevice>& devices);

/// The connection to a display on USB, by its bulk endpoints.
class LibUsbPort : public PortBase {
  public:
    using Opener = std::function<std::unique_ptr<platform::UsbLink>(const platform::UsbDevice&)>;

    explicit LibUsbPort(Opener openLink = platform::UsbLink::open) : openLink(std::move(openLink)) {}
    ~LibUsbPort() override { close(); }

    /// Opens a device. If the user lacks the right to do so, `openFailure` returns a text about it.
    CommsResult open(const LibUsbDevice& device);
    /// Reads from 0x82 instead of 0x81.
    void useAlternateInEndpoint();
    /// Writes to 0x01 instead of 0x02.
    void useAlternateOutEndpoint();

    bool isOpen() const override { return link != nullptr; }
    void close() override;
    /// The count only includes the rest of the last packet that was read.
    CommsCount statusAndQueued() override {
        return {link ? CommsResult() : CommsError::NotOpen, waiting.size()};
    }
    void purgeReceive() override { waiting = {}; }
    /// Fills the whole buffer. The time-out begins again with each packet. After a time-out, the result has
    /// the number of bytes that have arrived.
    CommsCount read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun = {}) override;
    /// Returns soon, with the number of bytes that the display has taken. It may be 0.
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
    std::span<const uint8_t> waiting{}; // the part of `received` that hasn't been read yet
    std::chrono::milliseconds timeout{100};
    uint8_t inEndpoint = 0x81;
    uint8_t outEndpoint = 0x02;
};

} // namespace quor
