#pragma once

#include <wx/bitmap.h>

#include "widgets/frames/frame.h"

namespace qwx {

/// Draws the soft shadow that a rectangle casts around itself.
class ShadowRenderer {
  public:
    /// The size is how far the shadow reaches. With the opacity 1 it is black near the rectangle.
    explicit ShadowRenderer(int size, double opacity = 1) : size(size), opacity(opacity) {}

    /// The shadow lies below the rectangle too, which its owner paints afterwards.
    void draw(wxDC& dc, const wxRect& area);

  private:
    int size;
    const double opacity;
    wxBitmap picture; // of the smallest shadow; larger ones stretch its middle
};

/// The shadow around a top window, which it follows. The mouse goes through it. Without a compositor there is
/// none.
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
