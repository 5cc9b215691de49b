#pragma once

#include <functional>
#include <optional>

#include "framework/base/string_list.h"

namespace quor {

struct FolderScanOptions {
    bool isRecursive = false;
    /// Called for each entry. If it returns false, the scan ends at once.
    std::function<bool()> onEntry;
    /// Called with a message for each folder that can't be read.
    std::function<void(const String& message)> onError;
};

/// Returns the full paths of all files in a folder, sorted by name, followed by those of its sub-folders.
/// Returns nothing if a folder is missing or the scan was ended. Thread-safe.
std::optional<StringList> scanFolder(const String& folder, const FolderScanOptions& options = {});
/// Like `scanFolder`, but returns only files whose name matches one of the patterns (see
/// `matchesAnyWildcard`).
std::optional<StringList> findFiles(const String& folder, const StringList& patterns,
                                    const FolderScanOptions& options = {});

} // namespace quor
