#pragma once

#include "framework/base/string.h"

namespace quor {

struct QuickLook {
    bool isAnswered = false;
    bool finds = false; ///< true for a file or a folder
    bool findsFolder = false;
    bool findsReadOnlyFile = false;
};

/// Finds out what there is at a path. This takes long if a disk has to wake up, or a network is gone.
QuickLook look(const String& path);
/// Like `look`, but returns after two seconds at the latest. `isAnswered` is false if that wasn't enough.
QuickLook lookQuickly(const String& path);

} // namespace quor
