/*
 * Computes the shape of a straight bar in pixels and paints it. `LinearBar` derives the outline,
 * the filled stretch and the separators from the bounds, the scale and the mode flags.
 * `BarGaugePainter` paints the whole shape once per part, clipped to the filled stretch or to what
 * lies beside it, and then draws the lines on top. It works with the origin at zero and changes
 * the clip as it goes, so it saves both at the start and restores them in its destructor.
 */
#include "gauges/types/bar_gauge_painter.h"

#include <cmath>

#include "gauges/gauge_renderer.h"
#include "graphics/colours/gradient_span.h"

namespace {

/// Returns a part of the bar, from one coordinate along it to another. It is as wide as the bar.
wxRect stretchOfBar(const LinearBar& bar, int from, int to) {
    // `to` is the coordinate after the last pixel. If it lies before `from`, the size is negative,
    // which `wxRect::IsEmpty` counts as empty; the painter relies on this.
    return bar.isVertical ? wxRect(bar.bounds.x, from, bar.bounds.width, to - from)
                          : wxRect(from, bar.bounds.y, to - from, bar.bounds.height);
}

/// Returns the coordinates along the bar at which a rectangle begins and ends.
std::pair<int, int> endsAlongBar(const LinearBar& bar, const wxRect& rect) {
    return bar.isVertical ? std::pair(rect.y, rect.y + rect.height) : std::pair(rect.x, rect.x + rect.width);
}

} // namespace

bool LinearBar::isRounded() const {
    // Rounded corners apply to square bars alone, and the triangle and both fill modes take
    // precedence over them.
    return !isTriangular && cornerRadius != 0 && isSquare && !fillsFromCentre && !isSingleLine;
}

std::vector<wxPoint> LinearBar::outline() const {
    std::vector<wxPoint> points = unflippedOutline();
    for (wxPoint& point : points) {
        // Mirrors within the bounds. With x 10 and width 5 the right pixel is 14, so 10 becomes 14
        // and 11 becomes 13.
        if (flipX) point.x = bounds.GetRight() + bounds.x - point.x;
        if (flipY) point.y = bounds.GetBottom() + bounds.y - point.y;
    }
    return points;
}

// The points must follow each other around the shape. The first three are common to all polygons
// here, and the others close the side that remains.
std::vector<wxPoint> LinearBar::unflippedOutline() const {
    const wxPoint bottomLeft = bounds.GetBottomLeft();
    const wxPoint topRight = bounds.GetTopRight();
    const wxPoint second = isVertical ? bounds.GetTopLeft() : bounds.GetBottomRight();
    if (isTriangular) return {bottomLeft, second, topRight};
    // A rounded bar has no polygon; the painter uses the rounded rectangle functions for it
    // instead.
    if (isRounded()) return {};
    if (isSquare || fillsFromCentre)
        return {bottomLeft, second, topRight, isVertical ? bounds.GetBottomRight() : bounds.GetTopLeft()};

    const auto [x, y, width, height] = bounds;
    // The cut corner is half a segment long. A vertical bar of 100 pixels with a range of 10 and
    // segments of 1 gives 100 * 0.5 * 1 / 10 = 5 pixels, measured from the lower end.
    const double chamfer = (isVertical ? height : width) * 0.5 * scale.segmentSize / range();
    const wxPoint onSide = isVertical ? wxPoint(topRight.x, truncateToPixels(y + height - chamfer))
                                      : wxPoint(truncateToPixels(x + chamfer), y);
    const wxPoint onEnd = isVertical ? wxPoint(x + width / 2, bottomLeft.y) : wxPoint(x, y + height / 2);
    return {bottomLeft, second, topRight, onSide, onEnd, bottomLeft};
}

wxRect LinearBar::marker() const {
    const auto [low, high] = endsAlongBar(*this, bounds);
    // On an upright bar from y 0 to 100 with a scale from 0 to 10, the value 3 gives an offset of
    // 30 and a centre of 70. The marker then covers 68 to 72 and sticks out 3 pixels on both
    // sides.
    const int offset = std::abs(truncateToPixels((value - scale.start) * (high - low) / range()));
    const int centre = isVertical ? high - offset : low + offset;
    return stretchOfBar(*this, centre - 2, centre + 2).Inflate(isVertical ? wxSize(3, 0) : wxSize(0, 3));
}

