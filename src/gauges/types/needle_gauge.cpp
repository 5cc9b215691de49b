/*
 * Shows a value as a turning needle or as a growing arc, with both forms sharing one set of stored
 * properties. Adding or loading fills these properties, and recalculate() refits centre and radii
 * to the gauge's size while autoSize is on. geometry() then gathers them into a NeedleGeometry,
 * from which drawing, bounds check and selection overlay are computed. The value drawn is the
 * shared preview field. Code that depends on the form asks isArc(), so the type code must be
 * settled before defaults are chosen.
 */
#include "gauges/types/needle_gauge.h"

#include <cmath>

#include <agg_arc.h>

#include "framework/base/translate.h"
#include "gauges/gauge_gradient_items.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/gauge_selection.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "graphics/colours/gradient_span.h"
#include "setup/displaytypes/display_type_info.h"
#include "widgets/graphics/agg_surface.h"

using quor::ColourRgba;
using quor::translate;

namespace {

// Limits a needle length or base width to 2 to 10000: 0 becomes 2, and 20000 becomes 10000.
template <class Pixels>
Pixels usableNeedleSize(Pixels wanted) {
    return std::clamp<Pixels>(wanted, 2, 10000);
}

bool isNeedleCode(uint16_t code) {
    return code == GAUGE_RTACHO_BMP || code == GAUGE_ARC;
}

/// Returns a slightly lighter colour for a dark one, and a slightly darker colour for a light one.
ColourRgba contrastTo(ColourRgba colour) {
    // A weighted brightness of 128 or more counts as light and moves towards black.
    const int luminance = int(0.587 * colour.green + 0.299 * colour.red + 0.114 * colour.blue);
    const int target = luminance >= 128 ? 0 : 255;
    // Goes three tenths of the way to the goal, so a black channel becomes 76 and a white one 178.
    // Alpha moves towards opaque for light and dark colours alike.
    const auto towards = [](int goal, int own) { return uint8_t((goal - own) * 0.3 + own); };
    return {towards(target, colour.red), towards(target, colour.green), towards(target, colour.blue),
            towards(255, colour.alpha)};
}

// Draws the band as one thick stroke along its middle line. A turn that isn't finite has no angle
// to start from, so nothing is drawn then.
void outlineSweptBand(GaugeRenderer& renderer, const NeedleGeometry& shape, ColourRgba colour) {
    if (!std::isfinite(shape.turn)) return;
    // Here 0 degrees is straight down, but AGG counts from the right, hence the added quarter
    // turn. Both grow clockwise on a bitmap, whose y axis points down.
    const double from = std::fmod(shape.startAngle + shape.turn, 360) + 90;
    const int degrees = shape.endAngle - shape.startAngle;
    // An end below the start passes through zero: from 315 to 225 the difference is -90, which
    // gives a sweep of 270. More than a whole turn is cut to 360.
    const int sweep = degrees >= 0 ? std::min(degrees, 360) : degrees % 360 + 360;
    const wxPoint centre = renderer.toBitmap(shape.centre);
    // With offset 10 and length 20 the stroke runs at radius 15 and is 10 wide, so it covers the
    // radii from 10 to 20.
    const int radius = (shape.length + shape.offset) / 2;
    agg::arc middle(centre.x, centre.y, radius, radius, agg::deg2rad(from), agg::deg2rad(from + sweep));
    agg::conv_stroke<agg::arc> band(middle);
    band.width(shape.length - shape.offset);

    const bool wasAntialiased = renderer.isAntialiased();
    renderer.setAntialiased(true);
    GaugeRenderer::AggScope(renderer)->strokeShape(band, 1, colour);
    renderer.setAntialiased(wasAntialiased);
}

} // namespace

NeedleGauge::NeedleGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : Gauge(model, std::move(item), typeNumber),
      length(20, usableNeedleSize<int16_t>),
      baseWidth(2, usableNeedleSize<uint16_t>) {
    // The gradient isn't a VidProperty but signals its own changes; this connection makes them
    // invalidate the gauge.
    fillGradient.changed.connect(this, [this] { invalidate(); });
}

// ---- Edits

void NeedleGauge::setGaugeType(uint16_t code) {
    // Leaves before the undo scope opens, so a refused or pointless change adds no undo step.
    if (!mayWrite() || !isNeedleCode(code) || code == typeCode) return;
    const SetupUndoScope step(getSetup(), translate("Change gauge type"));
    typeCode = code;
    // A name chosen by the user survives. Otherwise the name becomes the title of the new type, so
    // typeCode must change first.
    if (!isUserNamed()) setName(type().title());
    writeIdentity();
    // The set of rows depends on isArc(), so the old rows no longer fit.
    queuePropertyRebuild();
}

