#pragma once

#include <vector>

#include "setup/sensors/colour_gradient.h"

class wxRect;

/// Relates a shape's pixels along one axis to the numbers of a gradient's range.
struct GradientSpan {
    /// The shape that a gauge fills, and the numbers that belong to it.
    struct Geometry {
        ColourGradient::Range gaugeRange{0, 100};
        /// The numbers at both ends of the shape. If they are equal, the gauge's range is used instead.
        ColourGradient::Range drawnRange{0, 0};
        int x = 0; ///< the bounds, in the 16-bit coordinates of the display
        int y = 0;
        int width = 0;
        int height = 0;
        bool isVertical = false; ///< true if the gauge grows upwards, false if it grows to the right
        bool invertsHorizontally = false;
        bool invertsVertically = false;
    };

    double startValue = 0; ///< the number at `startPixel`
    double endValue = 0;
    double rangeMinimum = 0; ///< the number at the gradient's position 0
    double rangeMaximum = 0;
    int startPixel = 0;
    int endPixel = 0;
    int firstPixel = 0; ///< the lower one of `startPixel` and `endPixel`
    int lastPixel = 0;
    bool isVertical = false; ///< true if the pixels are counted along y

    /// Returns the span for the fill of a gauge. Without a gradient, it covers the gauge's range in the
    /// direction in which the gauge grows.
    static GradientSpan fillAxis(const Geometry& geometry, const ColourGradient* gradient = nullptr);

    /// Returns the gradient's position at a pixel.
    double positionAt(int pixel) const;
    quor::ColourRgba colourAt(const ColourGradient& gradient, int pixel) const {
        return gradient.colourAtPosition(positionAt(pixel));
    }
    /// Returns the colours from the first to the last pixel, and at least one.
    std::vector<quor::ColourRgba> colours(const ColourGradient& gradient) const;
};

/// Returns the span of a gradient over a rectangle, whose ends stand for the numbers 0 and 100.
GradientSpan spanOver(const wxRect& rect, const ColourGradient& gradient);

/// Adds the angles of two directions: `Turned90` and `Turned180` make `Turned270`.
ColourGradient::Direction combineDirection(ColourGradient::Direction direction,
                                           ColourGradient::Direction base);
