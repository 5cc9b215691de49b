#pragma once

#include <wx/colour.h>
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

/// A colour by hue in degrees, and saturation and value from 0 to 1. Greys have hue 0.
struct HsvColour {
    double hue = 0;
    double saturation = 0;
    double value = 0;
};

HsvColour rgbToHsv(const wxColour& colour);
/// Returns an opaque colour. Hues beyond 360 start again at 0.
wxColour hsvToRgb(const HsvColour& colour);

/// Returns the first colour for share 0, the second for share 1, and a mixture in between.
wxColour mixColours(const wxColour& first, const wxColour& second, double share);
/// Returns black or white, whichever is easier to read on a background.
wxColour readableColourOn(const wxColour& fill);

} // namespace qwx