NeedleGeometry NeedleGauge::geometry() const {
    return {.centre = {centreX.value(), centreY.value()},
            .offset = centreOffset.value(),
            .length = length.value(),
            .baseWidth = baseWidth.value(),
            .startAngle = startAngle.value(),
            .endAngle = endAngle.value(),
            .turn = isArc() ? 0 : angleOffset.value()};
}

void NeedleGauge::setArcThickness(uint16_t thickness) {
    if (!mayWrite()) return;
    const SetupUndoScope step(getSetup(), translate("Set arc gauge thickness"));
    // The outer radius stays and the inner one follows. With a length of 20, a thickness of 5
    // gives 15, a thickness of 0 counts as 1 and gives 19, and a thickness of 30 gives 0.
    setValue(centreOffset, int16_t(std::max(0, length.value() - std::max<int>(1, thickness))));
}

// ---- The item

void NeedleGauge::takePageDefaults() {
    lineColour.resetTo(pageDefaults().line);
}

void NeedleGauge::initPreviewValue() {
    // Acts on the first call alone, so loading again keeps the preview value. An arc starts at its
    // end value, where it is fully visible, and a needle starts at its start value.
    if (!std::exchange(hasPreview, true)) preview = isArc() ? endValue.value() : startValue.value();
}

void NeedleGauge::add(const wxRect& rect) {
    // recalculate() reads autoSize and centreOffset, so both get their values before the size is
    // set. The larger write follows setGeometry() and so stores the values as they are after it.
    autoSize.assign(true);
    centreOffset.assign(isArc() ? 10 : 0);
    writeValues(autoSize);
    takePageDefaults();
    writeIdentity();
    setGeometry(rect);
    writeValues(x, y, width, height, lineColour, startValue, endValue, centreX, centreY, centreOffset, length,
                startAngle, endAngle, drawsCentre, baseWidth, angleOffset);
    background.add();
    initPreviewValue();
}

void NeedleGauge::load() {
    const auto code = item()->getValueOr<uint16_t>(VID_GAUGE, typeCode);
    // The type must be known before the defaults below, which differ for an arc. An unknown code
    // leaves the present type, and the rows are rebuilt only if the type really changes.
    if (isNeedleCode(code) && std::exchange(typeCode, code) != code) queuePropertyRebuild();
    loadCommon();
    takePageDefaults();
    // An item without a stored length counts as sized automatically. These resets must precede
    // loadValues(), or they would replace what the item has stored.
    autoSize.resetTo(!item()->hasValue(VID_SIZE));
    centreOffset.resetTo(isArc() ? 10 : 0);
    loadValues(lineColour, startValue, endValue, centreX, centreY, centreOffset, length, startAngle, endAngle,
               drawsCentre, baseWidth, angleOffset, autoSize);
    background.load();
    fillGradient.gradient = loadGaugeGradient(*item(), ColourGradient::FillType::Fill);
    fillPreset.follow(findPresetItem(*item(), fillGradient.gradient));
    initPreviewValue();
}

void NeedleGauge::recalculate() {
    // A background picture dictates the gauge's size, and the fit below needs that size.
    if (!isResizable()) takeSize(background.image().GetSize());
    if (!autoSize.value()) return;
    // The fit starts from the present values: an arc keeps its thickness, and a needle keeps its
    // offset from the centre.
    const NeedleGeometry fitted =
        isArc() ? geometry().arcFittedTo(size()) : geometry().needleFittedTo(size());
    centreOffset.assign(quor::NearestInteger{fitted.offset});
    length.assign(quor::NearestInteger{fitted.length});
    centreX.assign(quor::NearestInteger{fitted.centre.x});
    centreY.assign(quor::NearestInteger{fitted.centre.y});
    writeValues(autoSize, centreOffset, length, centreX, centreY);
}

NeedleGeometry NeedleGauge::drawnGeometry() const {
    NeedleGeometry shape = geometry();
    // The stored offset stays negative; just the shape used for drawing and bounds is limited.
    if (isArc()) shape.offset = std::max(0, shape.offset);
    return shape;
}

wxRect NeedleGauge::drawnBounds() const {
    const NeedleGeometry shape = drawnGeometry();
    // The hub lies around the centre, which a needle with a small sweep or a large offset may not
    // cover, so its rectangle is joined to the sweep's.
    return hasHub() ? shape.sweepBounds().Union(shape.hubRect()) : shape.sweepBounds();
}

