#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/device_tree.h"

namespace platform {

/// A USB device, for as long as it stays plugged in.
struct UsbDevice {
    std::uint8_t bus = 0;
    std::uint8_t address = 0; ///< another one after each restart
    UsbIdentity identity;
    std::string socket = {}; ///< where it is plugged in, as "1-4.2"
};

/// No device is opened for it, so it also lists those that the user may not use. Throws a
/// `std::system_error` on a machine without USB.
std::vector<UsbDevice> listUsbDevices();

/// An open USB device with bulk endpoints. One thread uses it at a time.
class UsbLink {
  public:
    /// Throws a `std::system_error`: with EACCES when the user may not use the device, with ENODEV when it is
    /// gone.
    static std::unique_ptr<UsbLink> open(const UsbDevice& device);
    virtual ~UsbLink() = default;

    /// Starts the device's first configuration anew, and takes its first interface. False when that is
    /// refused.
    virtual bool claim() = 0;

    struct Transfer {
        std::size_t count = 0; ///< of the bytes moved, also before a failure
        int error = 0;         ///< negative after a failure or a time-out
        std::string errorText = {};
        bool hasTimedOut = false;
    };
    /// How many bytes the endpoint moves at once. A reader whose buffer isn't a multiple of that may lose a
    /// packet.
    virtual std::size_t packetSize(std::uint8_t endpoint) const = 0;
    virtual Transfer read(std::uint8_t endpoint, std::span<std::uint8_t> buffer,
                          std::chrono::milliseconds timeout) = 0;
    virtual Transfer write(std::uint8_t endpoint, std::span<const std::uint8_t> bytes,
                           std::chrono::milliseconds timeout) = 0;
    virtual void clearHalt(std::uint8_t endpoint) = 0;
};

} // namespace platform
