#pragma once

#include <optional>

#include <wx/image.h>

#include "widgets/graphics/svg_document.h"

class Gauge;
class GaugeRenderer;

/// The icon of a gauge's type, which the gauge shows while it has no picture.
class PlaceholderIcon {
  public:
    explicit PlaceholderIcon(const Gauge& gauge) : gauge(gauge) {}

    /// Draws the icon as large as it fits into the gauge.
    void draw(GaugeRenderer& renderer);
    /// Returns the icon in its own size, white on a transparent background.
    const wxImage& whiteImage();

  private:
    const qwx::SvgDocument& document();

    const Gauge& gauge;
    std::optional<qwx::SvgDocument> icon;
    wxImage white;
};
