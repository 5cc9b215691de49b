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
    quor::String tags = {}; ///< separated by semicolons
    bool isFavourite = false;
    bool isUsed = false;
    bool isDefault = false; ///< the page is unused: see `ScreenPage::isUnused`
    bool hasEvents = false;
    bool isEnabled = true;

    /// Describes a page. If a file has a single page without a name, the page is named like the file.
    static ScreenLibraryPageInfo of(const ScreenPage& page);

    void serialize(quor::Archive& archive);
    bool operator==(const ScreenLibraryPageInfo&) const = default;
};
