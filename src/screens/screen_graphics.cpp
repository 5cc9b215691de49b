/*
 * Binds a setup's font manager to the renderers that draw the setup's pages.
 */
#include "screens/screen_graphics.h"

#include "gauges/gauge_renderer.h"
#include "graphics/fonts/font_manager.h"

ScreenGraphics::ScreenGraphics(Setup& setup) : fonts(FontManager::of(setup)) {}

std::unique_ptr<GaugeRenderer> ScreenGraphics::createRenderer() const {
    return std::make_unique<GaugeRenderer>(fonts);
}
