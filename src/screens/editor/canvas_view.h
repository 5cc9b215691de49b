#pragma once

#include <wx/gdicmn.h>

/// Where a page stands in the window that shows it, and how large: centred where it is smaller than the
/// window, and scrolled where it is larger. Converts between the display's pixels and those of the window.
class CanvasView {
  public:
    wxSize pageSize() const { return page; }
    void setPageSize(wxSize size);
    wxSize windowSize() const { return window; }
    void setWindowSize(wxSize size);

    /// Pixels of the window for one of the display.
    double scale() const;
    /// Ends fitting. The point of the page that is at the anchor stays there, as far as scrolling allows.
    void setZoom(double newZoom, wxPoint anchor);
    /// While the page is fitted, the whole of it is shown with a margin. Afterwards the last zoom holds
    /// again.
    bool isFit() const { return fits; }
    void setFit(bool fit);

    /// The room that the page takes.
    wxSize scaledSize() const;
    wxPoint scrollPosition() const { return scroll; }
    /// Never beyond the page.
    void scrollTo(wxPoint position);

    /// Of the page's top left corner in the window.
    wxRealPoint origin() const;
    wxRect toWindow(const wxRect& rect) const;
    /// The pixel of the display that is shown at a point; beside the page, one that the display hasn't.
    wxPoint toPage(wxPoint point) const;
    wxRect toPage(const wxRect& rect) const;
    /// The whole pixels of the display within a way.
    wxPoint distanceOnPage(wxPoint way) const;

  private:
    wxSize page{320, 240};
    wxSize window;
    double zoom = 1;
    bool fits = false;
    wxPoint scroll;
};
