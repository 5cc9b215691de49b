/*
 * Draws a tacho as a row of bars and makes its limit areas flash. `draw` builds a new
 * `BarTachoLayout` from the scale and size, and the painting, outline and label steps read their
 * positions from it. `paintAreas` asks `shownValue` for the value of the current flash phase, then
 * calls `paintBars` for one coloured area after another, with the clip narrowed to that area's
 * columns. The phase is kept in `litSince`, which moves on only when `shownValue` is called, so
 * flashing depends on repeated drawing.
 */
#include "gauges/types/bar_tacho_gauge.h"

#include <array>

#include "framework/base/translate.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/types/bar_tacho_layout.h"
#include "graphics/colours/gradient_span.h"
#include "graphics/fonts/gauge_font_property.h"
#include "setup/displaytypes/display_type_info.h"
#include "widgets/properties/property_errors.h"

using quor::ColourRgba;

namespace {

constexpr int tachoTickLength = 5;
constexpr int tachoLabelDistance = 7;

/// Returns how a gradient is spread over one bar. A gradient along the row gives each bar the colours of the
/// bar's own values. A gradient across the row is spread over the whole gauge.
GradientSpan spanOfTachoBar(const BarTachoLayout& layout, int index, wxRect area,
                            const ColourGradient& gradient) {
    GradientSpan::Geometry geometry{.gaugeRange = layout.scale().rangeFor(gradient)};
    if (!gradient.isHorizontal()) {
        const BarTachoLayout::Boundary& left = layout.boundary(index);
        const BarTachoLayout::Boundary& right = layout.boundary(index + 1);
        // The height covers both boundaries, because the two sides of a bar in an arc differ in y.
        const int top = std::min(left.top.y, right.top.y);
        area = {area.x + left.top.x, area.y + top, right.top.x - left.top.x,
                std::max(left.bottom.y, right.bottom.y) - top};
        // On a scale from 0 with segments of 10, the third bar gets the colours from 20 to 30.
        geometry.drawnRange = {left.value, right.value};
    }
    geometry.x = area.x;
    geometry.y = area.y;
    geometry.width = area.width;
    geometry.height = area.height;
    return GradientSpan::fillAxis(geometry, &gradient);
}

} // namespace

BarTachoGauge::BarTachoGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : BarBaseGauge(model, std::move(item), typeNumber), labelFormat(&getSetup()) {
    smoothVid = VID_INTERPOLATE;
}

void BarTachoGauge::setFlashAllStart(double value) {
    // Lower values are raised: with the upper limit at 6000, 5500 is stored as 6000.
    setValue(flashAllStart, std::max(value, upperLimitStart.value()));
}

void BarTachoGauge::setFlashRate(double milliseconds) {
    // The negated range test refuses NaN too.
    if (!(milliseconds >= 100 && milliseconds <= 500))
        throw quor::PropertyError(quor::translate("Flash rate must be between 100 and 500 milliseconds."));
    setValue(flashRate, milliseconds);
}

void BarTachoGauge::add(const wxRect& rect) {
    BarBaseGauge::add(rect);
    labelColour.resetTo(pageDefaults().text);
    setFormat(labelFormat, "#");
    labelFont = pageDefaults().font;
    labelFont.writeToItem(*item());
    // The member starts at 0, which means no ticks, so a new gauge needs 1 before the values are
    // written.
    labelFrequency.assign(1);
    writeValues(labelFrequency, labelDivisor, isSquare, hasLowerLimit, lowerLimitEnd, lowerLimitColour,
                flashesBelowLower, hasUpperLimit, upperLimitStart, upperLimitColour, flashesAboveUpper,
                flashesAll, flashAllStart, flashRate, hasSmoothEdges);
}

