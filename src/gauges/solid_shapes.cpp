/*
 * Breaks shapes down into horizontal runs of pixels, clipped to a window, and collects them in
 * found. Call reset first, as it sets the window and drops the runs of earlier shapes. Most shapes
 * work out their rows and pass them to add, which does the clipping; addPolygonHull appends its
 * runs directly and clips them itself. Runs of one shape can overlap, for instance where a line
 * meets a corner, so they are neither sorted nor disjoint. Both ends of a run belong to it.
 */
#include "gauges/solid_shapes.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <numbers>
#include <optional>

namespace {

// The default is empty, and its extreme values let min and max take over the first real pixel.
struct RowExtent {
    int left = INT_MAX;
    int right = INT_MIN;

    bool isEmpty() const { return left > right; }
};

/// A box with rounded corners, row by row.
class RoundedRows {
  public:
    // The radii are limited so that opposite corners can't meet: a width of 10 allows at most 4.
    // Negative radii become 0, which gives square corners.
    RoundedRows(const wxRect& box, wxSize radii)
        : box(box),
          radiusX(std::max(0, std::min(radii.x, (box.width - 1) / 2))),
          radiusY(std::max(0, std::min(radii.y, (box.height - 1) / 2))) {}

    RowExtent at(int y) const {
        if (box.width <= 0 || y < box.y || y > box.GetBottom()) return {};
        // Counts the rows from the end of the curve towards the nearer edge. With a radius of 4,
        // the top row gives 4 and the fifth row 0. A positive result implies a positive radiusY,
        // so reachAt never divides by 0.
        const int intoCorner = radiusY - std::min(y - box.y, box.GetBottom() - y);
        const int inset = intoCorner > 0 ? radiusX - reachAt(intoCorner) : 0;
        return {box.x + inset, box.GetRight() - inset};
    }

  private:
    /// Returns how many pixels of the corner are filled in this row, as in the midpoint algorithm.
    int reachAt(int row) const {
        const auto exact = [&](double y) { return radiusX * std::sqrt(1 - y * y / radiusY / radiusY); };
        // Takes the wider of two samples, which keeps the outermost row from shrinking to nothing.
        // With both radii 4, row 4 gives max(0.5, 1.94), so 1 pixel is filled and the inset is 3.
        return int(std::max(exact(row) + 0.5, exact(row - 0.5)));
    }

    wxRect box;
    int radiusX;
    int radiusY;
};

/// Visits all pixels of a line, by Bresenham's algorithm.
template <class Visit>
void traceLine(wxPoint from, wxPoint to, const Visit& visit) {
    const int width = std::abs(to.x - from.x);
    const int height = std::abs(to.y - from.y);
    const wxPoint step(from.x < to.x ? 1 : -1, from.y < to.y ? 1 : -1);
    int error = width - height;
    for (wxPoint at = from; at != to;) {
        visit(at);
        // Both tests must use the same error, so that a step can go diagonally. From (0, 0) to (2,
        // 1), the pixels are (0, 0), (1, 1) and (2, 1).
        const int doubled = 2 * error;
        if (doubled >= -height) {
            error -= height;
            at.x += step.x;
        }
        if (doubled <= width) {
            error += width;
            at.y += step.y;
        }
    }
    // The loop stops before the last pixel, so that a line of one point is visited once too.
    visit(to);
}

/// Returns the rectangle that a pen covers when it moves over all pixels of a box.
wxRect widenedByPen(const wxRect& box, int penWidth) {
    // A box 10 wide and a pen of 3 give 12 pixels, starting 1 further left. With an even pen, the
    // odd pixel goes to the left and to the top.
    return {box.x - penWidth / 2, box.y - penWidth / 2, box.width + penWidth - 1, box.height + penWidth - 1};
}

constexpr double quarterTurn = std::numbers::pi / 2;

/// The part of a ring sector that lies in one quarter of the ring.
class SectorPiece {
  public:
    /// Quarters are counted clockwise from the lower left one. From 4 on, they belong to the next turn.
    SectorPiece(int quarter, int radius, double from, double to)
        : isLeft(quarter % 4 < 2), isUpper(quarter % 4 == 1 || quarter % 4 == 2), radius(radius) {
        // A ray cuts this quarter only if the sector begins or ends within it. Otherwise the
        // quarter is filled up to its border.
        if (from > quarter * quarterTurn) leftRay = rayAt(from);
        if (to < (quarter + 1) * quarterTurn) rightRay = rayAt(to);
        // Clockwise means left to right in the upper half but right to left in the lower one, so
        // there the rays change sides.
        if (!isUpper) std::swap(leftRay, rightRay);
    }

