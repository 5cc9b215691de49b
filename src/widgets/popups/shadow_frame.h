#pragma once

#include <wx/bitmap.h>

#include "widgets/frames/frame.h"

namespace qwx {

/// Draws the soft shadow that a rectangle casts around itself.
class ShadowRenderer {
  public:
    /// `size` is the width of the shadow.
    explicit ShadowRenderer(int size, double opacity = 1) : size(size), opacity(opacity) {}

    /// Draws the shadow. Paint the rectangle afterwards.
    void draw(wxDC& dc, const wxRect& area);

  private:
    int size;
    const double opacity;
    wxBitmap picture; // the smallest possible shadow; larger ones stretch its middle
};

/// Shows a shadow around a top window. Without a compositor, the shadow stays hidden.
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
