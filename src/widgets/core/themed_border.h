#pragma once

class wxDC;
class wxRect;
class wxWindow;

namespace qwx {

/// The window style with the border that suits the theme: where the program's own theme is on, a style that
/// names no border gets a simple one.
long themedBorderStyle(long style);

/// Draws the border of an edit box: the desktop's own, or a simple frame where the program's own theme is on.
/// It tells whether the window is enabled, and the focus where the caller says so.
void drawThemedBorder(wxWindow& window, wxDC& dc, const wxRect& area, bool focused);

} // namespace qwx
