#pragma once

#include "framework/base/string.h"

namespace quor {

struct QuickLook {
    bool isAnswered = false;
    bool finds = false; ///< a file or a folder
    bool findsFolder = false;
    bool findsReadOnlyFile = false;
};

/// What the system tells of a path within two seconds, in which most disks wake up. Where a network has gone,
/// everybody else who asks waits for minutes.
QuickLook lookQuickly(const String& path);

} // namespace quor