void NeedleGauge::validate(SetupCheckModel& checks) {
    Gauge::validate(checks);
    validateInput(checks);
    // The bounds are relative to the gauge and must be moved by its position before they are
    // compared with the screen.
    wxRect reach = drawnBounds();
    reach.Offset(position());
    if (!wxRect(0, 0, int(displayType().width), int(displayType().height)).Contains(reach))
        reportError(checks, translate("Will draw out of bounds of the screen"));
}

// ---- Drawing

std::optional<ColourRgba> NeedleGauge::controlledLineColour() {
    const auto [lower, upper] = std::minmax(startValue.value(), endValue.value());
    return controlledColour(lower, upper);
}

void NeedleGauge::draw(GaugeRenderer& renderer) {
    const bool wasAntialiased = renderer.isAntialiased();
    if (!antiAliasing() && renderer.isAntialiasingAllowed()) renderer.setAntialiased(true);
    // The picture comes first, so that the needle or arc lies on top. It gets the rotation
    // directly and therefore turns for an arc too, although geometry() reports no turn for one.
    renderer.drawBitmap(turnedBackground(angleOffset.value()), {0, 0});
    isArc() ? drawArc(renderer) : drawNeedle(renderer);
    renderer.setAntialiased(wasAntialiased);
}

const wxImage& NeedleGauge::turnedBackground(double degrees) {
    const wxImage& source = background.image();
    if (degrees == 0 || !source.IsOk()) return source;
    const wxPoint centre = geometry().centre;
    // IsSameAs() compares the shared image data, not the pixels, so this test is cheap. The copy
    // kept in the cache holds that data alive. The returned reference can change its content when
    // a later call asks for another angle, centre or picture.
    if (!turned.source.IsSameAs(source) || turned.degrees != degrees || turned.centre != centre)
        turned = {source, degrees, centre, rotateBitmap(source, degrees, centre.x, centre.y)};
    return turned.picture;
}

void NeedleGauge::drawArc(GaugeRenderer& renderer) {
    const NeedleGeometry shape = drawnGeometry();
    const auto [from, to] = shape.sweepTo(preview, startValue.value(), endValue.value());
    renderer.setBrush(controlledLineColour().value_or(lineColour.value()));
    // On a falling scale the sweep runs backwards, so its ends are put in ascending order for the
    // smooth variant. The other call receives them in the order of the sweep.
    if (displayType().antiAliasingOptions.canBeAvailable())
        renderer.fillRingSectorSmooth(shape.centre, shape.offset, shape.length, std::min(from, to),
                                      std::max(from, to));
    else
        renderer.fillRingSector(shape.centre, shape.offset, shape.length, float(from), float(to));
}

void NeedleGauge::drawNeedle(GaugeRenderer& renderer) {
    // Uses the stored geometry, because a negative offset is meaningful for a needle: its base
    // then lies beyond the centre, opposite the tip.
    const NeedleGeometry shape = geometry();
    const std::optional<ColourRgba> controlled = controlledLineColour();
    renderer.setPen(controlled.value_or(lineColour.value()));
    renderer.setBrush(renderer.penColour());
    const ColourGradient& gradient = fillGradient.shown();
    // A colour from the colour controller takes precedence over the gradient.
    const bool hasGradient = !controlled && gradient.style != ColourGradient::Style::None;
    // The span covers the whole gauge, so needle and hub show parts of one common gradient and it
    // doesn't move with the needle.
    const GradientSpan span = spanOver(renderer.toBitmap(wxRect(size())), gradient);

    const auto corners = shape.needleAt(shape.sweepTo(preview, startValue.value(), endValue.value()).to);
    // Below a width of 2 both base corners coincide and a polygon would have no area, so a line
    // runs from the base to the tip.
    if (shape.baseWidth < 2)
        renderer.drawLine(corners[0], corners[1]);
    else if (hasGradient)
        renderer.fillPolygonGradient(corners, gradient, span);
    else
        renderer.fillPolygon(corners);

    if (!hasHub()) return;
    if (hasGradient)
        renderer.fillEllipseGradient(shape.hubRect(), gradient, span);
    else
        renderer.fillEllipse(shape.hubRect());
}

void NeedleGauge::drawOverlay(GaugeRenderer& renderer) {
    if (renderer.isPreview() || !isValid() || !model().gaugeSelection().isSelected(*this)) return;
    ColourRgba colour = lineColour.value();
    renderer.setPen(contrastTo(colour));
    // The first outline includes the hub and the second doesn't; without a hub the two coincide.
    renderer.drawRectangleOutline(drawnBounds());
    renderer.drawRectangleOutline(drawnGeometry().sweepBounds());
    // Reduced to about half opacity after the pen is set, so the gauge stays visible under the
    // band while the outlines keep their contrast.
    colour.alpha = 127;
    outlineSweptBand(renderer, drawnGeometry(), colour);
}

