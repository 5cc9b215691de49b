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
/// Opaque. Hues beyond 360 go round once more.
wxColour hsvToRgb(const HsvColour& colour);

/// The first colour where the share is 0, the second where it is 1.
wxColour mixColours(const wxColour& first, const wxColour& second, double share);
/// Black or white, whichever can be read on a fill.
wxColour readableColourOn(const wxColour& fill);

} // namespace qwx
