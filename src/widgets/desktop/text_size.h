#pragma once

#include <functional>

class wxWindow;

namespace qwx::gtk {

/// Calls back whenever the texts of a window have got another size from the desktop.
void whenTextSizeChanges(std::function<void()> changed);
/// By how much the desktop enlarges all texts.
int textScalePercent();
/// All that stands in a window measures its texts anew. What is hidden, or a part of a native control, would
/// keep their former size, and a field would place its text as if it had that.
void updateTextScale(wxWindow& window);

} // namespace qwx::gtk
