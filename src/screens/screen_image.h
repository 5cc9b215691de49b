#pragma once

#include <memory>

#include <wx/image.h>

class GaugeRenderer;
class ScreenGraphics;
class ScreenPage;

/// Draws the pages of one setup off screen, pixel for pixel as the display will. It needs no window. Only the
/// setup's thread may use it, and it must not outlive the setup.
class ScreenImage {
  public:
    explicit ScreenImage(const ScreenGraphics& graphics);
    ~ScreenImage();

    /// Sets whether previews are drawn, without the marks that only help with editing.
    void setPreview(bool isPreview);
    /// Draws a page in the size of the display, without alpha channel.
    const wxImage& render(const ScreenPage& page);
    /// Draws the preview of a page for the library. For a locked setup, returns the picture that is stored in
    /// it, which may be invalid.
    wxImage renderPreview(const ScreenPage& page);
    /// The picture that was drawn last; invalid at first.
    const wxImage& image() const { return pixels; }

  private:
    const std::unique_ptr<GaugeRenderer> renderer;
    wxImage pixels;
};
