/*
 * Draws a straight bar and defines its property rows. The values live in the base class;
 * geometry() gathers those that decide the shape, and draw() adds colours and gradients and hands
 * both to a BarGaugePainter. The type code decides direction and shape, and a triangular bar
 * offers fewer rows than a rectangular one.
 */
#include "gauges/types/linear_bar_gauge.h"

#include <cmath>

#include "gauges/gauge_properties.h"
#include "gauges/types/bar_gauge_painter.h"
#include "setup/displaytypes/display_type_info.h"

LinearBar LinearBarGauge::geometry() const {
    const BarScale drawn = scale().drawable();
    // A NaN preview would give the painter no position, so the bar then stands at the start of the
    // drawable scale.
    return {.bounds = boundingRect(),
            .scale = drawn,
            .value = std::isnan(preview) ? drawn.start : preview,
            .isVertical = isVertical(),
            .isTriangular = isTriangular(),
            .isSquare = isSquare.value(),
            .fillsFromCentre = fillsFromCentre.value(),
            .isSingleLine = isSingleLine.value(),
            .isSmooth = smoothPosition(),
            .flipX = flipX(),
            .flipY = flipY(),
            .cornerRadius = cornerRadius.value()};
}

void LinearBarGauge::draw(GaugeRenderer& renderer) {
    BarGaugePainter::Look look{.line = lineColour.value(),
                               .fill = {fillColour.value(), &fillGradient.shown()},
                               .hasSeparators = hasSeparators.value()};
    // A colour from the colour controller replaces the fill colour together with its gradient.
    if (const auto controlled = controlledColourOnScale()) look.fill = {*controlled};
    // With a transparent background, look.background keeps its initial state.
    if (!hasTransparentBackground.value())
        look.background = {backgroundColour.value(), &backgroundGradient.shown()};
    BarGaugePainter(renderer, geometry()).paint(look);
}

void LinearBarGauge::defineProperties(GaugeProperties& rows) {
    const quor::BoolPropertyPolicy flag;
    BarBaseGauge::defineProperties(rows);
    addInputPreviewProperty(rows);
    if (!isTriangular()) {
        // The radius can be edited just in square mode, without filling from the centre and
        // without single line mode. The condition is a function, so it is evaluated on the present
        // values.
        rows.add("gauge/cornerRadius", cornerRadius).setEnabledWhen(rows.when([this] {
            return isSquare.value() && !fillsFromCentre.value() && !isSingleLine.value();
        }));
        // This row and the next write through setters of the base class instead of binding the
        // value directly, unlike the corner radius.
        rows.add(
            "gauge/fillBarFromCenter", [this] { return fillsFromCentre.value(); },
            &BarBaseGauge::setFillFromCentre, flag);
        rows.add(
            "gauge/singleLineMode", [this] { return isSingleLine.value(); }, &BarBaseGauge::setSingleLineMode,
            flag);
    }
    rows.add("gauge/separatorsBetweenBars", hasSeparators);
    if (!isTriangular()) rows.add("gauge/squareMode", isSquare);
    if (displayType().smoothPosition.canBeAvailable()) addSmoothPositionProperty(rows);
    if (displayType().flip.canBeAvailable()) {
        rows.add("gauge/flipX", &BarBaseGauge::flipX, &BarBaseGauge::setFlipX, flag);
        rows.add("gauge/flipY", &BarBaseGauge::flipY, &BarBaseGauge::setFlipY, flag);
    }
    rows.addColourController();
}
