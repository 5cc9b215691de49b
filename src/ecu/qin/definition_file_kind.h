#pragma once

#include "framework/base/string.h"

namespace quorcom {

// These recognise the kinds of definition files other than QIN archives, by the extension of the file's name.
// Case is ignored.

bool isA2lFile(const quor::String& path);
bool isEcuDefinitionFile(const quor::String& path);

} // namespace quorcom
