#pragma once

#include <optional>

#include <wx/image.h>

#include "widgets/graphics/svg_document.h"

class Gauge;
class GaugeRenderer;

/// What a gauge shows while it has no picture: the icon of its type. It is read when it is first drawn.
class PlaceholderIcon {
  public:
    explicit PlaceholderIcon(const Gauge& gauge) : gauge(gauge) {}

    /// As large as fits into the gauge.
    void draw(GaugeRenderer& renderer);
    /// In the icon's own size, and white on a transparent ground.
    const wxImage& whiteImage();

  private:
    const qwx::SvgDocument& document();

    const Gauge& gauge;
    std::optional<qwx::SvgDocument> icon;
    wxImage white;
};
