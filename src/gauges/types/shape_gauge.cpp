/*
 * Draws a shape with an outline and one of three kinds of fill, and offers its values for editing.
 * draw() first decides on the fill and sets pen and brush, which both ways of drawing then use.
 * Unrotated simple figures go to the renderer's own drawing calls; everything else becomes a path
 * from ShapeOutline that is filled and stroked. The setters for the shape and the two-colour
 * gradient wrap their changes in undo steps, and the property rows call them instead of writing
 * the values directly.
 */
#include "gauges/types/shape_gauge.h"

#include "framework/base/translate.h"
#include "gauges/gauge_features.h"
#include "gauges/gauge_gradient_items.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "graphics/colours/gradient_span.h"
#include "setup/displaytypes/display_type_info.h"
#include "widgets/graphics/agg_surface.h"

using quor::ColourRgba;
using quor::translate;

namespace {

// Marker has to stay the last choice, because defineFigureProperties() removes it by position for
// displays that can't have markers.
quor::ChoicePolicy<ShapeType> shapeChoices() {
    return quor::ChoicePolicy<ShapeType>({{translate("Rectangle"), ShapeType::Rectangle},
                                          {translate("Ellipse"), ShapeType::Ellipse},
                                          {translate("Rounded Rectangle"), ShapeType::RoundedRectangle},
                                          {translate("Marker"), ShapeType::Marker}},
                                         ShapeType::Rectangle);
}

} // namespace

ShapeGauge::ShapeGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : Gauge(model, std::move(item), typeNumber) {
    // The gradient reports its changes through a signal of its own, so the redraw has to be
    // requested here.
    backgroundGradient.changed.connect(this, [this] { invalidate(); });
}

// ---- Edits

void ShapeGauge::setShape(ShapeType wanted) {
    if (!mayWrite()) return;
    // One undo step covers the shape and the gradient switch, so undoing it brings both back
    // together.
    const SetupUndoScope step(getSetup(), translate("Set Shape Type"));
    setValue(shape, wanted);
    // draw() looks at this switch without regard to the shape, so it has to be cleared here when
    // the rectangle is left.
    if (wanted != ShapeType::Rectangle) setValue(gradientFill, false);
    updateDisplayName();
}

void ShapeGauge::setGradientFill(bool isOn) {
    if (!mayWrite()) return;
    const SetupUndoScope step(getSetup(),
                              isOn ? translate("Enable Gradient Fill") : translate("Disable Gradient Fill"));
    setValue(gradientFill, isOn);
}

// ---- The item

quor::String ShapeGauge::inputText() const {
    // A stored number that matches none of the choices gives an empty text, and the gauge is then
    // listed as a rectangle.
    const quor::String shapeName = shapeChoices().textOf(shape.value());
    return shapeName.empty() ? shapeChoices().textOf(ShapeType::Rectangle) : shapeName;
}

void ShapeGauge::takePageDefaults() {
    lineColour.resetTo(pageDefaults().line);
    fillColour.resetTo(pageDefaults().fill);
}

void ShapeGauge::add(const wxRect& rect) {
    // The colours have to be set before writeValues() stores them, and so does the geometry.
    takePageDefaults();
    writeIdentity();
    setGeometry(rect);
    writeValues(x, y, width, height, lineColour, fillColour, transparentBackground, shape, thickness,
                cornerRadius, aspectRatio, angle, widthPercent, gradientFill, gradientDirection,
                gradientStart, gradientEnd);
}

void ShapeGauge::load() {
    takePageDefaults();
    loadCommon();
    loadValues(lineColour, fillColour, transparentBackground, shape, thickness, cornerRadius, aspectRatio,
               angle, widthPercent, gradientFill, gradientDirection, gradientStart, gradientEnd);
    resetUndrawn(*this, transparentBackground, angle);
    backgroundGradient.gradient = loadGaugeGradient(*item(), ColourGradient::FillType::Background);
    // The search for the preset compares with the gradient, so the gradient has to be loaded
    // first.
    backgroundPreset.follow(findPresetItem(*item(), backgroundGradient.gradient));
}

// ---- Drawing

