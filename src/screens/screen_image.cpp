/*
 * Draws a page into an image that is kept between calls. The renderer is attached to it, takes the
 * page's colour and antialiasing, and is then passed to the page's gauge model.
 */
#include "screens/screen_image.h"

#include <wx/scopeguard.h>

#include "gauges/gauge_model.h"
#include "gauges/gauge_renderer.h"
#include "screens/screen_graphics.h"
#include "screens/screen_page.h"
#include "setup/model/setup.h"

ScreenImage::ScreenImage(const ScreenGraphics& graphics) : renderer(graphics.createRenderer()) {}

ScreenImage::~ScreenImage() = default;

void ScreenImage::setPreview(bool isPreview) {
    renderer->setPreview(isPreview);
}

const wxImage& ScreenImage::render(const ScreenPage& page) {
    // Copies of a wxImage share their pixels, so drawing into a picture that a caller still holds
    // would change it.
    const bool isOwn = pixels.IsOk() && pixels.GetRefData()->GetRefCount() == 1;
    if (!isOwn || pixels.GetSize() != page.screenSize()) pixels = wxImage(page.screenSize(), false);

    renderer->attachBitmap(pixels);
    // Detaches the bitmap even if drawing throws.
    wxON_BLOCK_EXIT_OBJ0(*renderer, GaugeRenderer::detachBitmap);
    renderer->setOrigin({0, 0});
    renderer->setBrush(page.defaults().screen);
    renderer->clear();
    renderer->setAntialiasedByDefault(page.effectiveShapeAntiAlias());
    renderer->setFontsAntialiasedByDefault(page.effectiveFontAntiAlias());
    page.gaugeModel().drawPage(*renderer);
    return pixels;
}

wxImage ScreenImage::renderPreview(const ScreenPage& page) {
    if (page.getSetup().getSetupKind() == Setup::Kind::Locked) return page.storedImage();
    setPreview(true);
    return render(page);
}
