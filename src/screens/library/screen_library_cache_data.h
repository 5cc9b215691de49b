#pragma once

#include <vector>

#include <wx/gdicmn.h>

#include "screens/library/screen_library_page_info.h"

/// All that the library needs to show the tiles of a file without opening it. The disk cache keeps it as XML.
struct ScreenLibraryCacheData {
    quor::String path = {};
    uint64_t modified = 0; ///< when the file was last written
    std::string hash = {}; ///< the SHA-1 of the file
    quor::String notes = {};
    wxSize screenSize = {};
    std::vector<ScreenLibraryPageInfo> pages = {}; ///< the pages that have a picture

    /// Throws a quor::Exception if the loaded screen size isn't positive.
    void serialize(quor::Archive& archive);
    // Both functions throw a quor::Exception if they fail.
    static ScreenLibraryCacheData load(const quor::String& file);
    void save(const quor::String& file) const;

    bool operator==(const ScreenLibraryCacheData&) const = default;
};
