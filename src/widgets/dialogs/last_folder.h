#pragma once

#include "framework/base/string.h"

namespace quor {

/// Where the user last opened or saved a file of some kind, such as "last_setup". If there is no such folder
/// (any more), it is the given one in the program's documents, which is made when missing.
String getLastFolder(const String& kind, const String& defaultSubFolder);
void setLastFolder(const String& kind, const String& folder);

} // namespace quor
