#pragma once

#include <wx/bitmap.h>

class wxDC;
class wxWindow;

namespace qwx {

/// What the user sees in a window, even where other windows cover it: its client area with all children.
wxBitmap renderWindowToBitmap(wxWindow& window);
void renderWindowToDC(wxWindow& window, wxDC& dc);
void copyWindowImageToClipboard(wxWindow& window);

} // namespace qwx
