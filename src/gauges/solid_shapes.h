#pragma once

#include <span>
#include <vector>

#include <wx/gdicmn.h>

/// Turns shapes into runs of whole pixels, for drawing without anti-aliasing. Only what lies inside a window
/// is kept, so a shape costs little however far it reaches. Coordinates stay within `farthest` of zero.
///
/// A pen that is wider than a pixel spreads evenly around its line; an odd pixel goes to the left or the top.
class SolidShapes {
  public:
    static constexpr int farthest = 1 << 18;

    /// Both ends belong to it. Runs may overlap.
    struct Run {
        int y;
        int left;
        int right;
    };

    /// Forgets all runs, and keeps their memory.
    void reset(const wxRect& newWindow);
    std::span<const Run> runs() const { return found; }

    /// The corners are quarters of an ellipse with these radii, as far as they fit: none make a rectangle,
    /// and half the box an ellipse.
    void addBox(const wxRect& box, wxSize radii = {0, 0});
    /// The outermost pixels of that shape.
    void addBoxOutline(const wxRect& box, wxSize radii, int penWidth);

    /// With both of its ends.
    void addLine(wxPoint from, wxPoint to, int penWidth);
    void addPolygonOutline(std::span<const wxPoint> points, int penWidth);
    /// By the odd-even rule, and without the right and lower edges: neighbours don't overlap.
    void addPolygon(std::span<const wxPoint> points);
    /// Every row from the leftmost to the rightmost pixel of the outline.
    void addPolygonHull(std::span<const wxPoint> points);

    /// What lies between two angles, in either order. They are radians, clockwise from straight down.
    void addRingSector(wxPoint centre, int innerRadius, int outerRadius, float from, float to);

  private:
    void add(int y, int left, int right);
    template <class Point>
    void addInside(std::span<const Point> points);

    wxRect window;
    std::vector<Run> found;
    std::vector<double> crossings;
};
