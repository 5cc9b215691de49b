/*
 * Computes the boundaries of the tacho's bars once, in the constructor, and maps values to x
 * positions between them. The stored scale is first made ascending with more than one segment,
 * because the formulas for widths and arc divide by the segment count minus one. `steppedX` and
 * `smoothX` then only read the finished boundaries.
 */
#include "gauges/types/bar_tacho_layout.h"

#include <algorithm>
#include <cmath>

namespace {

double segmentsOf(const BarScale& scale) {
    return stepsIn(scale.end - scale.start, scale.segmentSize);
}

BarScale scaleOfTacho(const BarScale& stored) {
    BarScale scale = stored.drawable();
    if (scale.start > scale.end) std::swap(scale.start, scale.end);
    if (scale.start == scale.end) ++scale.end;
    if (segmentsOf(scale) <= 1) scale.segmentSize = scale.fittedSegmentSize();
    return segmentsOf(scale) > 1 && std::isfinite(segmentsOf(scale)) ? scale : BarScale();
}

} // namespace

BarTachoLayout::BarTachoLayout(const BarScale& stored, wxSize size, bool isRectangular, int labelRoom)
    : drawn(scaleOfTacho(stored)), size(size), segments(segmentsOf(drawn)) {
    while (segments > 100) segments *= 0.5;
    const int count = wholeSegments() + (segments > wholeSegments() ? 1 : 0);
    for (int index = 0; index <= count; ++index) {
        const wxPoint bottom(boundaryX(index), size.y - (isRectangular ? labelRoom : arcOffset(index)));
        const wxPoint top(bottom.x, isRectangular ? 0 : bottom.y - arcHeight(index));
        edges.push_back(
            {bottom, top, index > wholeSegments() ? drawn.end : drawn.start + index * drawn.segmentSize});
    }
}

int BarTachoLayout::boundaryX(int index) const {
    // Each bar is wider than the one before by `growth`, so that the last of a whole number of
    // bars is twice as wide as the first. With 10 segments in 270 pixels, `growth` is 2 and the
    // widths go from 18 to 36.
    const double growth = 2.0 * size.x / (3 * segments * (segments - 1));
    return std::min(truncateToPixels((index - 1) * index * growth * 0.5 + (segments - 1) * index * growth),
                    size.x - 1);
}

// The bottoms rise quickly at first and level off at three fifths of the height: in 100 pixels,
// from 0 to 60.
int BarTachoLayout::arcOffset(int index) const {
    const int highest = 3 * size.y / 5;
    if (index > wholeSegments()) return highest;
    const double curve = 6.0 * size.y / (5 * segments * (segments - 1));
    const double rest = segments - index;
    return truncateToPixels(highest - (rest - 1) * rest * 0.5 * curve);
}

int BarTachoLayout::arcHeight(int index) const {
    const double share = index > wholeSegments() ? 1 : index / segments;
    return truncateToPixels(std::round(share * (4 * size.y) / 25 + 6.0 * size.y / 25));
}

int BarTachoLayout::steppedX(double value) const {
    const int index = truncateToPixels(stepsIn(value - drawn.start, drawn.segmentSize));
    return edges[std::clamp(index, 0, barCount())].bottom.x;
}

int BarTachoLayout::smoothX(double value) const {
    const double reached = stepsIn(value - drawn.start, drawn.segmentSize);
    if (!(reached > 0)) return 0;
    if (reached >= barCount()) return size.x;
    const int index = static_cast<int>(reached);
    const Boundary& left = edges[index];
    const Boundary& right = edges[index + 1];
    // A partial last bar covers fewer values than the others. From 0 to 10 in segments of 4, the
    // value 9 lies halfway through the bar from 8 to 10.
    const double fraction =
        reached > wholeSegments() ? (value - left.value) / (right.value - left.value) : reached - index;
    return std::min(truncateToPixels(left.bottom.x + (right.bottom.x - left.bottom.x) * fraction),
                    size.x - 1);
}
