#pragma once

#include <cstdint>

#include "framework/base/string.h"

/// What a dialog for setup files is for.
enum class BrowseSetupMode : uint8_t {
    OpenSetup,
    OpenSetupOrRaw, ///< also images as displays hold them
    SaveSetup,
    OpenSetupOrScreenPackage,
    ExportScreenPackage,
    SaveLockedSetup
};

constexpr bool isSaveMode(BrowseSetupMode mode) {
    return mode == BrowseSetupMode::SaveSetup || mode == BrowseSetupMode::ExportScreenPackage ||
           mode == BrowseSetupMode::SaveLockedSetup;
}

/// The filters of such a dialog: descriptions and patterns in turn, with "|" between them. For a type of
/// display they show its files alone.
quor::String setupFileWildcard(BrowseSetupMode mode, uint16_t displayType);