void ShapeGauge::draw(GaugeRenderer& renderer) {
    // The first condition that holds decides: a controlled colour beats transparency, transparency
    // beats the background gradient, and that beats the two colours. A transparent gauge with
    // gradientFill on thus stays Plain, with a brush whose alpha is 0.
    Fill fill = Fill::Plain;
    ColourRgba colour = fillColour.value();
    if (const std::optional<ColourRgba> controlled = controlledColour())
        colour = *controlled;
    else if (transparentBackground.value())
        colour.alpha = 0;
    else if (backgroundGradient.shown().style != ColourGradient::Style::None)
        fill = Fill::Gradient;
    else if (gradientFill.value())
        fill = Fill::TwoColours;

    // A thin border is 1 pixel wide, a thick one 3. Pen and brush are set before either way of
    // drawing is tried, since drawAsPath() reads them back from the renderer.
    renderer.setPen(lineColour.value(), thickness.value() == Thickness::Thin ? 1 : 3);
    renderer.setBrush(colour);
    if (!drawInWholePixels(renderer, fill)) drawAsPath(renderer, fill);
}

bool ShapeGauge::drawInWholePixels(GaugeRenderer& renderer, Fill fill) const {
    const wxRect box(size());
    // Any rotation needs a path, even for a plain rectangle. This test has to stay ahead of the
    // drawing calls, because the caller draws the path after a false result.
    if (angle.value() != 0) return false;
    if (fill == Fill::TwoColours && shape.value() == ShapeType::Rectangle) {
        renderer.fillRectangleTwoColour(box, gradientStart.value(), gradientEnd.value(),
                                        gradientDirection.value());
        // The outline comes after the fill, so that the fill can't cover it.
        renderer.drawRectangleOutline(box);
        return true;
    }
    // What is left with two colours here is a figure other than a rectangle, and the background
    // gradient needs a path for each shape.
    if (fill != Fill::Plain) return false;
    // A marker, or a number that is no known shape, ends in the last branch and is left to
    // drawAsPath().
    if (shape.value() == ShapeType::Rectangle)
        renderer.drawRectangle(box);
    else if (shape.value() == ShapeType::Ellipse)
        renderer.drawEllipse(box);
    else if (shape.value() == ShapeType::RoundedRectangle)
        renderer.drawRoundedRectangle(box, cornerRadius.value());
    else
        return false;
    return true;
}

void ShapeGauge::drawAsPath(GaugeRenderer& renderer, Fill fill) const {
    // The box is in bitmap coordinates, while the path is built from the gauge's size and starts
    // out relative to the box's corner.
    const wxRect box = renderer.toBitmap(wxRect(size()));
    agg::path_storage path =
        ShapeOutline{shape.value(),       size(),       cornerRadius.value(), widthPercent.value(),
                     aspectRatio.value(), angle.value()}
            .path();
    // fillPathGradient() takes the path while it is still relative to the box, so this has to
    // happen before the path is moved.
    if (fill == Fill::Gradient) {
        const GradientSpan upwards =
            GradientSpan::fillAxis({.y = box.y, .height = box.height, .isVertical = true});
        renderer.fillPathGradient(path, backgroundGradient.shown(), upwards);
    }
    // The canvas is used directly from here on, so the path needs the position of the box in the
    // bitmap.
    path.translate_all_paths(box.x, box.y);
    const GaugeRenderer::AggScope canvas(renderer);
    if (fill == Fill::Plain) canvas->fillShape(path, renderer.brushColour());
    if (fill == Fill::TwoColours) {
        canvas->rasterizer().reset();
        // fillWithTwoColours() gets no path; it fills what the rasterizer holds, so the path has
        // to be added first.
        canvas->rasterizer().add_path(path);
        fillWithTwoColours(*canvas, box);
    }
    // An outline in the colour of a plain fill wouldn't stand out and is skipped. Both kinds of
    // gradient get their outline in any case.
    if (fill != Fill::Plain || renderer.penColour() != renderer.brushColour())
        canvas->strokeShape(path, renderer.penWidth(), renderer.penColour());
}

