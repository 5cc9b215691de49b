#pragma once

#include <functional>

namespace qwx::gtk {

/// Calls back whenever the texts of a window have got another size from the desktop.
void whenTextSizeChanges(std::function<void()> changed);
/// By how much the desktop enlarges all texts.
int textScalePercent();

} // namespace qwx::gtk
