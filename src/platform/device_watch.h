#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "platform/volumes.h"

namespace platform {

struct UsbIds {
    std::uint16_t vendorId;
    std::uint16_t productId;
};

struct WatchedDevice {
    /// The kernel's name for the kind of device: "usb" for a whole USB device, "tty" for a serial line,
    /// "block" for a disk.
    std::string deviceClass;
    std::string path;          ///< the same when the device arrives and when it is removed
    std::optional<UsbIds> usb; ///< set for USB devices, and for devices that belong to one
};

struct DeviceChange {
    bool hasArrived;
    std::variant<WatchedDevice, Volume> subject;
};

/// Reports when devices and volumes arrive or are removed. One thread waits, and any other thread may stop
/// it.
class DeviceWatch {
  public:
    /// Throws a `std::system_error` when the system refuses.
    static std::unique_ptr<DeviceWatch> create();
    virtual ~DeviceWatch() = default;

    /// Returns why only volumes are watched; empty if devices are watched, too.
    virtual std::string deviceFailure() const = 0;
    /// Waits until something has changed. Returns nothing after `stop`.
    virtual std::vector<DeviceChange> wait() = 0;
    virtual void stop() = 0;
};

/// Returns the volumes that were removed, followed by those that have arrived.
std::vector<DeviceChange> volumeChanges(const std::vector<Volume>& before, const std::vector<Volume>& after);

} // namespace platform
