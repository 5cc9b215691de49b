/*
 * Renders the SVG icon of a gauge's type, either straight into the gauge's area or as a white
 * image whose alpha holds the icon's shape. The document is loaded on first use and kept, and so
 * is the white image, so later calls reuse them.
 */
#include "gauges/types/placeholder_icon.h"

#include "gauges/gauge.h"
#include "gauges/gauge_renderer.h"
#include "gauges/gauge_type.h"
#include "widgets/graphics/agg_surface.h"
#include "widgets/graphics/find_icon.h"

namespace {

wxImage iconOnGrey(const qwx::SvgDocument& icon, wxSize size, uint8_t grey) {
    wxImage image(size, false);
    image.Clear(grey);
    qwx::AggSurface surface;
    surface.attach(image);
    icon.render(surface, wxRect2DDouble(0, 0, size.x, size.y));
    return image;
}

} // namespace

const qwx::SvgDocument& PlaceholderIcon::document() {
    if (!icon) icon = FindSvg(quor::String(gauge.type().iconName) + ".svg");
    return *icon;
}

void PlaceholderIcon::draw(GaugeRenderer& renderer) {
    const wxRect area = renderer.toBitmap(wxRect(gauge.size()));
    if (area.IsEmpty()) return;
    // The icon is smooth even if the display can't draw smooth shapes, since only the editor shows it.
    const bool wasAntialiased = renderer.isAntialiased();
    renderer.setAntialiased(true);
    document().render(*GaugeRenderer::AggScope(renderer),
                      wxRect2DDouble(area.x, area.y, area.width, area.height));
    renderer.setAntialiased(wasAntialiased);
}

const wxImage& PlaceholderIcon::whiteImage() {
    const wxSize size(static_cast<int>(document().viewBox().m_width),
                      static_cast<int>(document().viewBox().m_height));
    // An icon without a usable size yields an invalid image, which callers must expect.
    if (white.IsOk() || size.x <= 0 || size.y <= 0) return white;
    // The difference between both backgrounds tells how transparent the icon is.
    const wxImage dark = iconOnGrey(document(), size, 0);
    const wxImage light = iconOnGrey(document(), size, 255);
    white.Create(size, false);
    white.Clear(255);
    white.SetAlpha();
    // A covered pixel looks the same on both grounds, so the difference 0 gives alpha 255; an
    // untouched one differs by 255 and gets 0. One channel is enough, as both grounds are grey.
    for (int pixel = 0; pixel < size.x * size.y; ++pixel)
        white.GetAlpha()[pixel] = 255 - (light.GetData()[3 * pixel] - dark.GetData()[3 * pixel]);
    return white;
}
