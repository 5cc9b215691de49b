/*
 * Keeps the stored state that bars and tachos share, and offers it as properties. The setters
 * adjust values that depend on each other within one change: the two ends with the segment size,
 * and the two fill modes that exclude each other. `load` fetches the values, then the gradients,
 * and then the presets that belong to those gradients. Some property rows depend on the display
 * type, and some are enabled according to the current gradient and transparency.
 */
#include "gauges/types/bar_base_gauge.h"

#include "framework/base/translate.h"
#include "gauges/gauge_features.h"
#include "gauges/gauge_gradient_items.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/setup_channel.h"
#include "setup/displaytypes/display_type_info.h"
#include "widgets/properties/property_errors.h"

using quor::translate;

namespace {

// Type codes without an entry get the plain prefix. `add` makes the name unique afterwards.
const char* barNamePrefix(uint16_t code) {
    static constexpr std::pair<uint16_t, const char*> prefixes[] = {
        {GAUGE_VT_BAR, "VTBar"}, {GAUGE_HT_BAR, "HTBar"},       {GAUGE_VS_BAR, "VSBar"},
        {GAUGE_HS_BAR, "HSBar"}, {GAUGE_BAR_TACHO, "BarTacho"}, {GAUGE_ROUND_TACHO, "Round Tacho"}};
    for (const auto& [each, prefix] : prefixes)
        if (each == code) return prefix;
    return "Bar";
}

} // namespace

BarBaseGauge::BarBaseGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : Gauge(model, std::move(item), typeNumber) {
    backgroundGradient.changed.connect(this, [this] { invalidate(); });
    fillGradient.changed.connect(this, [this] { invalidate(); });
}

// ---- Edits

void BarBaseGauge::setStart(double value) {
    // A start that reaches the end pushes the end to one above it: with a scale from 0 to 10, a
    // start of 12 gives 12 to 13.
    setEnds(value, value >= end.value() ? value + 1 : end.value());
}

void BarBaseGauge::setEnd(double value) {
    // Mirrors `setStart`: with a scale from 0 to 10, an end of -3 gives -4 to -3.
    setEnds(value <= start.value() ? value - 1 : start.value(), value);
}

void BarBaseGauge::setEnds(double newStart, double newEnd) {
    if (!isValid()) return;
    const GaugeChangeScope change(*this);
    setValue(start, newStart);
    setValue(end, newEnd);
    // `scale` reads the stored values, so both ends must be set before the size is fitted. If the
    // result is zero, infinite or not a number, the old size stays.
    const double fitted = scale().fittedSegmentSize();
    // `setSegmentSize` could refuse the fitted size, which is rounded.
    if (std::isnormal(fitted)) setValue(segmentSize, fitted);
}

void BarBaseGauge::setSegmentSize(double size) {
    // Written as a negation so that it also refuses NaN, which `size <= 0` would let through.
    if (!(size > 0)) throw quor::PropertyError(translate("The graticule size must be greater than zero."));
    if (stepsIn(end.value() - start.value(), size) > BarScale::mostSegments)
        throw quor::PropertyError(translate("The graticule size is too small."));
    setValue(segmentSize, size);
}

bool BarBaseGauge::smoothPosition() const {
    // The value is read straight from the item, because `smoothVid` can differ between types while
    // a `VidProperty` has its number fixed at compile time. A missing value counts as off.
    return isDrawn(*this, smoothVid) && item()->getValueOr<uint8_t>(smoothVid, 0) != 0;
}

void BarBaseGauge::setSmoothPosition(bool isOn) {
    // Returning for an equal value avoids opening a change that would alter nothing.
    if (!mayWrite() || isOn == smoothPosition()) return;
    const GaugeChangeScope change(*this);
    item()->insertValueT<uint8_t>(smoothVid, isOn);
}

void BarBaseGauge::setFlip(uint8_t bit, bool isOn) {
    // Both flips share one byte, so the other bit must survive. With `flips` at 1, switching on
    // bit 2 gives 3, and then switching off bit 1 gives 2.
    setValue(flips, static_cast<uint8_t>(isOn ? flips.value() | bit : flips.value() & ~bit));
}

void BarBaseGauge::setFillFromCentre(bool isOn) {
    if (!isValid()) return;
    const GaugeChangeScope change(*this);
    // Switching this mode off leaves the other one as it is. Both writes lie in the same change
    // scope, and `setSingleLineMode` does the same the other way round.
    if (setValue(fillsFromCentre, isOn) && isOn) setValue(isSingleLine, false);
}

void BarBaseGauge::setSingleLineMode(bool isOn) {
    if (!isValid()) return;
    const GaugeChangeScope change(*this);
    if (setValue(isSingleLine, isOn) && isOn) setValue(fillsFromCentre, false);
}

// ---- The item

void BarBaseGauge::takePageDefaults() {
    lineColour.resetTo(pageDefaults().line);
    backgroundColour.resetTo(pageDefaults().background);
    fillColour.resetTo(pageDefaults().fill);
}

