#pragma once

#include <optional>

#include "framework/services/files.h"

namespace quor {

struct QuickLook {
    bool isAnswered = false;
    std::optional<FileInfo> file; ///< nothing where there is none

    bool findsFolder() const { return file && file->isDirectory; }
};

/// What the system tells of a path within half a second. Where a network has gone, everybody else who asks
/// waits for minutes.
QuickLook lookQuickly(const String& path);

} // namespace quor