void BarTachoGauge::load() {
    BarBaseGauge::load();
    labelColour.resetTo(pageDefaults().text);
    labelFont = GaugeFont(*item());
    if (!labelFont.isValid()) labelFont = pageDefaults().font;
    labelFormat.readFromItem(*item());
    loadValues(labelColour, labelFrequency, labelDivisor, hasLowerLimit, lowerLimitEnd, lowerLimitColour,
               flashesBelowLower, hasUpperLimit, upperLimitStart, upperLimitColour, flashesAboveUpper,
               flashesAll, flashAllStart, flashRate, hasSmoothEdges);
}

void BarTachoGauge::validate(SetupCheckModel& checks) {
    BarBaseGauge::validate(checks);
    labelFormat.reportProblems(checks, item());
}

// ---- Properties

void BarTachoGauge::defineProperties(GaugeProperties& rows) {
    BarBaseGauge::defineProperties(rows);
    rows.add("gauge/labelColour", labelColour);
    rows.add(
        "gauge/labelFont", [this] { return labelFont; },
        [this](const GaugeFont& font) { setFontKeepingPosition(labelFont, font, *item()); },
        GaugeFontPropertyPolicy(getSetup()));
    rows.add("gauge/barTachoRectangular", isSquare);
    rows.add("gauge/separatorsBetweenBars", hasSeparators);
    rows.add("gauge/smoothEdges", hasSmoothEdges);
    if (displayType().smoothPosition.canBeAvailable()) addSmoothPositionProperty(rows);
    rows.add(
        "gauge/formatString", [this] { return labelFormat.text(); },
        [this](const quor::String& text) { setFormat(labelFormat, text); }, quor::StringPropertyPolicy());
    rows.add("gauge/labelFrequency", labelFrequency, quor::UnsignedIntPolicy());
    rows.add("gauge/labelDivisor", labelDivisor, quor::UnsignedIntPolicy());
    defineLimitProperties(rows);
    addInputPreviewProperty(rows);
    rows.addColourController();
}

void BarTachoGauge::defineLimitProperties(GaugeProperties& rows) {
    const quor::RealPropertyPolicy number = rows.number(inputRef);
    rows.add("gauge/lowerLimitEnabled", hasLowerLimit);
    rows.add("gauge/lowerLimitEnd", lowerLimitEnd, number);
    rows.add("gauge/lowerLimitColour", lowerLimitColour);
    rows.add("gauge/upperLimitEnabled", hasUpperLimit);
    rows.add("gauge/upperLimitStart", upperLimitStart, number);
    rows.add("gauge/upperLimitColour", upperLimitColour);
    rows.add("gauge/lowerLimitFlash", flashesBelowLower);
    rows.add("gauge/upperLimitFlash", flashesAboveUpper);
    rows.add("gauge/flashAllEnabled", flashesAll);
    // This goes through the setter, since binding the property itself would skip the raise to the
    // upper limit's start.
    rows.add(
        "gauge/flashAllStart", [this] { return flashAllStart.value(); }, &BarTachoGauge::setFlashAllStart,
        number);
    rows.add(
        "gauge/flashRate", [this] { return flashRate.value(); }, &BarTachoGauge::setFlashRate,
        quor::RealPropertyPolicy());
}

// ---- Flashing

bool BarTachoGauge::isFlashing() const {
    // The limits differ at equality: a value exactly at the end of the lower limit or at the start
    // of flashing all bars flashes, but one exactly at the start of the upper limit doesn't.
    return flashesLowerLimit() || (flashesAboveUpper.value() && preview > upperLimitStart.value()) ||
           flashesAllAt(preview);
}

