#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/base/string.h"

class ValueInterface;

// A locked setup may carry the file from which it was made, compressed and enciphered under a password. It
// stands on the first child of TID_EXPORT_TEMPLATE, the source item.

/// Writes the file and its digests. The password may be empty.
void embedSourceSetup(ValueInterface& sourceItem, std::string_view file, const quor::String& password);
/// The file as it was embedded; nothing for a wrong password. Throws a quor::Exception when there is none, or
/// when it is damaged.
std::optional<std::string> extractSourceSetup(const ValueInterface& sourceItem, const quor::String& password);
