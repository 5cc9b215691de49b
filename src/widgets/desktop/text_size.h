#pragma once

#include <functional>

class wxWindow;

namespace qwx::gtk {

/// Calls back whenever the texts of a window have got another size from the desktop.
void whenTextSizeChanges(std::function<void()> changed);
/// By how much the desktop enlarges all texts.
int textScalePercent();
/// What is hidden would measure its texts as they were until it is painted, and a field would place its text
/// as if it were.
void updateTextScale(wxWindow& window);

} // namespace qwx::gtk
