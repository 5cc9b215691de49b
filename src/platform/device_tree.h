#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

/// What the kernel tells of devices in their folders, which everybody may read.
namespace platform {

inline constexpr const char* deviceTreeRoot = "/sys";

/// What a USB device says of itself. Texts that it hasn't are empty.
struct UsbIdentity {
    std::uint16_t vendorId = 0;
    std::uint16_t productId = 0;
    std::string manufacturer = {};
    std::string product = {};
    std::string serialNumber = {};
};

/// Of the USB device that a folder stands for or lies in.
std::optional<UsbIdentity> usbIdentityAt(const std::filesystem::path& deviceFolder);
/// Empty without a driver.
std::string driverNameAt(const std::filesystem::path& deviceFolder);
/// The order in which the kernel gives names: "can9" before "can10".
bool isEarlierDeviceName(const std::string& left, const std::string& right);

} // namespace platform
