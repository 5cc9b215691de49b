#pragma once

#include <vector>

#include <wx/gdicmn.h>

class wxDC;

/// The moving dashes around a selected gauge.
class SelectionOutline {
  public:
    /// Moves the dashes as time passes. Returns false if they are still in the same place.
    bool updatePhase();
    /// Draws the outline, and covers the one that was drawn before.
    void draw(wxDC& dc, const wxRect& rect) const;

    /// Returns the path around a rectangle. It begins `phase` pixels after the top left corner. Empty if the
    /// rectangle has no size.
    static std::vector<wxPoint> path(const wxRect& rect, int phase);

  private:
    int phase = 0;
};
