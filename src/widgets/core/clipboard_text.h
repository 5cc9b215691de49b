#pragma once

#include <optional>

#include "framework/base/string.h"

namespace qwx {

/// Replaces what the clipboard holds.
void setClipboardText(const quor::String& text);
/// Nothing when the clipboard holds no text.
std::optional<quor::String> clipboardText();

} // namespace qwx