// Counts a cycle of two phases from `litSince`. At a rate of 500, the value is shown up to 500 ms
// and hidden from there up to 1000 ms. The first call after that starts a new lit phase at its own
// time, so late calls lengthen the dark phase but don't skip the next lit one.
double BarTachoGauge::shownValue(Clock::time_point now) {
    if (!isFlashing()) return preview;
    const double elapsed = std::chrono::duration<double, std::milli>(now - litSince).count();
    if (elapsed > 2 * flashRate.value()) litSince = now;
    // After a restart, `elapsed` still holds the old time, so it takes the second test to show the
    // new lit phase at once.
    if (elapsed <= flashRate.value() || litSince == now) return preview;
    // Flashing all bars or the lower limit empties the whole row. Otherwise only the upper limit
    // flashes, and the bars below its start stay filled.
    return flashesAllAt(preview) || flashesLowerLimit() ? scale().ordered().start : upperLimitStart.value();
}

// ---- Drawing

void BarTachoGauge::draw(GaugeRenderer& renderer) {
    // The font is set before its text height is read for the room below the bars. A height of 12
    // gives 17 pixels.
    renderer.setFont(labelFont, labelColour.value());
    const int labelRoom = labelFrequency.value() == 0 ? 0 : renderer.textHeight() + tachoTickLength;
    const BarTachoLayout layout(scale(), size(), isSquare.value(), labelRoom);
    paintAreas(renderer, layout);
    renderer.setPen(lineColour.value());
    isSquare.value() ? drawRectangularOutline(renderer, layout) : drawArcOutline(renderer, layout);
    if (labelFrequency.value() != 0) drawTicksAndLabels(renderer, layout);
}

// Each area paints the complete row of bars, but through a clip that shows only its own columns.
// Later areas cover earlier ones, so the limits must follow the fill, and the lower limit wins
// where both overlap.
void BarTachoGauge::paintAreas(GaugeRenderer& renderer, const BarTachoLayout& layout) {
    const wxRect clip = renderer.clip();
    const auto paint = [&](int left, int right, ColourRgba colour, const ColourGradient* gradient = nullptr) {
        // An area can be empty or reversed, for instance while the value is below the upper limit.
        if (right <= left) return;
        renderer.setBrush(colour);
        renderer.setClip(renderer.toBitmap(wxRect(left, 0, right - left, height.value())).Intersect(clip));
        paintBars(renderer, layout,
                  gradient && gradient->style != ColourGradient::Style::None ? gradient : nullptr);
    };
    const auto xOf = [&, isSmoothed = smoothPosition()](double value) {
        return isSmoothed ? layout.smoothX(value) : layout.steppedX(value);
    };

    // Read once, because the call may restart the flash cycle and the areas have to agree on one
    // value.
    const double value = shownValue(Clock::now());
    const int filled = xOf(std::min(value, layout.scale().end));
    // The background begins one column early. The fill is painted later and covers that column
    // again.
    if (!hasTransparentBackground.value())
        paint(filled - 1, width.value() - 1, backgroundColour.value(), &backgroundGradient.shown());
    if (const auto controlled = controlledColourOnScale())
        paint(0, filled, *controlled);
    else
        paint(0, filled, fillColour.value(), &fillGradient.shown());
    if (hasUpperLimit.value()) paint(xOf(upperLimitStart.value()), filled, upperLimitColour.value());
    if (hasLowerLimit.value()) {
        // The area ends where the filled part ends. It takes the upper limit's colour if the shown
        // value is high enough for all bars to flash.
        paint(0, std::min(xOf(lowerLimitEnd.value()), filled),
              flashesAllAt(value) ? upperLimitColour.value() : lowerLimitColour.value());
    }
    renderer.setClip(clip);
}

