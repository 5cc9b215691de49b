#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "framework/base/string.h"

namespace Display {

/// The brand under which a model is sold.
enum class Brand : uint8_t { None, Standard, Marnet, Klx, Orbitane, Pellow, Ostrel, Harvan, Orrin };

enum class FirmwareType : uint8_t { Display, ObdiiApplet, ModelProcessor };

/// Tells if a model has a feature. `AsReported` means that this depends on what each display reports.
enum class Support : uint8_t { No, Yes, AsReported };

/// The facts about a model that are known before a display is connected. There is one constant record for
/// each model, whatever the link.
struct DriverInfo {
    std::string_view name;
    uint16_t vendorId = 0x3F8A; ///< the vendor of its USB device
    uint16_t productId = 0;
    uint16_t displayType = 0; ///< the type of its setups
    Brand brand = Brand::None;

    /// Besides the exported setup, the display can store the original one, to be downloaded later.
    Support keepsSourceSetup = Support::No;
    Support clock = Support::No;
    Support logger = Support::No;
    Support keepsTracks = Support::No;
    Support takesCards = Support::No;
    Support tellsVersion = Support::No; ///< the display reports the version of its firmware

    /// False only for `noDriverInfo`.
    bool isAvailable() const { return brand != Brand::None; }
    uint32_t deviceCode() const { return static_cast<uint32_t>(productId) << 16 | vendorId; }
    bool acceptsFirmwareType(FirmwareType type) const;
    bool sharesFirmwareWith(const DriverInfo& other) const {
        return brand == other.brand && displayType == other.displayType;
    }
    /// Returns how the names of the model's firmware files begin; empty if they begin with its own name.
    std::span<const std::string_view> firmwarePrefixes() const;
    std::span<const std::string_view> obdAppletPrefixes() const;

    /// "Display" or "Display Logger", in the user's language.
    quor::String typeText() const;
    const char* iconName() const { return isAvailable() ? "display.48x48" : "warning.48x48"; }
};

/// Returns the record that stands for no display.
const DriverInfo& noDriverInfo();

// These functions return the first model that fits, or null.

const DriverInfo* findDriverInfoByName(std::string_view name);
const DriverInfo* findDriverInfoByDisplayType(uint16_t displayType);
const DriverInfo* findDriverInfoByDeviceCode(uint32_t code);
/// Finds a model by the name of a firmware file.
const DriverInfo* findDriverInfoByFirmware(std::string_view fileName);

} // namespace Display
