#pragma once

#include <array>
#include <cstdint>

#include <wx/gdicmn.h>

// In this file, angles grow clockwise, and 0 is straight down.

wxRealPoint pointAround(wxRealPoint centre, double radius, double radians);
wxPoint truncateToPixels(wxRealPoint point);
/// Limits an angle to 360 degrees.
uint16_t withinOneTurn(uint16_t degrees);

/// The position of a needle or an arc in its gauge, in pixels and degrees. Any numbers are allowed.
struct NeedleGeometry {
    wxPoint centre{20, 20};
    int offset = 0;    ///< from the centre to the needle's base, or to the arc's inner edge
    int length = 20;   ///< from the centre to the tip, or to the outer edge
    int baseWidth = 2; ///< from the middle of the base to either side
    int startAngle = 20;
    int endAngle = 340;
    double turn = 0; ///< added to both angles

    /// The angles of a value and of the scale's lower end, in radians. They are exactly those that the
    /// display computes.
    struct Sweep {
        double from; ///< the angle of the lower end of the scale
        double to;   ///< the angle of the value, after the value is rounded to steps of one degree
    };
    /// Returns the angles for a value. `startValue` is at `startAngle`, and may be above `endValue`.
    Sweep sweepTo(double value, double startValue, double endValue) const;
    /// Returns one corner of the base, the tip, and the other corner.
    std::array<wxPoint, 3> needleAt(double radians) const;

    wxRect hubRect() const;
    /// Returns the rectangle around an arc that runs clockwise around the centre.
    wxRect arcBounds(int radius, int from, int to) const;
    /// Returns the rectangle around the needle in all its positions.
    wxRect sweepBounds() const;

    int thickness() const { return offset < length ? length - offset : 0; }
    /// These return a geometry with its centre in the middle of a gauge of this size, and with the greatest
    /// length that fits. A needle keeps its offset, and an arc its thickness.
    NeedleGeometry needleFittedTo(wxSize size) const;
    NeedleGeometry arcFittedTo(wxSize size) const;
};
