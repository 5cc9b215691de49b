#pragma once

#include <vector>

#include "widgets/graphics/smart_colour.h"

class wxDC;
class wxRect;

namespace qwx {

/// Colours for the values from 0 to 1, with smooth transitions between stops. The colours may follow the
/// theme.
class Gradient {
  public:
    /// Makes a gradient that is black everywhere.
    Gradient() : Gradient(SmartColour(), SmartColour()) {}
    /// `bias` is the share of the last colour in the middle. It must be between 0 and 1.
    Gradient(const SmartColour& first, const SmartColour& last, double bias = 0.5);

    /// Adds a stop, after others at the same position. Returns its index.
    int addStop(const SmartColour& colour, double position);

    /// Returns the colour at a position; black if the position isn't a number.
    quor::ColourRgba colourAt(double position) const;

    bool operator==(const Gradient&) const = default;

  private:
    struct Stop {
        SmartColour colour;
        double position;
        double bias = 0.5; // the share of the next colour half-way to it

        bool operator==(const Stop&) const = default;
    };

    std::vector<Stop> stops; // sorted by position
};

/// Paints the gradient from left to right.
void drawGradientStrip(wxDC& dc, const wxRect& area, const Gradient& gradient);
/// Paints the gradient from left to right within a thin frame.
void drawGradientSwatch(wxDC& dc, const wxRect& area, const Gradient& gradient, const wxColour& frame);

} // namespace qwx