void ShapeGauge::fillWithTwoColours(qwx::AggSurface& canvas, const wxRect& box) const {
    const Direction direction = gradientDirection.value();
    ColourRgba first = gradientStart.value(), last = gradientEnd.value();
    // The table below runs from left to right or from top to bottom, so the other two directions
    // exchange its ends. For Up with a white start and a black end, the table begins with black at
    // the top and reaches white at the bottom.
    if (direction == Direction::Left || direction == Direction::Up) std::swap(first, last);
    std::array<ColourRgba, 256> colours;
    for (int step = 0; step < 256; ++step) {
        // Signed integers let a channel fall as well as rise. From 255 to 0, step 128 gives 255 -
        // 128 = 127. Step 0 gives exactly the first colour and step 255 exactly the last.
        const auto mix = [step](int from, int to) { return uint8_t(from + (to - from) * step / 255); };
        colours[step] = {mix(first.red, last.red), mix(first.green, last.green), mix(first.blue, last.blue)};
    }
    // GetBottom() and GetRight() are the last pixels inside the box: with y = 10 and a height of
    // 80, the gradient ends at 89.
    if (direction == Direction::Up || direction == Direction::Down)
        canvas.fillGradientY(colours, box.y, box.GetBottom());
    else
        canvas.fillGradientX(colours, box.x, box.GetRight());
}

// ---- Properties

void ShapeGauge::defineProperties(GaugeProperties& rows) {
    Gauge::defineProperties(rows);
    rows.addSize();
    rows.addVisibility();
    rows.add("gauge/lineColour", lineColour);
    // The fill colour can't be edited while one of the gradients is set to take its place. The
    // stored gradient decides here, not the previewed one that draw() uses.
    rows.add("gauge/fillColour", fillColour).setEnabledWhen(rows.when([this] {
        return !gradientFill.value() && backgroundGradient.gradient.style == ColourGradient::Style::None;
    }));
    if (displayType().shapeFill.canBeAvailable()) {
        rows.add("gauge/transparentBackground", transparentBackground);
        const auto isFilled = rows.when([this] { return !transparentBackground.value(); });
        rows.addGradient("gauge/bgGradient", backgroundGradient).setEnabledWhen(isFilled);
    }
    defineFigureProperties(rows);
    defineGradientProperties(rows);
    rows.addColourController();
}

void ShapeGauge::defineFigureProperties(GaugeProperties& rows) {
    quor::ChoicePolicy<ShapeType> shapes = shapeChoices();
    // This relies on Marker being the last entry of shapeChoices().
    if (!displayType().markerShape.canBeAvailable()) shapes.choices.pop_back();
    const auto getShape = [this] { return shape.value(); };
    // The row uses setShape() so that the gradient switch and the display name follow the new
    // shape.
    rows.add({"gauge/Shape/shape", GaugeCategory::Appearance}, getShape, &ShapeGauge::setShape, shapes);
    rows.addAntiAliasing();
    // These are the two figures for which ShapeOutline uses the radius.
    const auto hasRoundCorners = [this] {
        return shape.value() == ShapeType::RoundedRectangle || shape.value() == ShapeType::Marker;
    };
    rows.add("gauge/cornerRadius", cornerRadius).setEnabledWhen(rows.when(hasRoundCorners));
    const auto isMarker = rows.when([this] { return shape.value() == ShapeType::Marker; });
    rows.add("gauge/arrowAspectRatio", aspectRatio).setEnabledWhen(isMarker);
    rows.add("gauge/shapeWidthPercent", widthPercent).setEnabledWhen(isMarker);
    const auto canTurn = rows.when([this] { return displayType().shapeAngle.canBeAvailable(); });
    rows.add("gauge/angleDegrees", angle).setEnabledWhen(canTurn);
    const quor::ChoicePolicy<Thickness> thicknesses(
        {{translate("Thin"), Thickness::Thin}, {translate("Thick"), Thickness::Thick}}, Thickness::Thick);
    rows.add({"gauge/Shape/borderThickness", GaugeCategory::Appearance}, thickness, thicknesses);
}

void ShapeGauge::defineGradientProperties(GaugeProperties& rows) {
    const auto isOn = [this] { return gradientFill.value(); };
    // The row goes through the setter, which names the undo step after the new state.
    rows.add("gauge/gradientFillEnable", isOn, &ShapeGauge::setGradientFill, quor::BoolPropertyPolicy());
    const quor::ChoicePolicy<Direction> directions({{translate("Right"), Direction::Right},
                                                    {translate("Left"), Direction::Left},
                                                    {translate("Up"), Direction::Up},
                                                    {translate("Down"), Direction::Down}},
                                                   Direction::Right);
    rows.add("gauge/gradientDirection", gradientDirection, directions);
    rows.add("gauge/gradientStartColour", gradientStart);
    rows.add("gauge/gradientEndColour", gradientEnd);
}
