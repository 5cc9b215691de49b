#pragma once

#include <array>
#include <cstdint>

#include <wx/gdicmn.h>

// In this file, angles grow clockwise, and 0 is straight down.

wxRealPoint pointAround(wxRealPoint centre, double radius, double radians);
wxPoint truncateToPixels(wxRealPoint point);
/// Returns the angle, or 360 if it is larger.
uint16_t withinOneTurn(uint16_t degrees);

/// The position of a needle or an arc in its gauge, in pixels and degrees.
struct NeedleGeometry {
    wxPoint centre{20, 20};
    int offset = 0;    ///< from the centre to the needle's base, or to the arc's inner edge
    int length = 20;   ///< from the centre to the tip, or to the outer edge
    int baseWidth = 2; ///< half the width of the base
    int startAngle = 20;
    int endAngle = 340;
    double turn = 0; ///< added to both angles

    /// Angles in radians, as the display computes them.
    struct Sweep {
        double from; ///< the angle of the lower end of the scale
        double to;   ///< the angle of the value, in steps of one degree
    };
    /// Returns the angles for a value. `startValue` may be above `endValue`.
    Sweep sweepTo(double value, double startValue, double endValue) const;
    /// Returns one corner of the base, the tip, and the other corner.
    std::array<wxPoint, 3> needleAt(double radians) const;

    wxRect hubRect() const;
    /// Returns the rectangle around a clockwise arc.
    wxRect arcBounds(int radius, int from, int to) const;
    /// Returns the rectangle around the needle in all its positions.
    wxRect sweepBounds() const;

    int thickness() const { return offset < length ? length - offset : 0; }
    /// These return the needle or arc centred in a gauge of this size, and as large as possible.
    NeedleGeometry needleFittedTo(wxSize size) const;
    NeedleGeometry arcFittedTo(wxSize size) const;
};
