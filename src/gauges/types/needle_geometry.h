#pragma once

#include <array>
#include <cstdint>

#include <wx/gdicmn.h>

// Angles grow clockwise from straight down.

wxRealPoint pointAround(wxRealPoint centre, double radius, double radians);
wxPoint truncateToPixels(wxRealPoint point);
/// What the user may enter as the degrees at an end of a scale.
uint16_t withinOneTurn(uint16_t degrees);

/// Where a needle or an arc lies in its gauge, in pixels and degrees. Any numbers will do.
struct NeedleGeometry {
    wxPoint centre{20, 20};
    int offset = 0;    ///< from the centre to the needle's base, or to the arc's inner edge
    int length = 20;   ///< from the centre to the tip, or to the outer edge
    int baseWidth = 2; ///< to either side
    int startAngle = 20;
    int endAngle = 340;
    double turn = 0; ///< added to both angles

    /// In radians, as the display computes them.
    struct Sweep {
        double from; ///< the angle of the lower end of the scale
        double to;   ///< that of the value, in whole degrees from there
    };
    /// On a scale that runs from the start angle to the end angle, upwards or downwards.
    Sweep sweepTo(double value, double startValue, double endValue) const;
    /// One corner of the base, the tip, and the other corner.
    std::array<wxPoint, 3> needleAt(double radians) const;

    wxRect hubRect() const;
    /// Around a piece of a circle about the centre, which runs clockwise.
    wxRect arcBounds(int radius, int from, int to) const;
    /// Around the needle in all its places.
    wxRect sweepBounds() const;

    int thickness() const { return offset < length ? length - offset : 0; }
    /// In the middle of a gauge, and as long as fits: the first keeps the offset, the second the thickness.
    NeedleGeometry needleFittedTo(wxSize size) const;
    NeedleGeometry arcFittedTo(wxSize size) const;
};
