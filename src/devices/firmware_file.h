#pragma once

#include <optional>
#include <string>
#include <vector>

#include "framework/base/string.h"
#include "setup/displaytypes/firmware_version.h"

namespace Display {

struct DriverInfo;

/// What the name of a firmware's file tells, as "JW-7_02V15.bin". Of a file that doesn't end in ".bin" only
/// the path is known.
struct FirmwareFileInfo {
    FirmwareFileInfo() = default;
    explicit FirmwareFileInfo(const quor::String& path);

    /// Of two versions with the same numbers, that with an "X" between them is the newer one. Any version is
    /// newer than none.
    bool isNewerThan(const FirmwareFileInfo& other) const;

    std::string name; ///< in the ANSI code page
    std::optional<FirmwareVersion> version;
    quor::String path;
};

/// Where the user keeps firmware, among the program's documents. It is made when it is missing.
quor::String firmwareFolder();
/// The files there that are named as a model's firmware, the newest first.
std::vector<FirmwareFileInfo> listFirmwareFiles(const DriverInfo& model);
/// Throws an Error for a file that can't be read, and for one that can't be firmware.
std::string readFirmwareFile(const quor::String& path);

} // namespace Display
