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
    // It is the editor's picture, and smooth whatever the display can do.
    const bool wasAntialiased = renderer.isAntialiased();
    renderer.setAntialiased(true);
    document().render(*GaugeRenderer::AggScope(renderer),
                      wxRect2DDouble(area.x, area.y, area.width, area.height));
    renderer.setAntialiased(wasAntialiased);
}

const wxImage& PlaceholderIcon::whiteImage() {
    const wxSize size(static_cast<int>(document().viewBox().m_width),
                      static_cast<int>(document().viewBox().m_height));
    if (white.IsOk() || size.x <= 0 || size.y <= 0) return white;
    // The less of the ground shows through, the more the icon covers.
    const wxImage dark = iconOnGrey(document(), size, 0);
    const wxImage light = iconOnGrey(document(), size, 255);
    white.Create(size, false);
    white.Clear(255);
    white.SetAlpha();
    for (int pixel = 0; pixel < size.x * size.y; ++pixel)
        white.GetAlpha()[pixel] = 255 - (light.GetData()[3 * pixel] - dark.GetData()[3 * pixel]);
    return white;
}
