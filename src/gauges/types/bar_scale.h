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
    /// Returns the range of values over which a gradient is spread.
    ColourGradient::Range rangeFor(const ColourGradient& gradient) const;
    /// Returns the size nearest to `segmentSize` that gives from 2 to `mostSegments` segments.
    double fittedSegmentSize() const;
    /// Returns a scale that can be drawn, with finite ends and not too many segments. The start may still be
    /// above the end.
    BarScale drawable() const;
};

/// Returns how many steps make a distance. A number that is whole but for rounding errors becomes whole: 1.2
/// has 12 steps of 0.1.
double stepsIn(double distance, double step);

/// Cuts off the fraction of a length, and limits the result to 16 bits.
int truncateToPixels(double length);
