#pragma once

#include "framework/base/string.h"

namespace quor {

/// Returns the folder in which the user has last opened or saved a file of some kind, such as "last_setup".
/// If it doesn't exist, returns the given folder in the program's documents.
String getLastFolder(const String& kind, const String& defaultSubFolder);
void setLastFolder(const String& kind, const String& folder);

} // namespace quor
