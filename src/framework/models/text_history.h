#pragma once

#include "framework/base/string.h"
#include "framework/base/string_list.h"

namespace quor {

class SettingsProperty;

// These functions keep the texts that the user last entered in a field, in one setting. A text with a
// semicolon is read back as several texts.

/// Returns the texts, the latest first.
StringList readStringList(const SettingsProperty& property);
/// Puts the text in front; only the ten latest are kept, each once.
void addHistoryEntry(SettingsProperty& property, const String& entry);

} // namespace quor
