#pragma once

#include <span>
#include <vector>

#include <wx/gdicmn.h>

/// Turns shapes into runs of whole pixels, for drawing without anti-aliasing. Only runs inside a window are
/// kept, so that shapes far beyond it cost little. Coordinates must be within `farthest` of zero.
class SolidShapes {
  public:
    static constexpr int farthest = 1 << 18;

    /// A horizontal run of pixels, including both ends. Runs may overlap.
    struct Run {
        int y;
        int left;
        int right;
    };

    /// Removes all runs, but keeps their memory.
    void reset(const wxRect& newWindow);
    std::span<const Run> runs() const { return found; }

    /// Adds a box with rounded corners. If the radii are half the size of the box, the result is an ellipse.
    void addBox(const wxRect& box, wxSize radii = {0, 0});
    void addBoxOutline(const wxRect& box, wxSize radii, int penWidth);

    /// Adds a line, including both of its ends.
    void addLine(wxPoint from, wxPoint to, int penWidth);
    void addPolygonOutline(std::span<const wxPoint> points, int penWidth);
    /// Adds the inside of a polygon, by the odd-even rule. The right and lower edges don't belong to it, so
    /// that neighbouring polygons don't overlap.
    void addPolygon(std::span<const wxPoint> points);
    /// Adds each row from the leftmost to the rightmost pixel of the outline.
    void addPolygonHull(std::span<const wxPoint> points);

    /// Adds the part of a ring between two angles. The angles are radians, clockwise from straight down.
    void addRingSector(wxPoint centre, int innerRadius, int outerRadius, float from, float to);

  private:
    void add(int y, int left, int right);
    template <class Point>
    void addInside(std::span<const Point> points);

    wxRect window;
    std::vector<Run> found;
    std::vector<double> crossings;
};
