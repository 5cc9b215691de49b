#pragma once

#include <wx/image.h>

#include "framework/base/colour.h"

class ValueInterface;

/// How a picture is fitted into another size: it is scaled from its top left corner, then moved. A resized
/// graphic stores these values, so that it can be made again from its source.
struct GraphicResizeParams {
    bool autoFit = true;    ///< the scales are computed; `scaleX` and `scaleY` are ignored
    bool keepAspect = true; ///< both axes have the same scale; `scaleY` is ignored
    double scaleX = 1;
    double scaleY = 1;
    double offsetX = 0; ///< in pixels of the result
    double offsetY = 0;
    quor::ColourRgba colour; ///< of the background
    bool transparent = true; ///< the background has no opacity
    int targetWidth = 0;     ///< 0 if the result is as large as the scaled source
    int targetHeight = 0;

    bool operator==(const GraphicResizeParams&) const = default;

    /// Returns the resized picture, with an alpha channel. If the source is invalid, the result shows only
    /// the background.
    wxImage apply(const wxImage& source) const;

    void saveTo(ValueInterface& item) const;
    static GraphicResizeParams readFrom(const ValueInterface& item);
};

/// Returns a length in pixels times a factor, rounded. A length above 0 never becomes 0.
int scaleLength(int length, double factor);
/// Scales both sides of a picture by a factor.
wxImage scalePicture(const wxImage& source, double factor);

/// Turns a picture clockwise about a point. The result has the same size and a transparent background.
wxImage rotateBitmap(const wxImage& source, double degrees, double centreX, double centreY);
/// Turns a picture clockwise about its centre with a Mitchell filter. This is slower than `rotateBitmap`, but
/// doesn't break thin lines.
wxImage rotateBitmapSmoothly(const wxImage& source, double degrees);
