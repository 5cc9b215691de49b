#pragma once

class wxWindow;

namespace qwx {

/// Destroys a window after the present event, so that the window's own handlers may call this function. Does
/// nothing for null. Only for the UI thread.
void destroyLater(wxWindow* window);

} // namespace qwx
