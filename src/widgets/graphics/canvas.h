#pragma once

#include <functional>

#include <wx/bitmap.h>
#include <wx/event.h>
#include <wx/gdicmn.h>

class wxWindow;

namespace qwx {

/// A bitmap in which a picture is drawn before it is shown. Given a window, it is as sharp as the window's
/// display: its sizes are those of the window, and it holds more pixels where the display has more.
class BackBuffer {
  public:
    explicit BackBuffer(const wxWindow* window = nullptr) : window(window) {}

    /// True when the size has changed: then the picture is lost. The bitmap only grows, so it may be larger.
    /// The depth is 24, or 32 with alpha.
    bool resize(wxSize size, int depth = 24);
    void release() { pixels = wxBitmap(); }

    wxBitmap& bitmap() { return pixels; }

  private:
    const wxWindow* window;
    wxBitmap pixels;
    wxSize used;
};

/// Paints a window without flicker, from a picture that is drawn anew only after its owner called
/// `invalidate` or the window changed its size. A second painter may draw an overlay, such as a selection,
/// over a copy of the first one's picture, which then stays as it is while the overlay changes.
///
/// It is a member of the class whose window it paints. Painters are called while the window is being painted.
class Canvas final : public wxEvtHandler {
  public:
    /// Draws on a bitmap without alpha that holds what was drawn last. It is at least of the window's client
    /// size, and larger once the window has shrunk.
    using Painter = std::function<void(wxBitmap&)>;

    /// Either painter may be empty.
    void attach(wxWindow* window, Painter paint, Painter overlay = {});
    void invalidate();
    /// Only the overlay has changed, or only a part of it: one that holds both what it showed there and what
    /// it shows now.
    void invalidateOverlay();
    void invalidateOverlay(const wxRect& part);

    /// The pixels of a painter's bitmap that the window shows.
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
    wxRect dirtyPart; // of the overlay: copied from the base before the overlay is drawn
};

} // namespace qwx
