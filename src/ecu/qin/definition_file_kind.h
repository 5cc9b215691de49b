#pragma once

#include "framework/base/string.h"

namespace quorcom {

// The files of definitions that are no QIN archives, told by their names in any case.

bool isA2lFile(const quor::String& path);
bool isEcuDefinitionFile(const quor::String& path);

} // namespace quorcom
