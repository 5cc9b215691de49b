#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

// Makers who don't want their frames read hand out their DBC text scrambled, inside a store's file. It keeps
// the text from a glance, and is no cipher.

/// The text; nothing for any other file, and for one that can't be read.
std::optional<std::string> readProtectedCanFile(const quor::String& path);
/// Throws a quor::Exception when the file can't be written.
void writeProtectedCanFile(const quor::String& path, std::string_view dbcText);
