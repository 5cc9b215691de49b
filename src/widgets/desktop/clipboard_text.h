#pragma once

#include <functional>
#include <optional>

#include "framework/base/string.h"

namespace qwx {

/// Replaces what the clipboard holds.
void setClipboardText(const quor::String& text);
/// Nothing when the clipboard holds no text. Throws a quor::Exception when the program that has filled it
/// doesn't answer.
std::optional<quor::String> clipboardText();
/// The same for those who can't wait for a program that may hang: calls back once the text is there, and
/// never without one.
void requestClipboardText(std::function<void(const quor::String& text)> received);

} // namespace qwx
