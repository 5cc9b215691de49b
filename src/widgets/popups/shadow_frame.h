#pragma once

#include <wx/bitmap.h>

#include "widgets/frames/frame.h"

namespace qwx {

/// Draws the soft shadow that a rectangle casts around itself.
class ShadowRenderer {
  public:
    /// `size` is the width of the shadow. Next to the rectangle, the shadow has half of the opacity.
    explicit ShadowRenderer(int size, double opacity = 1) : size(size), opacity(opacity) {}

    /// Draws the shadow, which also covers the rectangle itself. Paint the rectangle afterwards.
    void draw(wxDC& dc, const wxRect& area);

  private:
    int size;
    const double opacity;
    wxBitmap picture; // the smallest possible shadow; larger ones stretch its middle
};

/// Shows a shadow around a top window, and follows that window. Mouse events go through the shadow. Without a
/// compositor it stays hidden.
class ShadowDecoratorFrame final : public wxFrame {
  public:
    ShadowDecoratorFrame(wxWindow* owner, int size);

    bool AcceptsFocus() const override { return false; }
    bool AcceptsFocusRecursively() const override { return false; }
    bool AcceptsFocusFromKeyboard() const override { return false; }

  private:
    void follow();
    void onPaint();

    wxWindow* const owner;
    wxRect ownerPlace;
    const int size;
    ShadowRenderer shadow;
};

/// A pop-up with a shadow.
class ShadowFrame : public Frame {
  public:
    ShadowFrame(wxWindow* parent, const quor::String& title, const quor::String& name = "frame");
};

} // namespace qwx
