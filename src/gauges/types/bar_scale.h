#pragma once

#include "setup/sensors/colour_gradient.h"

/// The range of a bar's values, and how it is divided into segments.
struct BarScale {
    static constexpr int mostSegments = 5000;

    double start = 0; ///< the value of an empty bar
    double end = 10;
    double segmentSize = 1;

    /// Returns the ends of the range, the lower one first.
    ColourGradient::Range ordered() const;
    /// Returns the values over which a gradient is spread: the bar's range, or the gradient's own range if it
    /// runs across the bar.
    ColourGradient::Range rangeFor(const ColourGradient& gradient) const;
    /// Returns the size nearest to `segmentSize` that gives from 2 to `mostSegments` segments.
    double fittedSegmentSize() const;
    /// Returns a scale that can be drawn, since files may contain any numbers. Its ends are finite, and it
    /// hasn't too many segments. The start may still be above the end.
    BarScale drawable() const;
};

/// Converts a computed length to pixels: cuts off the fraction, and limits it to 16 bits. NaN becomes 0.
int truncateToPixels(double length);
