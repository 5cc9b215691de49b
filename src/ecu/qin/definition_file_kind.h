#pragma once

#include "framework/base/string.h"

namespace quorcom {

// These recognise definition files that are no QIN archives by the extension of their name, ignoring case.

bool isA2lFile(const quor::String& path);
bool isEcuDefinitionFile(const quor::String& path);

} // namespace quorcom
