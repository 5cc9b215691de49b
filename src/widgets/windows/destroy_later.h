#pragma once

class wxWindow;

namespace qwx {

/// Destroys a window after the present event, so that a window may call it in its own handlers. Does nothing
/// if the window is null, or has been destroyed by then. Only for the UI thread.
void destroyLater(wxWindow* window);

} // namespace qwx
