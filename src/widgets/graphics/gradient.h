#pragma once

#include <vector>

#include "widgets/graphics/smart_colour.h"

class wxDC;
class wxRect;

namespace qwx {

/// Colours between 0 and 1 that pass into one another. They are set at two or more stops, the outer ones at 0
/// and 1, and may follow the theme.
class Gradient {
  public:
    /// Black from end to end.
    Gradient() : Gradient(SmartColour(), SmartColour()) {}
    /// The bias is the share of the last colour in the middle, between 0 and 1.
    Gradient(const SmartColour& first, const SmartColour& last, double bias = 0.5);

    /// Answers the stop's number. It comes after those that are at the same position.
    int addStop(const SmartColour& colour, double position);

    /// Black for what is no number.
    quor::ColourRgba colourAt(double position) const;

    bool operator==(const Gradient&) const = default;

  private:
    struct Stop {
        SmartColour colour;
        double position;
        double bias = 0.5; // the next colour's share half-way to it

        bool operator==(const Stop&) const = default;
    };

    std::vector<Stop> stops; // by ascending position
};

/// Paints the gradient from left to right.
void drawGradientStrip(wxDC& dc, const wxRect& area, const Gradient& gradient);
/// The same inside of a thin frame.
void drawGradientSwatch(wxDC& dc, const wxRect& area, const Gradient& gradient, const wxColour& frame);

} // namespace qwx