    /// Returns the pixels of the row at this distance from the centre, relative to the centre.
    RowExtent at(int distance, int innerReach, int outerReach) const {
        // The end is exclusive, which makes a full circle cover -radius to radius - 1.
        int left = isLeft ? -outerReach : innerReach;
        int end = isLeft ? -innerReach : outerReach;
        if (leftRay) left = std::max(left, crossing(*leftRay, distance));
        if (rightRay) end = std::min(end, crossing(*rightRay, distance));
        return {left, end - 1};
    }

    const bool isLeft;
    const bool isUpper;

  private:
    wxPoint rayAt(double angle) const {
        // Angle 0 points down, and a quarter turn points left, since y grows downwards.
        return {int(-radius * std::sin(angle)), int(radius * std::cos(angle))};
    }
    int crossing(wxPoint ray, int distance) const {
        // A level ray crosses no row, so it counts as lying at the outer edge of its side.
        if (ray.y == 0) return isLeft ? -radius : radius;
        const float x = std::floor(float(distance) * float(ray.x) / float(std::abs(ray.y)));
        // A ray that is almost level crosses far outside. Clamping before the conversion keeps the
        // number within the range of int.
        return int(std::clamp(x, float(-radius), float(radius)));
    }

    const int radius;
    std::optional<wxPoint> leftRay;
    std::optional<wxPoint> rightRay;
};

// Half the width of a circle's row: radius 5 at distance 3 gives 4. Beyond the radius it is 0, so
// that rows past the inner circle reach to the centre line.
int reachOfCircle(int radius, int distance) {
    return int(std::sqrt(std::max(0.0, double(radius) * radius - double(distance) * distance)));
}

} // namespace

void SolidShapes::reset(const wxRect& newWindow) {
    window = newWindow;
    found.clear();
}

void SolidShapes::add(int y, int left, int right) {
    const Run run{y, std::max(left, window.x), std::min(right, window.GetRight())};
    // This also drops empty extents, whose left end is greater than their right one.
    if (y >= window.y && y <= window.GetBottom() && run.left <= run.right) found.push_back(run);
}

void SolidShapes::addBox(const wxRect& box, wxSize radii) {
    const RoundedRows rows(box, radii);
    // Only visible rows are visited, but the corners are still computed from the whole box.
    for (int y = std::max(box.y, window.y); y <= std::min(box.GetBottom(), window.GetBottom()); ++y) {
        const RowExtent row = rows.at(y);
        add(y, row.left, row.right);
    }
}

void SolidShapes::addBoxOutline(const wxRect& box, wxSize radii, int penWidth) {
    if (box.IsEmpty()) return;
    const wxRect outer = widenedByPen(box, penWidth);
    // Only rounded corners grow with the pen; square ones stay square.
    if (radii.x > 0 && radii.y > 0) radii.IncBy(penWidth / 2);
    const RoundedRows rows(outer, radii);
    const int inset = penWidth - 1;
    // The innermost ring of one pixel that the pen draws. If the pen is too wide for the box, it
    // has no size, its rows are empty, and the outline is filled completely.
    const RoundedRows lastRing(
        {outer.x + inset, outer.y + inset, outer.width - 2 * inset, outer.height - 2 * inset},
        radii - wxSize(inset, inset));
    for (int y = std::max(outer.y, window.y); y <= std::min(outer.GetBottom(), window.GetBottom()); ++y) {
        // A pixel belongs to the hole if its four neighbours are on the pen's innermost ring or inside it.
        const RowExtent above = lastRing.at(y - 1), level = lastRing.at(y), below = lastRing.at(y + 1);
        RowExtent hole;
        // The test also keeps the sums below from overflowing on the extreme values of an empty
        // row. An empty row above or below empties the hole as well.
        if (!level.isEmpty())
            hole = {std::max({above.left, level.left + 1, below.left}),
                    std::min({above.right, level.right - 1, below.right})};
        const RowExtent row = rows.at(y);
        // For a box from x = 0 to 9 and a pen of 1, a middle row has the hole 1 to 8, which leaves
        // the runs 0 to 0 and 9 to 9.
        add(y, row.left, hole.isEmpty() ? row.right : hole.left - 1);
        if (!hole.isEmpty()) add(y, hole.right + 1, row.right);
    }
}

void SolidShapes::addLine(wxPoint from, wxPoint to, int penWidth) {
    const wxRect box(from, to);
    if (from.y == to.y) return addBox({box.x, box.y - penWidth / 2, box.width, penWidth});
    if (from.x == to.x) return addBox({box.x - penWidth / 2, box.y, penWidth, box.height});

    // The thin line is drawn for wide pens too, so that a narrow one leaves no gaps where the
    // polygon below misses pixel centres.
    traceLine(from, to, [&](wxPoint at) { add(at.y, at.x, at.x); });
    if (penWidth <= 1) return;
    const wxRealPoint start(from), end(to);
    const double scale = penWidth / 2.0 / std::hypot(end.x - start.x, end.y - start.y);
    // A vector across the line, half a pen long. From (0, 0) to (30, 40) with a pen of 10, it is
    // (-4, 3). The length isn't 0, as level and upright lines have returned above.
    const wxRealPoint side((start.y - end.y) * scale, (end.x - start.x) * scale);
    addInside<wxRealPoint>(std::array{start + side, end + side, end - side, start - side});
}

