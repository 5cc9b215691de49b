#pragma once

#include <wx/image.h>

namespace qwx {

/// A colour by hue, saturation and lightness, each from 0 to 1. Greys have hue and saturation 0.
struct HslColour {
    double hue = 0;
    double saturation = 0;
    double lightness = 0;
};

HslColour rgbToHsl(wxImage::RGBValue colour);
wxImage::RGBValue hslToRgb(const HslColour& colour);

} // namespace qwx
