/*
 * Makes a stored range and segment size fit for drawing: `drawable` replaces an unusable size
 * through `fittedSegmentSize`, both count with `stepsIn`, and a range beyond repair becomes the
 * default scale.
 */
#include "gauges/types/bar_scale.h"

#include <algorithm>
#include <cmath>

ColourGradient::Range BarScale::ordered() const {
    return {std::min(start, end), std::max(start, end)};
}

ColourGradient::Range BarScale::rangeFor(const ColourGradient& gradient) const {
    if (gradient.isHorizontal()) return {gradient.start, gradient.end};
    return {start, end};
}

double BarScale::fittedSegmentSize() const {
    const double range = start == end ? 1 : std::abs(end - start);
    const double segments = stepsIn(range, segmentSize);
    if (!(segmentSize > 0) || segments > mostSegments) return range / mostSegments;
    // A range of 10 with a size of 8 has 1.25 segments, so the size becomes 5.
    return segments < 2 ? range * 0.5 : segmentSize;
}

BarScale BarScale::drawable() const {
    // The difference also isn't finite if two finite ends lie too far apart.
    if (!std::isfinite(end - start)) return {};
    BarScale usable = *this;
    // Fewer than two segments are allowed, since the user may want them.
    if (!(segmentSize > 0) || std::isinf(segmentSize) ||
        stepsIn(std::abs(end - start), segmentSize) > mostSegments)
        usable.segmentSize = fittedSegmentSize();
    return std::isnormal(usable.segmentSize) ? usable : BarScale();
}

double stepsIn(double distance, double step) {
    const double steps = distance / step, whole = std::round(steps);
    return std::abs(steps - whole) < 1e-6 ? whole : steps;
}

int truncateToPixels(double length) {
    // Converting NaN to an integer is undefined, so it is caught before the cast.
    return std::isnan(length) ? 0 : static_cast<int>(std::clamp<double>(length, INT16_MIN, INT16_MAX));
}
