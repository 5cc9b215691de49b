#pragma once

#include "framework/base/string.h"
#include "framework/base/string_list.h"

namespace quor {

class SettingsProperty;

// The texts that the user last typed somewhere, kept in one setting. A text with a semicolon comes back in
// parts.

/// The latest first.
StringList readStringList(const SettingsProperty& property);
/// Puts the text in front; only the ten latest are kept, each once.
void addHistoryEntry(SettingsProperty& property, const String& entry);

} // namespace quor
