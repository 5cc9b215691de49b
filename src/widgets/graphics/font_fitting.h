#pragma once

#include <wx/font.h>

class wxDC;

namespace qwx {

/// The font in the largest size, of at least about four points, whose digits are no higher than so many
/// pixels.
wxFont fitFontToHeight(wxFont font, int height, wxDC& dc);

} // namespace qwx
