#pragma once

#include "framework/base/string.h"

namespace quorcom {

// These functions only look at the file's extension, and ignore its case.

bool isA2lFile(const quor::String& path);
bool isEcuDefinitionFile(const quor::String& path);

} // namespace quorcom
