#pragma once

#include <wx/font.h>

class wxDC;

namespace qwx {

/// Returns the font in the largest size in which a line of digits is at most `height` pixels high.
wxFont fitFontToHeight(wxFont font, int height, wxDC& dc);

} // namespace qwx
