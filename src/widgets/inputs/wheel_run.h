#pragma once

class wxWindow;

namespace qwx {

/// Has the program notice from now on where the wheel is turned.
void watchWheel();

/// Whether the user has moved the pointer to this window, or one in it, to turn the wheel there. A form that
/// scrolls brings other controls under a pointer at rest, and they must leave the wheel to the form.
bool isPointedAtForWheel(const wxWindow& window);

} // namespace qwx
