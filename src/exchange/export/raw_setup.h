#pragma once

#include <string>

#include "framework/base/string.h"

struct ExportedSetup;

/// Writes an image as a package that other tools can upload. Throws a quor::Exception if that fails.
void saveRawSetup(const ExportedSetup& exported, const quor::String& path);
/// Returns the image in a file that `saveRawSetup` wrote, or the file itself if it is an image. Throws a
/// quor::Exception for any other file.
std::string readRawSetup(const std::string& file);
