#pragma once

#include <wx/image.h>

#include "framework/base/colour.h"

class ValueInterface;

/// How a picture is fitted into another size: it is scaled from its top left corner, then moved. A graphic
/// that was made so keeps these values, to be made again from its source.
struct GraphicResizeParams {
    bool autoFit = true;    ///< the scales follow from the sizes
    bool keepAspect = true; ///< one scale for both axes: the smaller one that fits, or else `scaleX`
    double scaleX = 1;
    double scaleY = 1;
    double offsetX = 0; ///< in pixels of the result
    double offsetY = 0;
    quor::ColourRgba colour; ///< of the background
    bool transparent = true; ///< the background has no opacity, and the picture's edge fades into it
    int targetWidth = 0;
    int targetHeight = 0;

    bool operator==(const GraphicResizeParams&) const = default;

    /// The result has an alpha channel, and is invalid without a target size. An invalid source leaves only
    /// the background.
    wxImage apply(const wxImage& source) const;

    void saveTo(ValueInterface& item) const;
    static GraphicResizeParams readFrom(const ValueInterface& item);
};

/// A length in pixels times a factor, rounded. What could be seen keeps a pixel.
int scaleLength(int length, double factor);
/// The whole picture with both sides scaled so. Invalid for an invalid one.
wxImage scalePicture(const wxImage& source, double factor);

/// The picture turned clockwise about a point, in the same size and on a transparent ground. Invalid for an
/// invalid one.
wxImage rotateBitmap(const wxImage& source, double degrees, double centreX, double centreY);
/// The same about its middle and through a Mitchell filter, which is slower and leaves thin lines whole.
wxImage rotateBitmapSmoothly(const wxImage& source, double degrees);