void SolidShapes::addPolygonOutline(std::span<const wxPoint> points, int penWidth) {
    for (size_t i = 0; i < points.size(); ++i) {
        addLine(points[i], points[(i + 1) % points.size()], penWidth);
        // A dot as wide as the pen fills the notch between two lines. Its radii are larger than
        // needed, since RoundedRows limits them.
        addBox(widenedByPen({points[i], wxSize(1, 1)}, penWidth), {penWidth, penWidth});
    }
}

void SolidShapes::addPolygon(std::span<const wxPoint> points) {
    addInside(points);
}

// Fills by the even-odd rule: a row is inside between its first and second crossing, then between
// the third and fourth.
template <class Point>
void SolidShapes::addInside(std::span<const Point> points) {
    if (points.empty()) return;
    const auto [highest, lowest] = std::ranges::minmax(points, {}, &Point::y);
    const int bottom = std::min(int(lowest.y), window.GetBottom());
    for (int y = std::max(int(highest.y), window.y); y <= bottom; ++y) {
        crossings.clear();
        for (size_t i = 0; i < points.size(); ++i) {
            const Point a = points[i], b = points[(i + 1) % points.size()];
            // Counting a corner on the row to one side only makes it cross once where the outline
            // passes through. Level edges never count, so the division below can't be by 0.
            if ((a.y <= y) != (b.y <= y))
                crossings.push_back(a.x + double(y - a.y) * (b.x - a.x) / (b.y - a.y));
        }
        std::ranges::sort(crossings);
        // Crossings at 2.0 and 5.0 give the pixels 2 to 4. A neighbour that starts at 5.0 then
        // shares none of them.
        for (size_t i = 0; i + 1 < crossings.size(); i += 2)
            add(y, int(std::ceil(crossings[i])), int(std::ceil(crossings[i + 1])) - 1);
    }
}

void SolidShapes::addPolygonHull(std::span<const wxPoint> points) {
    if (points.empty()) return;
    const auto [highest, lowest] = std::ranges::minmax(points, {}, &wxPoint::y);
    const int top = std::max(highest.y, window.y);
    const int bottom = std::min(lowest.y, window.GetBottom());

    const size_t first = found.size();
    // One run per visible row, so that a pixel of the outline finds its run by its distance from
    // the top.
    for (int y = top; y <= bottom; ++y) found.push_back({y, INT_MAX, INT_MIN});
    for (size_t i = 0; i < points.size(); ++i)
        traceLine(points[i], points[(i + 1) % points.size()], [&](wxPoint at) {
            if (at.y < top || at.y > bottom) return;
            Run& run = found[first + size_t(at.y - top)];
            // A row is filled from its leftmost to its rightmost outline pixel, including any
            // dents between them. If they all lie on one side of the window, left ends up greater
            // than right and the run is erased below.
            run.left = std::min(run.left, std::max(at.x, window.x));
            run.right = std::max(run.right, std::min(at.x, window.GetRight()));
        });
    std::erase_if(found, [](const Run& run) { return run.left > run.right; });
}

void SolidShapes::addRingSector(wxPoint centre, int innerRadius, int outerRadius, float from, float to) {
    // The loop over the quarters needs finite angles.
    if (!std::isfinite(from) || !std::isfinite(to)) return;
    constexpr double turn = 4 * quarterTurn;
    const double sweep = std::abs(double(to) - from);
    // The order of the two angles doesn't matter. The second fmod is needed since the first keeps
    // the sign: -pi / 2 becomes 3 * pi / 2.
    const double start = sweep >= turn ? 0 : std::fmod(std::fmod(std::min(from, to), turn) + turn, turn);
    const double end = start + std::min(sweep, turn);

    // The end may lie beyond a full turn. From 3 * pi / 2 over half a turn, the quarters are 3 and
    // 4, where 4 is the lower left one again.
    for (int quarter = int(start / quarterTurn); quarter * quarterTurn < end; ++quarter) {
        const SectorPiece piece(quarter, outerRadius, start, end);
        for (int distance = 0; distance < outerRadius; ++distance) {
            const RowExtent row = piece.at(distance, reachOfCircle(innerRadius, distance),
                                           reachOfCircle(outerRadius, distance));
            add(centre.y + (piece.isUpper ? -distance : distance), centre.x + row.left, centre.x + row.right);
        }
    }
}
