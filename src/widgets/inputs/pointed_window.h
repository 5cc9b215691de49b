#pragma once

class wxWindow;

namespace qwx {

/// Starts to observe to which window the user moves the pointer.
void watchPointer();

/// True if the user has moved the pointer to this window. Only then may the window use the wheel: while a
/// form scrolls, other controls come under the resting pointer, and must leave the wheel to the form.
bool isPointedAt(const wxWindow& window);

} // namespace qwx