wxRect LinearBar::filledPart() const {
    if (isSingleLine) return marker();
    // Pixel rows count downwards, so an upright bar that isn't flipped grows against the
    // coordinates.
    const bool isReversed = isVertical ? !flipY : flipX;
    const auto [low, high] = endsAlongBar(*this, bounds);
    const int anchor = isReversed ? high : low;
    // Negative for a reversed bar. With 100 pixels and 10 segments it is -10, so from the anchor
    // 100 three segments lead to pixel 70.
    const double pixelsPerSegment = (isReversed ? low - high : high - low) * scale.segmentSize / range();
    const auto pixelAt = [&](double segments) {
        return truncateToPixels(anchor + pixelsPerSegment * segments);
    };
    const auto stretch = [&](int from, int to) {
        return isReversed ? stretchOfBar(*this, to, from) : stretchOfBar(*this, from, to);
    };

    constexpr double farBeyondAnyBar = 1e9;
    // Keeps extreme values, even infinite ones, finite for the pixel arithmetic below.
    double segments =
        std::clamp(stepsIn(value - scale.start, scale.segmentSize), -farBeyondAnyBar, farBeyondAnyBar);
    // Without smoothing whole segments count, so 3.7 becomes 3. A rounded bar is filled up to the
    // exact position in any case.
    if (!isSmooth && !isRounded()) segments = std::trunc(segments);
    if (!fillsFromCentre) return stretch(anchor, pixelAt(segments));

    // The centre lies on a segment boundary: 10 segments give 5, and 5 segments give 2.
    const double centre = std::trunc(stepsIn(range() * 0.5, scale.segmentSize));
    // Makes up for the increment in the next line, so that a value at the start fills the whole
    // lower half.
    if (!isSmooth && value <= scale.start) --segments;
    // Below the centre, the segment that contains the value stays empty. With the centre at 5, the
    // value 3.5 fills from 4 to 5, and 4.5 fills nothing.
    if (!isSmooth && centre > segments && ++segments >= centre) return stretch(anchor, anchor);
    // Starting at the lower of the two lets one calculation serve values on both sides of the
    // centre.
    const double first = std::min(segments, centre);
    const int from = pixelAt(first);
    // If `from` was limited, the centre can't be computed from it.
    if (std::abs(from) >= INT16_MAX) return stretch(from, pixelAt(centre));
    return stretch(from, truncateToPixels(std::ceil(std::abs(segments - centre) * pixelsPerSegment) + from));
}

std::vector<LinearBar::Line> LinearBar::separators() const {
    std::vector<Line> lines;
    const double segments = stepsIn(scale.end - scale.start, scale.segmentSize);
    // The ends get no separator, since the outline runs there: 10 segments give 9 lines, and 2.5
    // segments give 2. The upper limit keeps a tiny segment size from producing a huge list.
    for (int count = 1; count < segments && count <= BarScale::mostSegments; ++count)
        lines.push_back(separatorAt(count * scale.segmentSize / range()));
    return lines;
}

LinearBar::Line LinearBar::separatorAt(double fraction) const {
    const auto [x, y, width, height] = bounds;
    const auto column = [this](int left) { return flipX ? bounds.x + bounds.GetRight() - left : left; };
    const auto row = [this](int top) { return flipY ? bounds.y + bounds.GetBottom() - top : top; };
    const double across = fraction * width + x;
    const double up = y + height - fraction * height;
    if (isVertical) {
        const int at = row(truncateToPixels(up));
        // The line spans the full width, so a horizontal flip makes no difference to it.
        if (!isTriangular) return {{bounds.GetRight(), at}, {x, at}};
        // In a triangle the line ends at the slanted edge. At a fraction of 0.3 and a width of 50
        // it reaches from x to x + 14.
        return {{column(truncateToPixels(across - 1)), at}, {column(x), at}};
    }
    const int at = column(truncateToPixels(across));
    if (!isTriangular) return {{at, bounds.GetBottom()}, {at, y}};
    const int slant = truncateToPixels(up + 1);
    return flipY ? Line{{at, y + 1}, {at, row(slant) + 1}} : Line{{at, bounds.GetBottom()}, {at, slant}};
}

