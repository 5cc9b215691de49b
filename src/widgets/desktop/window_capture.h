#pragma once

#include <wx/bitmap.h>

class wxDC;
class wxWindow;

namespace qwx {

/// Returns a picture of a window with all children, even if other windows cover it.
wxBitmap renderWindowToBitmap(wxWindow& window);
void renderWindowToDC(wxWindow& window, wxDC& dc);
void copyWindowImageToClipboard(wxWindow& window);

} // namespace qwx
