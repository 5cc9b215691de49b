#pragma once

#include <optional>
#include <string>
#include <vector>

#include "framework/base/string.h"
#include "setup/displaytypes/firmware_version.h"

namespace Display {

struct DriverInfo;

/// The parts of a firmware file's name, for example "JW-7_02V15.bin". If it doesn't end in ".bin", only the
/// path is set.
struct FirmwareFileInfo {
    FirmwareFileInfo() = default;
    explicit FirmwareFileInfo(const quor::String& path);

    /// True if this version is newer. Any version is newer than none.
    bool isNewerThan(const FirmwareFileInfo& other) const;

    std::string name; ///< in the ANSI code page
    std::optional<FirmwareVersion> version;
    quor::String path;
};

/// Returns the user's folder for firmware, in the program's documents. Creates it if it is missing.
quor::String firmwareFolder();
/// Returns the files in `firmwareFolder` with one of the model's `firmwarePrefixes`, the newest first.
std::vector<FirmwareFileInfo> listFirmwareFiles(const DriverInfo& model);
/// Reads a firmware file. Throws an Error if it can't be read, or can't be firmware.
std::string readFirmwareFile(const quor::String& path);

} // namespace Display
