#pragma once

#include "setup/sensors/colour_gradient.h"

/// The numbers that a bar spans, and how they are cut into segments.
struct BarScale {
    static constexpr int mostSegments = 5000;

    double start = 0; ///< at the empty end
    double end = 10;
    double segmentSize = 1;

    /// The lower end first.
    ColourGradient::Range ordered() const;
    /// The numbers that a gradient is laid over. One that runs across the bar shows all of its own.
    ColourGradient::Range rangeFor(const ColourGradient& gradient) const;
    /// The nearest size that makes from two to the most segments.
    double fittedSegmentSize() const;
    /// Files may hold anything. This one has finite ends, reversed or not, and not too many segments.
    BarScale drawable() const;
};

/// A computed length as pixels, cut towards zero and held within 16 bits. What is no number is 0.
int truncateToPixels(double length);
