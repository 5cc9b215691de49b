#pragma once

#include <vector>

#include "setup/sensors/colour_gradient.h"

class wxRect;

/// Where a gradient lies on a shape: which numbers stand at which pixels of one axis.
struct GradientSpan {
    /// What a gauge knows of the shape that it fills.
    struct Geometry {
        ColourGradient::Range gaugeRange{0, 100};
        /// The numbers at both ends of the rectangle; the gauge's range while the two are equal.
        ColourGradient::Range drawnRange{0, 0};
        int x = 0; ///< the rectangle, in the display's coordinates of 16 bits
        int y = 0;
        int width = 0;
        int height = 0;
        bool isVertical = false; ///< the gauge grows upwards, not to the right
        bool invertsHorizontally = false;
        bool invertsVertically = false;
    };

    double startValue = 0; ///< the number at `startPixel`
    double endValue = 0;
    double rangeMinimum = 0; ///< the number at the gradient's position 0
    double rangeMaximum = 0;
    int startPixel = 0;
    int endPixel = 0;
    int firstPixel = 0; ///< of the stretch that is coloured; at first the lower one of start and end
    int lastPixel = 0;
    bool isVertical = false; ///< the pixels count along y

    /// Without a gradient the span runs as the gauge grows, over the gauge's range.
    static GradientSpan fillAxis(const Geometry& geometry, const ColourGradient* gradient = nullptr);

    /// The gradient's position at a pixel. It is 0 everywhere when the span or the range has no length.
    double positionAt(int pixel) const;
    quor::ColourRgba colourAt(const ColourGradient& gradient, int pixel) const {
        return gradient.colourAtPosition(positionAt(pixel));
    }
    /// The colours from the first to the last pixel; at least that of the first.
    std::vector<quor::ColourRgba> colours(const ColourGradient& gradient) const;
};

/// Where a gradient lies on a rectangle that has no scale of its own.
GradientSpan spanOver(const wxRect& rect, const ColourGradient& gradient);

/// One turn after the other.
ColourGradient::Direction combineDirection(ColourGradient::Direction direction,
                                           ColourGradient::Direction base);
