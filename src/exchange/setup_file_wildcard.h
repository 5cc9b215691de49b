#pragma once

#include <cstdint>

#include "framework/base/string.h"

/// The purpose of a dialog for setup files.
enum class BrowseSetupMode : uint8_t {
    OpenSetup,
    OpenSetupOrRaw, ///< also lists setups that were exported as raw files
    SaveSetup,
    OpenSetupOrScreenPackage,
    ExportScreenPackage,
    SaveLockedSetup
};

constexpr bool isSaveMode(BrowseSetupMode mode) {
    return mode == BrowseSetupMode::SaveSetup || mode == BrowseSetupMode::ExportScreenPackage ||
           mode == BrowseSetupMode::SaveLockedSetup;
}

/// Returns the filters for a dialog: descriptions and patterns in turn, separated by "|". When saving, only
/// files for this type of display are listed.
quor::String setupFileWildcard(BrowseSetupMode mode, uint16_t displayType);
