#pragma once

#include <memory>

#include <wx/image.h>

class GaugeRenderer;
class ScreenGraphics;
class ScreenPage;

/// Draws the pages of one setup off screen, pixel for pixel as the display will. It needs no window, belongs
/// to the setup's thread, and must not outlive the setup.
class ScreenImage {
  public:
    explicit ScreenImage(const ScreenGraphics& graphics);
    ~ScreenImage();

    /// In a preview, such as a tile of the library, gauges leave out what only serves editing.
    void setPreview(bool isPreview);
    /// As large as the display, without alpha. Copies of earlier results stay as they are.
    const wxImage& render(const ScreenPage& page);
    /// For a tile of the library: a preview, or the picture that a locked setup keeps, which may be invalid.
    wxImage renderPreview(const ScreenPage& page);
    /// What was drawn last; invalid at first.
    const wxImage& image() const { return pixels; }

  private:
    const std::unique_ptr<GaugeRenderer> renderer;
    wxImage pixels;
};
