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
    /// The kernel's: "usb" for a whole USB device, "tty" for a serial line, "block" for a disk.
    std::string deviceClass;
    std::string path;          ///< the same when it comes and when it goes
    std::optional<UsbIds> usb; ///< of the USB device that it is or belongs to
};

struct DeviceChange {
    bool hasArrived;
    std::variant<WatchedDevice, Volume> subject;
};

/// Tells when devices and volumes come and go. One thread waits, any other may stop it.
class DeviceWatch {
  public:
    /// Throws a `std::system_error` when the system refuses.
    static std::unique_ptr<DeviceWatch> create();
    virtual ~DeviceWatch() = default;

    /// Why only volumes are watched; empty when devices are too.
    virtual std::string deviceFailure() const = 0;
    /// Returns once something has changed, and nothing after `stop`.
    virtual std::vector<DeviceChange> wait() = 0;
    virtual void stop() = 0;
};

/// What has gone, and then what has come.
std::vector<DeviceChange> volumeChanges(const std::vector<Volume>& before, const std::vector<Volume>& after);

} // namespace platform
