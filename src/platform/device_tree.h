#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

/// Reads what the kernel knows of devices, from folders that every user may read.
namespace platform {

inline constexpr const char* deviceTreeRoot = "/sys";

/// How a USB device identifies itself. Missing texts are empty.
struct UsbIdentity {
    std::uint16_t vendorId = 0;
    std::uint16_t productId = 0;
    std::string manufacturer = {};
    std::string product = {};
    std::string serialNumber = {};
};

/// Returns the identity of the USB device to which this folder or one above it belongs.
std::optional<UsbIdentity> usbIdentityAt(const std::filesystem::path& deviceFolder);
/// Returns the name of the device's driver; empty if it has none.
std::string driverNameAt(const std::filesystem::path& deviceFolder);
/// True if the kernel gives the left name before the right one, such as "can9" before "can10".
bool isEarlierDeviceName(const std::string& left, const std::string& right);

} // namespace platform
