#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "framework/base/string.h"

namespace Display {

/// Under whose name a model is sold.
enum class Brand : uint8_t { None, Standard, Marnet, Klx, Orbitane, Pellow, Ostrel, Harvan, Orrin };

enum class FirmwareType : uint8_t { Display, ObdiiApplet, ModelProcessor };

/// Whether a model can do something. Some models have to be asked, since it depends on what they report.
enum class Support : uint8_t { No, Yes, AsReported };

/// What is known of a model of display before any is connected. A model has one record for the life of the
/// program, on whatever link it is found.
struct DriverInfo {
    std::string_view name;
    uint16_t vendorId = 0x3F8A; ///< of its USB device
    uint16_t productId = 0;
    uint16_t displayType = 0; ///< that its setups are for
    Brand brand = Brand::None;

    Support keepsSourceSetup = Support::No; ///< beside the image, to be downloaded later
    Support clock = Support::No;
    Support logger = Support::No;
    Support keepsTracks = Support::No;
    Support takesCards = Support::No;
    Support tellsVersion = Support::No; ///< of its firmware

    /// False only for `noDriverInfo`.
    bool isAvailable() const { return brand != Brand::None; }
    /// The vendor in the low half, the product in the high one.
    uint32_t deviceCode() const { return static_cast<uint32_t>(productId) << 16 | vendorId; }
    bool acceptsFirmwareType(FirmwareType type) const;
    bool sharesFirmwareWith(const DriverInfo& other) const {
        return brand == other.brand && displayType == other.displayType;
    }
    /// What the names of files with its firmware begin with; empty where no name tells.
    std::span<const std::string_view> firmwarePrefixes() const;
    std::span<const std::string_view> obdAppletPrefixes() const;

    /// "Display" or "Display Logger", in the user's language.
    quor::String typeText() const;
    const char* iconName() const { return isAvailable() ? "display.48x48" : "warning.48x48"; }
};

/// Stands for no display.
const DriverInfo& noDriverInfo();

// The first that fits, or null.

const DriverInfo* findDriverInfoByName(std::string_view name);
const DriverInfo* findDriverInfoByDisplayType(uint16_t displayType);
const DriverInfo* findDriverInfoByDeviceCode(uint32_t code);
/// By the name of a file with firmware, which few models share.
const DriverInfo* findDriverInfoByFirmware(std::string_view fileName);

} // namespace Display
