#pragma once

#include <wx/gdicmn.h>

/// The position and size of a page in the window that shows it. A page that is smaller than the window is
/// centred, and a larger one can be scrolled. Converts between the pixels of the display and those of the
/// window.
class CanvasView {
  public:
    wxSize pageSize() const { return page; }
    void setPageSize(wxSize size);
    wxSize windowSize() const { return window; }
    void setWindowSize(wxSize size);

    /// The number of window pixels for one pixel of the display.
    double scale() const;
    /// Sets the zoom, and resets `isFit`. The point of the page at `anchor` stays in place if possible.
    void setZoom(double newZoom, wxPoint anchor);
    /// True if the whole page is fitted into the window. `setFit(false)` uses the last zoom again.
    bool isFit() const { return fits; }
    void setFit(bool fit);

    /// The size of the page in pixels of the window.
    wxSize scaledSize() const;
    wxPoint scrollPosition() const { return scroll; }
    /// Scrolls to a position, but not beyond the page.
    void scrollTo(wxPoint position);

    /// The position of the page's top left corner in the window.
    wxRealPoint origin() const;
    wxRect toWindow(const wxRect& rect) const;
    /// Returns the display's pixel at a point of the window. The pixel may lie outside the display.
    wxPoint toPage(wxPoint point) const;
    wxRect toPage(const wxRect& rect) const;
    /// Converts a distance in the window to whole pixels of the display, rounded towards 0.
    wxPoint distanceOnPage(wxPoint way) const;

  private:
    wxSize page{320, 240};
    wxSize window;
    double zoom = 1;
    bool fits = false;
    wxPoint scroll;
};
