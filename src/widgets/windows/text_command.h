#pragma once

#include <optional>

namespace qwx {

/// The commands of the Edit menu that a text field can run by itself.
enum class TextCommand { Cut, Copy, Paste, Delete, SelectAll };

/// True if the focused text field can run the command now. Empty if no text field has the focus.
std::optional<bool> canRunInText(TextCommand command);
/// Runs the command in the focused text field. Returns false if there is none.
bool runInText(TextCommand command);

} // namespace qwx
