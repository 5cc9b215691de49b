#pragma once

#include <functional>

class wxWindow;

namespace qwx::gtk {

/// Calls back whenever the texts of a window have got another size from the desktop.
void whenTextSizeChanges(std::function<void()> changed);
/// By how much the desktop enlarges all texts.
int textScalePercent();
/// What is hidden would go on to measure its texts as they were, until it is painted.
void updateTextScale(wxWindow& window);

} // namespace qwx::gtk
