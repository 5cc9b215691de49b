#pragma once

#include "framework/base/string.h"

namespace quor {

struct QuickLook {
    bool isAnswered = false;
    bool finds = false; ///< a file or a folder
    bool findsFolder = false;
    bool findsReadOnlyFile = false;
};

/// What the system tells of a path. Where a disk has to wake up, or a network has gone, that takes long.
QuickLook look(const String& path);
/// The same for those who can go on without it: unanswered after two seconds.
QuickLook lookQuickly(const String& path);

} // namespace quor
