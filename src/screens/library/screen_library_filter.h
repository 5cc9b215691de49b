#pragma once

#include "setup/tags/tag_filter.h"

class ScreenLibraryModel;

/// Which tiles of the library are left out.
struct ScreenLibraryFilter {
    bool hidesDuplicates = false;
    bool hidesFullSetups = false; ///< so that only packages are seen
    bool hidesDefaultPages = false;
    TagFilter tags = {};

    bool isActive() const { return hidesDuplicates || hidesFullSetups || hidesDefaultPages || tags.enabled; }
    /// True for a row that doesn't exist.
    bool hides(const ScreenLibraryModel& model, int row) const;

    bool operator==(const ScreenLibraryFilter&) const = default;
};
