#pragma once

#include <functional>
#include <optional>

#include "framework/base/string_list.h"

namespace quor {

struct FolderScanOptions {
    /// Sub-folders too, each one once, however many links lead to it.
    bool isRecursive = false;
    /// Called for each entry. The scan ends at once when it answers false.
    std::function<bool()> onEntry;
    /// Gets a message, in the user's language, for each folder that can't be read.
    std::function<void(const String& message)> onError;
};

/// The files in a folder by their full paths, sorted by name; those of sub-folders follow. Nothing when a
/// folder is missing or the scan was ended. Any thread may scan.
std::optional<StringList> scanFolder(const String& folder, const FolderScanOptions& options = {});
/// Those of them whose names match a pattern (`matchesAnyWildcard`).
std::optional<StringList> findFiles(const String& folder, const StringList& patterns,
                                    const FolderScanOptions& options = {});

} // namespace quor
