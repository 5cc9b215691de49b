#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

// Makers who don't want their frames read hand out their DBC text scrambled, inside a store's file. It keeps
// the text from a glance, and is no cipher.

/// The text in the bytes of such a file; nothing for any other.
std::optional<std::string> readProtectedCanFile(std::string_view bytes);
/// Throws a quor::Exception when the file can't be written.
void writeProtectedCanFile(const quor::String& path, std::string_view dbcText);
