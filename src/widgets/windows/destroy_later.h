#pragma once

class wxWindow;

namespace qwx {

/// Destroys a window once the running event is handled, so that a window may ask for it in its own handlers.
/// Does nothing for null, or when the window has gone by then. For the UI thread.
void destroyLater(wxWindow* window);

} // namespace qwx
