/*
 * Draws an item of unknown type as a red outline, and refuses to create such an item.
 */
#include "gauges/unknown_gauge.h"

#include <stdexcept>

#include "gauges/gauge_renderer.h"

void UnknownGauge::draw(GaugeRenderer& renderer) {
    renderer.setPen({255, 0, 0});
    renderer.drawRectangleOutline(wxRect(size()));
}

void UnknownGauge::add(const wxRect&) {
    throw std::domain_error("Should not be able to add an UnknownGauge");
}
