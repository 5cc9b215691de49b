/*
 * Draws a box whose colour depends on the input's preview value. Normally the value only selects
 * between the fill and background colours, while in the direct mode the colour map turns it into a
 * colour. The colour map is attached to the same item and input as the gauge and triggers
 * redrawing when it changes. Page defaults are taken first both for new and for loaded gauges, and
 * the item's values follow.
 */
#include "gauges/types/warning_gauge.h"

#include "framework/services/help_ids.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"

namespace {

/// Returns the usual PropInfo of inputs, with this gauge's own description.
std::shared_ptr<const PropInfo> inputInfo() {
    // Changes a copy, so that other gauges with this property keep the usual description.
    auto info = std::make_shared<PropInfo>(*gaugeProperty("gauge/input"));
    info->description = quor::helpId("gauge/Warning/input").tip;
    return info;
}

} // namespace

WarningGauge::WarningGauge(GaugeModel& model, quor::RCPtr<SetupItem> gaugeItem, uint16_t typeNumber)
    : Gauge(model, std::move(gaugeItem), typeNumber) {
    colourMap.attach(item(), inputRef);
    colourMap.changed.connect(this, [this] { invalidate(); });
}

void WarningGauge::setDirect(bool isOn) {
    if (!mayWrite()) return;
    const GaugeChangeScope change(*this);
    setValue(isDirect, isOn);
    // Runs within the same change scope as the switch, so both belong to one change.
    if (!isOn) colourMap.setValue({});
}

void WarningGauge::draw(GaugeRenderer& renderer) {
    const wxRect box(size());
    const int radius = cornerRadius.value();
    if (isDirect.value()) {
        // The direct mode uses neither the border settings nor the fill colour. A colour
        // controller can still alter the mapped colour.
        renderer.setBrush(applyColourController(colourMap.directColour(preview, {0, 0}), 0, 0));
        return radius == 0 ? renderer.fillRectangle(box) : renderer.fillRoundedRectangle(box, radius);
    }
    // Each value except 0 lights the box, so -1 and 0.5 both give the fill colour.
    const quor::ColourRgba fill = preview != 0 ? fillColour.value() : backgroundColour.value();
    // A borderless box gets a pen in its own fill colour instead of no pen, so the outline can't
    // be told from the inside.
    renderer.setPen(isBorderless.value() ? fill : lineColour.value());
    renderer.setBrush(fill);
    radius == 0 ? renderer.drawRectangle(box) : renderer.drawRoundedRectangle(box, radius);
}

void WarningGauge::takePageDefaults() {
    lineColour.resetTo(pageDefaults().line);
    backgroundColour.resetTo(pageDefaults().background);
    fillColour.resetTo(pageDefaults().fill);
}

void WarningGauge::add(const wxRect& rect) {
    takePageDefaults();
    writeIdentity();
    setGeometry(rect);
    // No member holds VID_SIZE, so a local property carries the height. It must be made after
    // setGeometry() has set the height.
    const VidProperty<VID_SIZE, int16_t, uint16_t> side(height.value());
    writeValues(x, y, side, lineColour, fillColour, backgroundColour, isDirect, isBorderless, cornerRadius,
                flashes);
}

void WarningGauge::load() {
    // In the reverse order, the defaults would replace the loaded colours.
    takePageDefaults();
    loadCommon();
    loadValues(lineColour, fillColour, backgroundColour, isDirect, isBorderless, cornerRadius, flashes);
}

void WarningGauge::validate(SetupCheckModel& checks) {
    Gauge::validate(checks);
    validateInput(checks);
}

void WarningGauge::defineProperties(GaugeProperties& rows) {
    constexpr GaugeCategory appearance = GaugeCategory::Appearance;
    rows.addNames();
    rows.addInput(inputInfo(), inputRef);
    rows.addInputFilter();
    rows.addPreview("gauge/inputPreviewValue", preview, inputRef);
    rows.addPosition();
    rows.addSize();
    rows.addVisibility();
    rows.add("gauge/lineColour", lineColour);
    rows.add("gauge/backgroundColour", backgroundColour);
    rows.add("gauge/fillColour", fillColour);
    rows.add({"gauge/Warning/borderless", appearance}, isBorderless);
    rows.addAntiAliasing();
    rows.add("gauge/cornerRadius", cornerRadius);

    // False only if the gauge has both a colour controller and a colour source. That source then
    // determines the colour, so the direct mode and the colour map are disabled.
    const auto hasNoColourSource =
        rows.when([this] { return !hasColourController() || !hasInput(RID_COLOUR_SOURCE); });
    // Uses setDirect() instead of the bare property, so that switching off also clears the colour
    // map.
    rows.add(
            {"gauge/Warning/direct", appearance}, [this] { return isDirect.value(); },
            &WarningGauge::setDirect, quor::BoolPropertyPolicy())
        .setEnabledWhen(hasNoColourSource);
    rows.addColourMap("gauge/colourMap", colourMap).setEnabledWhen(hasNoColourSource);
    rows.add({"gauge/Warning/flash", appearance}, flashes);
    rows.addColourController();
}
