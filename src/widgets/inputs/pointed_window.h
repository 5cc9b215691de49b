#pragma once

class wxWindow;

namespace qwx {

/// Has the program notice from now on to which window the user moves the pointer.
void watchPointer();

/// Whether the user has moved the pointer to this window, to turn the wheel there. A form that scrolls brings
/// other controls under a pointer at rest, and they must leave the wheel to the form.
bool isPointedAt(const wxWindow& window);

} // namespace qwx
