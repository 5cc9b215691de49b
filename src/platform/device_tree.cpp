#include "platform/device_tree.h"

#include <cstdlib>
#include <fstream>

namespace platform {

namespace {

std::string deviceAttribute(const std::filesystem::path& folder, const char* name) {
    std::string text;
    std::getline(std::ifstream(folder / name), text);
    return text;
}

std::uint16_t hexDeviceAttribute(const std::filesystem::path& folder, const char* name) {
    return std::uint16_t(std::strtoul(deviceAttribute(folder, name).c_str(), nullptr, 16));
}

} // namespace

std::optional<UsbIdentity> usbIdentityAt(const std::filesystem::path& deviceFolder) {
    std::error_code error;
    for (auto folder = std::filesystem::canonical(deviceFolder, error); folder.has_relative_path();
         folder = folder.parent_path()) {
        if (!std::filesystem::exists(folder / "idVendor", error)) continue;
        return UsbIdentity{hexDeviceAttribute(folder, "idVendor"), hexDeviceAttribute(folder, "idProduct"),
                           deviceAttribute(folder, "manufacturer"), deviceAttribute(folder, "product"),
                           deviceAttribute(folder, "serial")};
    }
    return std::nullopt;
}

std::string driverNameAt(const std::filesystem::path& deviceFolder) {
    std::error_code error;
    return std::filesystem::read_symlink(deviceFolder / "driver", error).filename();
}

bool isEarlierDeviceName(const std::string& left, const std::string& right) {
    return left.size() != right.size() ? left.size() < right.size() : left < right;
}

} // namespace platform
