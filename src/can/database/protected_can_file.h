#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

// A protected CAN file contains a scrambled DBC text, in the file format of setups. Manufacturers use it to
// hide the layout of their frames. The scrambling isn't a real encryption.

/// Returns the DBC text in the bytes of a protected file; empty for any other file.
std::optional<std::string> readProtectedCanFile(std::string_view bytes);
/// Writes a protected file. Throws a quor::Exception if that fails.
void writeProtectedCanFile(const quor::String& path, std::string_view dbcText);
