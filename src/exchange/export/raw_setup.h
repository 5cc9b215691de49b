#pragma once

#include "framework/base/string.h"

struct ExportedSetup;

/// Writes an image as the package that other tools upload. Throws a quor::Exception when that fails.
void saveRawSetup(const ExportedSetup& exported, const quor::String& path);
