#pragma once

#include "framework/base/signal.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

/// Shows something of a fixed size enlarged, reduced, or as large as the window allows. It is centred where
/// it is smaller than the window, and scrolls where it is larger. Derived classes paint it.
class ZoomedWindow : public ScrolledWindow {
  public:
    /// Where content is shown: the point (x, y) stands at (xOffset + zoom * x, yOffset + zoom * y) of what is
    /// scrolled.
    struct View {
        double zoom = 1;
        double xOffset = 0;
        double yOffset = 0;
    };

    explicit ZoomedWindow(wxWindow* parent, long style = 0);

    /// The view, or what is scrolled into sight, may have changed: time to paint.
    const quor::Signal<> viewChanged;
    const quor::Signal<> fitChanged;

    wxSize contentSize() const { return content; }
    void setContentSize(wxSize size);
    /// Ends fitting to the window.
    virtual void setZoom(double zoom);
    bool fitsToWindow() const { return fits; }
    void setFitToWindow(bool fit);

    /// The view as it is.
    const View& view() const { return effective; }
    /// The view to have while the content isn't fitted to the window.
    void setView(const View& view);
    /// The largest view that shows the whole content. Without content its zoom is 1.
    View fittedView() const;
    /// Where a part of the content is shown.
    wxRect toWindow(const wxRect& rect) const;

    /// A child that fills the window and shows the content in its place.
    void setTargetWindow(wxWindow* target);

    void setBackgroundSmartColour(const SmartColour& colour) { background = colour; }

  protected:
    virtual void onTargetSize(wxSizeEvent& event);
    virtual void onSize(wxSizeEvent& event);
    virtual void onScroll(wxScrollWinEvent& event);
    /// Makes as much room to scroll as the content needs.
    virtual void updateVirtualSize();
    virtual void recentre();

  private:
    void updateView();

    wxSize content;
    bool fits = false;
    View requested;
    View effective;
    ThemedColour background;
    ThemedColour foreground;
};

} // namespace qwx
