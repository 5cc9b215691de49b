#pragma once

class wxWindow;

namespace qwx {

/// Starts to observe to which window the user moves the pointer.
void watchPointer();

/// True if the user has moved the pointer to this window. A window that was only scrolled under the pointer
/// must leave the wheel to the form.
bool isPointedAt(const wxWindow& window);

} // namespace qwx
