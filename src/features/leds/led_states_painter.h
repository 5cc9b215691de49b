#pragma once

#include <wx/gdicmn.h>

#include "features/leds/led_colour_model.h"

class SetupItem;
class wxDC;

/// Draws what the LEDs show while a condition holds, as a row of squares. The lower right half of a flashing
/// LED has its flash colour, and a colour that a channel drives is a gradient through all colours.
class LEDStatesPainter {
  public:
    explicit LEDStatesPainter(const LedLayout& layout);

    /// Where the square at a place in the row stands.
    wxRect squareAt(const wxRect& area, int place) const;
    void draw(wxDC& dc, const wxRect& area, const SetupItem& condition) const;
    /// The same in words, a line for neighbours of one colour, such as "S1 - S3: Red". LEDs that are off are
    /// left out.
    quor::String describe(const SetupItem& condition) const;

  private:
    void fillSquare(wxDC& dc, const wxRect& square, const SetupItem* state) const;

    const std::vector<uint8_t> leds;
    std::vector<quor::String> names; ///< of those
    const LEDColourModel colours;
    const qwx::Gradient allColours;
};
