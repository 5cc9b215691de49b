#pragma once

#include <functional>

#include <wx/bitmap.h>
#include <wx/event.h>
#include <wx/gdicmn.h>

class wxWindow;

namespace qwx {

/// A bitmap for drawing a picture before it is shown. Sizes are in the window's units; on a sharp display,
/// the bitmap has more pixels.
class BackBuffer {
  public:
    explicit BackBuffer(const wxWindow* window = nullptr) : window(window) {}

    /// Sets the size. Returns true if the picture has to be drawn again. The bitmap may be larger than the
    /// size. Depth 24 is without alpha, 32 with it.
    bool resize(wxSize size, int depth = 24);
    void release() { pixels = wxBitmap(); }

    wxBitmap& bitmap() { return pixels; }

  private:
    const wxWindow* window;
    wxBitmap pixels;
    wxSize used;
};

/// Paints a window without flicker. The picture is drawn again only after `invalidate`, and when the window's
/// size has changed. A second painter may draw an overlay, such as a selection. When only the overlay
/// changes, the picture isn't drawn again.
///
/// Make it a member of the class whose window it paints.
class Canvas final : public wxEvtHandler {
  public:
    /// Draws on a bitmap without alpha, which isn't cleared before. The bitmap may be larger than the window.
    using Painter = std::function<void(wxBitmap&)>;

    /// Starts to paint a window. Either painter may be empty.
    void attach(wxWindow* window, Painter paint, Painter overlay = {});
    void invalidate();
    /// Redraws only the overlay. `part` must contain both the old and the new content.
    void invalidateOverlay();
    void invalidateOverlay(const wxRect& part);

    /// Returns the area of a painter's bitmap that is visible in the window, in pixels.
    wxRect shownPixels() const;

  private:
    struct Layer {
        Painter painter;
        BackBuffer buffer;
        bool dirty = true;

        void fit(wxSize size);
        bool redraw();
    };

    void onPaint(wxPaintEvent&);
    void onSize(wxSizeEvent& event);
    wxBitmap& picture(wxSize size);
    void restoreBelowOverlay(const wxRect& part);

    wxWindow* window = nullptr;
    Layer base;
    Layer overlay;
    wxRect dirtyPart; // of the overlay
};

} // namespace qwx