// Paints the whole row with the current brush or the gradient, and leaves the choice of columns to
// the clip set by `paintAreas`.
void BarTachoGauge::paintBars(GaugeRenderer& renderer, const BarTachoLayout& layout,
                              const ColourGradient* gradient) const {
    const wxRect area = renderer.toBitmap(wxRect(size()));
    // Smooth bars overlap by a pixel, so that the background doesn't show between them.
    const wxPoint overlap(renderer.isAntialiased() ? 1 : 0, 0);
    for (int index = 0; index < layout.barCount(); ++index) {
        const BarTachoLayout::Boundary& left = layout.boundary(index);
        const BarTachoLayout::Boundary& right = layout.boundary(index + 1);
        const GradientSpan span = gradient ? spanOfTachoBar(layout, index, area, *gradient) : GradientSpan();
        if (hasSmoothEdges.value() && !isSquare.value()) {
            const std::array bar{left.bottom, left.top, right.top + overlap, right.bottom + overlap,
                                 left.bottom};
            gradient ? renderer.fillPolygonGradient(bar, *gradient, span) : renderer.fillPolygon(bar);
        } else {
            // A stepped bar reaches from the bottom of its left boundary to the top of its right
            // one, the full height that the arc covers over its width. In a rectangular row, both
            // boundaries have the same height.
            const wxRect bar(left.top.x, right.top.y, right.top.x - left.top.x, left.bottom.y - right.top.y);
            gradient ? renderer.fillRectangleGradient(bar, *gradient, span) : renderer.fillRectangle(bar);
        }
    }
}

void BarTachoGauge::drawRectangularOutline(GaugeRenderer& renderer, const BarTachoLayout& layout) const {
    renderer.drawRectangleOutline({0, 0, width.value(), layout.boundary(0).bottom.y});
    if (!hasSeparators.value()) return;
    // The first and last boundaries are left out, since the rectangle already has lines there.
    for (int index = 1; index < layout.barCount(); ++index)
        renderer.drawLine(layout.boundary(index).bottom - wxPoint(0, 1), layout.boundary(index).top);
}

void BarTachoGauge::drawArcOutline(GaugeRenderer& renderer, const BarTachoLayout& layout) const {
    for (const int index : {0, layout.barCount()})
        renderer.drawLine(layout.boundary(index).bottom, layout.boundary(index).top);
    for (int index = 0; index < layout.barCount(); ++index) {
        const BarTachoLayout::Boundary& left = layout.boundary(index);
        const BarTachoLayout::Boundary& right = layout.boundary(index + 1);
        if (hasSmoothEdges.value()) {
            renderer.drawLine(left.bottom, right.bottom);
            renderer.drawLine(left.top, right.top);
            if (hasSeparators.value()) renderer.drawLine(right.top, right.bottom);
            continue;
        }
        const wxPoint bottomRight(right.bottom.x, left.bottom.y);
        const wxPoint topLeft(left.top.x, right.top.y);
        renderer.drawLine(left.bottom, bottomRight);
        renderer.drawLine(topLeft, right.top);
        renderer.drawLine(left.top, topLeft);
        // With separators, the line runs the full height of the bar. Without them, it covers just
        // the step between this bar's bottom edge and the next one's.
        renderer.drawLine(hasSeparators.value() ? right.top : right.bottom, bottomRight);
    }
}

void BarTachoGauge::drawTicksAndLabels(GaugeRenderer& renderer, const BarTachoLayout& layout) const {
    // A frequency of 0 would never end this loop, so `draw` checks for it first. With 10 segments
    // and a frequency of 4, ticks stand at boundaries 0, 4 and 8. The end of a partial last bar
    // gets no tick.
    for (int index = 0; index <= layout.wholeSegments(); index += labelFrequency.value()) {
        // Without smooth edges, the outline has steps, and a tick begins at the lower end of its step.
        const int lowest = index > 0 && !hasSmoothEdges.value() ? index - 1 : index;
        const wxPoint foot(layout.boundary(index).bottom.x, layout.boundary(lowest).bottom.y);
        renderer.drawLine(foot + wxPoint(0, tachoTickLength), foot);
        // A divisor of 0 keeps the ticks but leaves out the labels, which also avoids the division
        // below.
        if (labelDivisor.value() == 0) continue;
        const quor::String label =
            labelFormat.format().format(layout.boundary(index).value / labelDivisor.value());
        renderer.drawText(label, foot + wxPoint(-(renderer.measureText(label).x / 2), tachoLabelDistance));
    }
}
