#pragma once

#include "framework/base/string.h"

namespace quor {

/// Whether the system tells within half a second if there is such a path. Where a network has gone, everybody
/// who asks waits for minutes.
bool answersSoon(const String& path);

} // namespace quor