// ---- Properties

void NeedleGauge::defineProperties(GaugeProperties& rows) {
    rows.addNames();
    rows.addInput("gauge/input", inputRef);
    rows.addInputFilter();
    // The traits come from a function, so they can follow later changes of the start and end
    // values.
    rows.addPreview("gauge/inputPreviewValue", preview, inputRef,
                    [this] { return scaleBuddyTraits(startValue.value(), endValue.value()); });
    rows.addPosition();
    rows.addSize();
    rows.addVisibility();
    rows.add("gauge/angleDegrees", angleOffset);
    rows.addAntiAliasing();
    quor::Property& line = rows.add("gauge/lineColour", lineColour);
    if (!isArc() && displayType().needleFillGradient.canBeAvailable()) {
        // The line colour is locked while a gradient is set. The condition reads the stored
        // gradient, whereas drawing uses shown().
        line.setEnabledWhen(
            rows.when([this] { return fillGradient.gradient.style == ColourGradient::Style::None; }));
        rows.addGradient("gauge/fillGradient", fillGradient);
    }
    background.defineProperties(rows);
    if (displayType().hasArcGauge) {
        const quor::ChoicePolicy<uint16_t> types(
            {{translate("Arc"), GAUGE_ARC}, {translate("Needle"), GAUGE_RTACHO_BMP}}, GAUGE_RTACHO_BMP);
        rows.add({"gauge/type", GaugeCategory::Design}, &Gauge::typeNumber, &NeedleGauge::setGaugeType,
                 types);
    }
    // Both functions offer the same stored values under different names: length is the outer
    // radius of an arc or the length of a needle, and centreOffset is the inner radius or the
    // offset of the base.
    isArc() ? defineArcProperties(rows) : defineNeedleProperties(rows);
    rows.add("gauge/startValue", startValue, rows.number(inputRef));
    rows.add("gauge/endValue", endValue, rows.number(inputRef));
    rows.addColourController();
}

void NeedleGauge::defineArcProperties(GaugeProperties& rows) {
    constexpr GaugeCategory arc = GaugeCategory::Arc;
    const auto isPlacedByHand = rows.when([this] { return !autoSize.value(); });
    rows.add({"gauge/Arc/autoSize", arc}, autoSize);
    rows.add({"gauge/Arc/centreX", arc}, centreX).setEnabledWhen(isPlacedByHand);
    rows.add({"gauge/Arc/centreY", arc}, centreY).setEnabledWhen(isPlacedByHand);
    rows.add({"gauge/Arc/outerRadius", arc}, length).setEnabledWhen(isPlacedByHand);
    // Stays enabled with automatic size, since the fit keeps the thickness. In a 40 by 40 gauge
    // with radii 10 and 20, an inner radius of 5 makes the arc 15 thick, and the fit returns 20
    // and 5 again.
    rows.add({"gauge/Arc/innerRadius", arc}, centreOffset);
    // The thickness isn't stored; it is computed from both radii, and setting it moves the inner
    // one.
    const auto thickness = [this] { return uint16_t(geometry().thickness()); };
    rows.add({"gauge/Arc/thickness", arc}, thickness, &NeedleGauge::setArcThickness,
             quor::BoundedIntPolicy::fullRange<uint16_t>());
    rows.add({"gauge/Arc/startAngle", arc}, startAngle);
    rows.add({"gauge/Arc/endAngle", arc}, endAngle);
}

void NeedleGauge::defineNeedleProperties(GaugeProperties& rows) {
    constexpr GaugeCategory needle = GaugeCategory::Needle;
    const auto isPlacedByHand = rows.when([this] { return !autoSize.value(); });
    rows.add({"gauge/Needle/autoSize", needle}, autoSize);
    rows.add({"gauge/Needle/centreX", needle}, centreX).setEnabledWhen(isPlacedByHand);
    rows.add({"gauge/Needle/centreY", needle}, centreY).setEnabledWhen(isPlacedByHand);
    // Can be edited with automatic size too, because the fit reads this offset but doesn't change
    // it.
    rows.add({"gauge/Needle/centreOffset", needle}, centreOffset);
    rows.add({"gauge/Needle/needleLength", needle}, length).setEnabledWhen(isPlacedByHand);
    rows.add({"gauge/Needle/startAngle", needle}, startAngle);
    rows.add({"gauge/Needle/endAngle", needle}, endAngle);
    rows.add({"gauge/Needle/baseWidth", needle}, baseWidth);
    rows.add({"gauge/Needle/drawCentre", needle}, drawsCentre);
}
