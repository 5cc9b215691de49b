#include "devices/driver_info.h"

#include <algorithm>
#include <iterator>

#include "framework/base/translate.h"
#include "setup/store/ids.h"

namespace Display {

namespace {

constexpr uint16_t vendor = 0x3F8A;
constexpr uint16_t legacyVendor = 0x03EB;

constexpr auto No = Support::No;
constexpr auto Yes = Support::Yes;
constexpr auto Reported = Support::AsReported;

constexpr DriverInfo models[] = {
    {"Legacy Display", legacyVendor, 0x6119, DISPLAY_UNKNOWN, Brand::Standard, No, No, No, No, Yes, No},
    {"JW24", vendor, 0x0001, DISPLAY_JW24, Brand::Standard, No, No, No, No, No, No},
    {"JW25", vendor, 0x0002, DISPLAY_JW25, Brand::Standard, No, No, No, No, No, No},
    {"MVK4v2", vendor, 0x0014, DISPLAY_MVK4, Brand::Standard, Yes, No, No, No, Yes, No},
    {"MVK4", vendor, 0x000B, DISPLAY_MVK4, Brand::Standard, No, No, No, No, Yes, No},
    {"MVK4 FZ", vendor, 0x0019, DISPLAY_MVK4, Brand::Standard, Yes, Yes, Yes, Reported, Yes, Yes},
    {"JW34", vendor, 0x001A, DISPLAY_JW34, Brand::Standard, Yes, Yes, Yes, Reported, Yes, Yes},
    {"JW35", vendor, 0x0015, DISPLAY_JW35, Brand::Standard, Yes, Yes, Yes, Reported, No, Yes},
    {"MVK4v3", vendor, 0x001F, DISPLAY_MVK4, Brand::Standard, Yes, Yes, Yes, Reported, Yes, Yes},
    {"MVK35", vendor, 0x0032, DISPLAY_MVK35, Brand::Standard, Yes, Yes, No, No, Yes, Yes},
    {"MVK35_L", vendor, 0x0033, DISPLAY_MVK35_L, Brand::Standard, Yes, Yes, No, No, Yes, Yes},
    {"Pellow JW1", vendor, 0x0023, DISPLAY_PELLOW_JW1, Brand::Pellow, Yes, Yes, No, No, No, No},
    {"JW32", vendor, 0x0024, DISPLAY_JW32, Brand::Standard, Yes, Yes, Yes, Yes, Yes, Yes},
    {"QUOR Wheel", vendor, 0x0035, DISPLAY_QHW_43, Brand::Standard, Yes, Yes, Yes, Yes, Yes, Yes},
    {"Harvan Wheel", vendor, 0x0036, DISPLAY_QHW_43, Brand::Harvan, Yes, Yes, Yes, Yes, Yes, Yes},
    {"Harvan France Wheel", vendor, 0x0039, DISPLAY_HFRW_43, Brand::Harvan, Yes, Yes, Yes, Yes, Yes, Yes},
    {"OVX (Landscape)", vendor, 0x003B, DISPLAY_OVX_L, Brand::Orrin, Yes, Yes, No, Yes, Yes, Yes},
    {"OVX (Portrait)", vendor, 0x003C, DISPLAY_OVX_P, Brand::Orrin, Yes, Yes, No, Yes, Yes, Yes},
    {"JW6", vendor, 0x0037, DISPLAY_JW6, Brand::Standard, Yes, Yes, Yes, Yes, Yes, Yes},
    {"WZN700", vendor, 0x0038, DISPLAY_WZN_700, Brand::Orbitane, Yes, No, No, No, Yes, Yes},
    {"WZN510", vendor, 0x0000, DISPLAY_WZN_510, Brand::Orbitane, Yes, No, No, No, Yes, Yes},
    {"WZN700GT", vendor, 0x003A, DISPLAY_WZN_700GT, Brand::Orbitane, Yes, No, No, No, Yes, Yes},
    {"HVX1", vendor, 0x0027, DISPLAY_HVX1, Brand::Marnet, Yes, Yes, No, No, Yes, Yes},
    {"HVX2", vendor, 0x0030, DISPLAY_HVX2, Brand::Marnet, Yes, Yes, No, No, Yes, Yes},
    {"HKVX1", vendor, 0x0028, DISPLAY_HKVX1, Brand::Marnet, Yes, No, No, No, Yes, Yes},
    {"HKVX4", vendor, 0x0031, DISPLAY_HKVX4, Brand::Marnet, Yes, Yes, No, No, Yes, Yes},
    {"KLX JW-7", vendor, 0x001D, DISPLAY_KLX_JW7, Brand::Klx, Yes, Yes, No, No, No, No},
    {"KLX JW-7L", vendor, 0x001E, DISPLAY_KLX_JW7, Brand::Klx, Yes, Yes, Yes, Reported, No, Yes},
    {"KLX JW-5", vendor, 0x0020, DISPLAY_KLX_JW7, Brand::Klx, Yes, Yes, No, No, No, Yes},
    {"KLX JW-5L", vendor, 0x0021, DISPLAY_KLX_JW7, Brand::Klx, Yes, Yes, Yes, Reported, No, Yes},
    {"KLX JW-7v2", vendor, 0x0025, DISPLAY_KLX_JW7, Brand::Klx, Yes, Yes, No, No, No, Yes},
    {"KLX JW-7Lv2", vendor, 0x0026, DISPLAY_KLX_JW7, Brand::Klx, Yes, Yes, Yes, Reported, No, Yes},
    {"Ostrel UX5", vendor, 0x002C, DISPLAY_KLX_JW7, Brand::Ostrel, Yes, Yes, No, No, No, Yes},
    {"Ostrel UX5L", vendor, 0x002D, DISPLAY_KLX_JW7, Brand::Ostrel, Yes, Yes, Yes, Reported, No, Yes},
    {"Ostrel UX7", vendor, 0x002E, DISPLAY_KLX_JW7, Brand::Ostrel, Yes, Yes, No, No, No, Yes},
    {"Ostrel UX7L", vendor, 0x002F, DISPLAY_KLX_JW7, Brand::Ostrel, Yes, Yes, Yes, Reported, No, Yes},
};

constexpr DriverInfo noModel;

constexpr std::string_view klxFirmware[] = {"JW-", "JW7-"};
constexpr std::string_view klxApplets[] = {"JW-OBDII_Applet-", "JW7-OBDII_Applet-"};
constexpr std::string_view ostrelFirmware[] = {"UX-", "UX7-"};
constexpr std::string_view ostrelApplets[] = {"UX-OBDII_Applet-", "UX7-OBDII_Applet-"};

template <typename Key, typename Wanted>
const DriverInfo* findModel(Key key, const Wanted& wanted) {
    const auto found = std::ranges::find(models, wanted, key);
    return found == std::end(models) ? nullptr : found;
}

} // namespace

bool DriverInfo::acceptsFirmwareType(FirmwareType type) const {
    switch (type) {
        case FirmwareType::Display:
            return true;
        case FirmwareType::ObdiiApplet:
            return brand == Brand::Klx;
        case FirmwareType::ModelProcessor:
            return displayType == DISPLAY_JW6;
    }
    return false;
}

std::span<const std::string_view> DriverInfo::firmwarePrefixes() const {
    if (brand == Brand::Klx) return klxFirmware;
    if (brand == Brand::Ostrel) return ostrelFirmware;
    return {};
}

std::span<const std::string_view> DriverInfo::obdAppletPrefixes() const {
    if (brand == Brand::Klx) return klxApplets;
    if (brand == Brand::Ostrel) return ostrelApplets;
    return {};
}

quor::String DriverInfo::typeText() const {
    if (!isAvailable()) return {};
    return quor::translate(logger == Support::Yes ? "Display Logger" : "Display");
}

const DriverInfo& noDriverInfo() {
    return noModel;
}

const DriverInfo* findDriverInfoByName(std::string_view name) {
    return findModel(&DriverInfo::name, name);
}

const DriverInfo* findDriverInfoByDisplayType(uint16_t displayType) {
    return findModel(&DriverInfo::displayType, displayType);
}

const DriverInfo* findDriverInfoByDeviceCode(uint32_t code) {
    return findModel(&DriverInfo::deviceCode, code);
}

const DriverInfo* findDriverInfoByFirmware(std::string_view fileName) {
    // One model's name may begin with another's, so the longest match counts.
    const auto lengthTold = [&](const DriverInfo& model) {
        const size_t name = model.name.size();
        size_t length = fileName.starts_with(model.name) && fileName.substr(name).starts_with('_') ? name : 0;
        for (const std::string_view prefix : model.firmwarePrefixes())
            if (fileName.starts_with(prefix)) length = std::max(length, prefix.size());
        return length;
    };
    const auto found = std::ranges::max_element(models, {}, lengthTold);
    return lengthTold(*found) == 0 ? nullptr : found;
}

} // namespace Display
