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

/// A USB device. This is valid only while the device stays plugged in.
struct UsbDevice {
    std::uint8_t bus = 0;
    std::uint8_t address = 0; ///< changes whenever the device restarts
    UsbIdentity identity;
    std::string socket = {}; ///< where the device is plugged in, such as "1-4.2"
};

/// Returns all USB devices, including those that the user may not use. Throws a `std::system_error` on a
/// machine without USB.
std::vector<UsbDevice> listUsbDevices();

/// An open USB device with bulk endpoints. Only one thread may use it at a time.
class UsbLink {
  public:
    /// Throws a `std::system_error`: EACCES if the user may not use the device, ENODEV if it is gone.
    static std::unique_ptr<UsbLink> open(const UsbDevice& device);
    virtual ~UsbLink() = default;

    /// Restarts the device's first configuration, and claims its first interface. Returns false if that is
    /// refused.
    virtual bool claim() = 0;

    struct Transfer {
        std::size_t count = 0; ///< how many bytes were transferred, even if the rest failed
        int error = 0;         ///< negative after a failure or a time-out
        std::string errorText = {};
        bool hasTimedOut = false;
    };
    /// Returns how many bytes the endpoint transfers at once. To read, use a buffer with a multiple of this
    /// size: otherwise a packet may be lost.
    virtual std::size_t packetSize(std::uint8_t endpoint) const = 0;
    virtual Transfer read(std::uint8_t endpoint, std::span<std::uint8_t> buffer,
                          std::chrono::milliseconds timeout) = 0;
    virtual Transfer write(std::uint8_t endpoint, std::span<const std::uint8_t> bytes,
                           std::chrono::milliseconds timeout) = 0;
    virtual void clearHalt(std::uint8_t endpoint) = 0;
};

} // namespace platform
