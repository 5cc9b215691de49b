#pragma once

#include <functional>
#include <optional>

#include "framework/base/string.h"

namespace qwx {

/// Replaces the contents of the clipboard.
void setClipboardText(const quor::String& text);
/// Returns the clipboard's text, or nothing if it holds none. Throws a quor::Exception when the program that
/// has filled the clipboard doesn't answer.
std::optional<quor::String> clipboardText();
/// Reads the clipboard's text without waiting. Calls back once the text is there, and never if there is none.
void requestClipboardText(std::function<void(const quor::String& text)> received);

} // namespace qwx
