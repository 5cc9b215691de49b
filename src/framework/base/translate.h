#pragma once

#include "framework/base/string.h"

namespace quor {

/// The hook through which every text passes that a user may read.
String translate(const String& text);

} // namespace quor
