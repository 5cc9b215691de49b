#pragma once

#include <vector>

#include <wx/gdicmn.h>

class wxDC;

/// The dashes that run around a selected gauge.
class SelectionOutline {
  public:
    /// Follows the clock. False while the dashes stand where they were.
    bool updatePhase();
    /// Covers all that an earlier phase has drawn.
    void draw(wxDC& dc, const wxRect& rect) const;

    /// Once around the rectangle, from so many pixels behind its top left corner. Empty for one without a
    /// size.
    static std::vector<wxPoint> path(const wxRect& rect, int phase);

  private:
    int phase = 0;
};
