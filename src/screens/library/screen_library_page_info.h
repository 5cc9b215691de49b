#pragma once

#include <cstdint>
#include <string>

#include "framework/base/string.h"

class ScreenPage;

namespace quor {
class Archive;
}

/// What the library knows of a page without opening its setup.
struct ScreenLibraryPageInfo {
    uint16_t page = 0;          ///< 0 stands for all screens
    std::string imageHash = {}; ///< the key of its picture in the disk cache; empty without one
    quor::String name = {};
    quor::String comment = {};
    quor::String tags = {}; ///< with semicolons between them
    bool isFavourite = false;
    bool isUsed = false;
    bool isDefault = false; ///< nobody has made anything of it
    bool hasEvents = false;
    bool isEnabled = true;

    /// As the page is now. The only page of a file is called like the file, unless it has a name.
    static ScreenLibraryPageInfo of(const ScreenPage& page);

    void serialize(quor::Archive& archive);
    bool operator==(const ScreenLibraryPageInfo&) const = default;
};