void BarBaseGauge::add(const wxRect& rect) {
    setGeometry(rect);
    // Must come before `writeValues`, so that the new item receives the colours of its page.
    takePageDefaults();
    makeUniqueName(barNamePrefix(typeCode));
    writeIdentity();
    writeValues(x, y, lineColour, backgroundColour, fillColour);
    storeSize();
    // The flips, both fill modes, the corner radius and the transparency aren't written here.
    writeValues(start, end, segmentSize, hasSeparators);
}

void BarBaseGauge::load() {
    loadCommon();
    // The page's colours come first and the item's values after them; in the reverse order the
    // stored colours would be lost.
    takePageDefaults();
    loadValues(lineColour, backgroundColour, fillColour, start, end, segmentSize, hasSeparators, isSquare,
               flips, fillsFromCentre, isSingleLine, cornerRadius, hasTransparentBackground);
    // Has to follow `loadValues`, which would otherwise overwrite what is reset here.
    resetUndrawn(*this, flips, hasTransparentBackground);
    fillGradient.gradient = loadGaugeGradient(*item(), ColourGradient::FillType::Fill);
    backgroundGradient.gradient = loadGaugeGradient(*item(), ColourGradient::FillType::Background);
    // The search for a preset compares with the gradients just loaded, so this must come after
    // them.
    fillPreset.follow(findPresetItem(*item(), fillGradient.gradient));
    backgroundPreset.follow(findPresetItem(*item(), backgroundGradient.gradient));
}

void BarBaseGauge::validate(SetupCheckModel& checks) {
    Gauge::validate(checks);
    validateInput(checks);
    // The channel can be null, in which case there is no time format to check.
    const SetupChannel* const channel = mainInputChannel();
    if (channel && isShownAsTime(*channel->item()))
        reportTimeInput(checks,
                        translate("Incompatible channel: Bar gauge input \"%0\" is a time channel - a "
                                  "numeric value expected.")
                            .arg(channel->displayName()));
}

std::optional<quor::ColourRgba> BarBaseGauge::controlledColourOnScale() {
    const ColourGradient::Range range = scale().ordered();
    return controlledColour(range.start, range.end);
}

// ---- Properties

void BarBaseGauge::defineProperties(GaugeProperties& rows) {
    rows.addNames();
    rows.addInput("gauge/input", inputRef);
    rows.addInputFilter();
    rows.addPosition();
    rows.addSize();
    rows.addVisibility();
    defineColourProperties(rows);
    const quor::RealPropertyPolicy number = rows.number(inputRef);
    // The ends are edited through the setters and not through the `VidProperty` itself, so that an
    // edit in the row also keeps them in order and fits the segment size.
    rows.add("gauge/startValue", [this] { return start.value(); }, &BarBaseGauge::setStart, number);
    rows.add("gauge/endValue", [this] { return end.value(); }, &BarBaseGauge::setEnd, number);
    rows.add(
        "gauge/segmentSize", [this] { return segmentSize.value(); }, &BarBaseGauge::setSegmentSize,
        rows.number(inputRef));
    rows.addAntiAliasing();
}

void BarBaseGauge::defineColourProperties(GaugeProperties& rows) {
    constexpr auto plain = ColourGradient::Style::None;
    rows.add("gauge/lineColour", lineColour);

    quor::Property& background = rows.add("gauge/backgroundColour", backgroundColour);
    if (displayType().barBackgroundGradient.canBeAvailable()) {
        // The plain colour has no effect under a gradient or with a transparent background. The
        // gradient row below depends on the transparency alone; if it also depended on the style,
        // a chosen gradient could not be removed again.
        background.setEnabledWhen(rows.when([this] {
            return backgroundGradient.gradient.style == plain && !hasTransparentBackground.value();
        }));
        rows.addGradient("gauge/bgGradient", backgroundGradient).setEnabledWhen(rows.when([this] {
            return !hasTransparentBackground.value();
        }));
    }
    if (displayType().transparentBackground.canBeAvailable())
        rows.add("gauge/transparentBackground", hasTransparentBackground);

    quor::Property& fill = rows.add("gauge/fillColour", fillColour);
    if (displayType().barFillGradient.canBeAvailable()) {
        // The fill has no transparent mode, so its gradient alone decides.
        fill.setEnabledWhen(rows.when([this] { return fillGradient.gradient.style == plain; }));
        rows.addGradient("gauge/fillGradient", fillGradient);
    }
}

void BarBaseGauge::addInputPreviewProperty(GaugeProperties& rows) {
    // The lambda reads the ends when it is called, so it gives the current scale even after an
    // edit.
    rows.addPreview("gauge/inputPreviewValue", preview, inputRef,
                    [this] { return scaleBuddyTraits(start.value(), end.value()); });
}

void BarBaseGauge::addSmoothPositionProperty(GaugeProperties& rows) {
    rows.add("gauge/smoothPosition", &BarBaseGauge::smoothPosition, &BarBaseGauge::setSmoothPosition,
             quor::BoolPropertyPolicy());
}