// ---- Painting

BarGaugePainter::BarGaugePainter(GaugeRenderer& renderer, const LinearBar& bar)
    : renderer(renderer),
      bar(bar),
      outline(bar.outline()),
      savedOrigin(renderer.origin()),
      savedClip(renderer.clip()) {
    // The bounds are used as they are, so an origin other than zero would shift the bar.
    renderer.setOrigin({0, 0});
}

BarGaugePainter::~BarGaugePainter() {
    renderer.setClip(savedClip);
    renderer.setOrigin(savedOrigin);
}

void BarGaugePainter::paint(const Look& look) {
    const wxRect filled = bar.filledPart();
    if (look.background) paintBackground(filled, *look.background);
    paintPart(filled, look.fill);

    // `paintPart` has narrowed the clip to one stretch, which would cut off the outline and the
    // separators.
    renderer.setClip(savedClip);
    renderer.setPen(look.line);
    if (!bar.isRounded())
        renderer.drawPolygonOutline(outline);
    else if (!bar.bounds.IsEmpty())
        renderer.strokeRoundedRectangle(bar.bounds, bar.cornerRadius);
    if (look.hasSeparators)
        for (const auto& [from, to] : bar.separators()) renderer.drawLine(from, to);

    // The marker was painted above inside the bar's shape. Painting it again as a full rectangle
    // puts it over the lines and shows the ends that stick out.
    if (!bar.isSingleLine || filled.IsEmpty()) return;
    renderer.setBrush(look.fill.colour);
    renderer.fillRectangle(filled);
}

void BarGaugePainter::paintBackground(const wxRect& filled, const Paint& background) {
    const auto [low, high] = endsAlongBar(bar, bar.bounds);
    const auto [fillFrom, fillTo] = endsAlongBar(bar, filled);
    // A fill that goes past the bar leaves an empty stretch here: for a bar from 0 to 100 and a
    // fill from 40 to 120, the second one runs from 120 to 100 and is skipped.
    paintPart(stretchOfBar(bar, low, fillFrom), background);
    paintPart(stretchOfBar(bar, fillTo, high), background);
}

void BarGaugePainter::paintPart(const wxRect& part, const Paint& paint) {
    if (part.IsEmpty()) return;
    // The clip selects the part, while the shape painted is the whole bar, so fill and background
    // meet along the same outline. Intersecting with the saved clip keeps the drawing within the
    // caller's area.
    renderer.setClip(part.Intersect(savedClip));
    if (!paint.gradient || paint.gradient->style == ColourGradient::Style::None) {
        renderer.setBrush(paint.colour);
        return bar.isRounded() ? renderer.fillRoundedRectangle(bar.bounds, bar.cornerRadius)
                               : renderer.fillPolygon(outline);
    }
    const ColourGradient& gradient = *paint.gradient;
    // The span is laid over the whole bar and not over the part, so the colours stay in place when
    // the value moves.
    const GradientSpan span = GradientSpan::fillAxis({.gaugeRange = bar.scale.rangeFor(gradient),
                                                      .x = bar.bounds.x,
                                                      .y = bar.bounds.y,
                                                      .width = bar.bounds.width,
                                                      .height = bar.bounds.height,
                                                      .isVertical = bar.isVertical,
                                                      .invertsHorizontally = bar.flipX,
                                                      .invertsVertically = bar.flipY},
                                                     &gradient);
    if (bar.isRounded())
        renderer.fillRoundedRectangleGradient(bar.bounds, bar.cornerRadius, gradient, span);
    else
        renderer.fillPolygonGradient(outline, gradient, span);
}
