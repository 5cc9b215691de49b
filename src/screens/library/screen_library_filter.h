#pragma once

#include "setup/tags/tag_filter.h"

class ScreenLibraryModel;

/// Decides which tiles of the library are hidden.
struct ScreenLibraryFilter {
    bool hidesDuplicates = false;
    bool hidesFullSetups = false; ///< only packages are shown then
    bool hidesDefaultPages = false;
    TagFilter tags = {};

    bool isActive() const { return hidesDuplicates || hidesFullSetups || hidesDefaultPages || tags.enabled; }
    /// True if the row is hidden or doesn't exist.
    bool hides(const ScreenLibraryModel& model, int row) const;

    bool operator==(const ScreenLibraryFilter&) const = default;
};
