#pragma once

#include "framework/base/signal.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/windows/themed_colour.h"

namespace qwx {

/// Shows a content of a fixed size: enlarged, reduced, or fitted to the window. Smaller content is centred,
/// and larger content can be scrolled. Derived classes or their target window paint the content.
class ZoomedWindow : public ScrolledWindow {
  public:
    /// The zoom, and the content's place in the scrolled area.
    struct View {
        double zoom = 1;
        double xOffset = 0;
        double yOffset = 0;
    };

    explicit ZoomedWindow(wxWindow* parent, long style = 0);

    /// Emitted when the view or the scroll position may have changed.
    const quor::Signal<> viewChanged;
    const quor::Signal<> fitChanged;

    wxSize contentSize() const { return content; }
    void setContentSize(wxSize size);
    /// Sets the zoom, and stops fitting the content to the window.
    virtual void setZoom(double zoom);
    bool fitsToWindow() const { return fits; }
    void setFitToWindow(bool fit);

    const View& view() const { return effective; }
    /// Sets the view that is used while the content isn't fitted to the window.
    void setView(const View& view);
    /// Returns the largest view that shows the whole content.
    View fittedView() const;
    /// Returns where a part of the content is in the scrolled area.
    wxRect toWindow(const wxRect& rect) const;

    /// Sets a child that fills the window and shows the content. Null removes it.
    void setTargetWindow(wxWindow* target);

    void setBackgroundSmartColour(const SmartColour& colour) { background = colour; }

  protected:
    virtual void onTargetSize(wxSizeEvent& event);
    virtual void onSize(wxSizeEvent& event);
    virtual void onScroll(wxScrollWinEvent& event);
    /// Makes the scrolled area as large as the enlarged content, and at least as large as the window.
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
