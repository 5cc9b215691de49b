#pragma once

#include <wx/gdicmn.h>

#include "features/leds/led_colour_model.h"

class SetupItem;
class wxDC;

/// Draws the states that a condition gives to the LEDs, as a row of squares. The lower right half of a
/// flashing LED has its flash colour. A colour that a channel determines is drawn as a gradient of all
/// colours.
class LEDStatesPainter {
  public:
    explicit LEDStatesPainter(const LedLayout& layout);

    /// Returns the area of the square at a position in the row.
    wxRect squareAt(const wxRect& area, int place) const;
    void draw(wxDC& dc, const wxRect& area, const SetupItem& condition) const;
    /// Describes the states in lines such as "S1 - S3: Red". LEDs that are off are left out.
    quor::String describe(const SetupItem& condition) const;

  private:
    void fillSquare(wxDC& dc, const wxRect& square, const SetupItem* state) const;

    const std::vector<uint8_t> leds;
    std::vector<quor::String> names; ///< the names of `leds`
    const LEDColourModel colours;
    const qwx::Gradient allColours;
};
