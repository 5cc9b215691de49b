#pragma once

#include <optional>

namespace qwx {

/// What the Edit menu does with a text by itself.
enum class TextCommand { Cut, Copy, Paste, Delete, SelectAll };

/// Whether the text that has the focus can do it now. Nothing when no text has it.
std::optional<bool> canRunInText(TextCommand command);
/// False when no text has the focus.
bool runInText(TextCommand command);

} // namespace qwx
