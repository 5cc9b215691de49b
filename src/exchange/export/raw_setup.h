#pragma once

#include <string>

#include "framework/base/string.h"

struct ExportedSetup;

/// Writes an image as the package that other tools upload. Throws a quor::Exception when that fails.
void saveRawSetup(const ExportedSetup& exported, const quor::String& path);
/// The image out of such a package's file, or out of one that is an image itself. Throws a quor::Exception
/// for any other file.
std::string readRawSetup(const std::string& file);
