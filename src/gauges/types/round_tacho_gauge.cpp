/*
 * Connects a round dial to its setup item and draws it. A description of the dial is built for
 * each drawing: first from the item, then from the gauge's own members, and then with the
 * previewed gradients and the controlled colour. An unrotated face is drawn directly, whereas a
 * rotated one comes from a cached picture that is made again when the dial or its font metrics
 * differ. The needle is drawn afterwards, so a new value doesn't make the picture outdated.
 */
#include "gauges/types/round_tacho_gauge.h"

#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/types/needle_geometry.h"
#include "graphics/fonts/font_manager.h"
#include "graphics/fonts/gauge_font_property.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"

RoundTachoGauge::RoundTachoGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : BarBaseGauge(model, std::move(item), typeNumber),
      startAngle(315, withinOneTurn),
      endAngle(225, withinOneTurn),
      labelFormat(&getSetup()) {}

// The leading side sets both: 200 x 120 becomes 200 x 200 for wxHORIZONTAL and 120 x 120 for
// wxVERTICAL.
wxSize RoundTachoGauge::shapedSize(wxSize wanted, wxOrientation leading) const {
    const int side = leading == wxHORIZONTAL ? wanted.x : wanted.y;
    return {side, side};
}

void RoundTachoGauge::recalculate() {
    // The height leads here, and the width follows it.
    setSize(shapedSize(size(), wxVERTICAL));
    if (isBusy()) return;
    storeSizeIfChanged();
    applyPositionLimits();
}

// ---- Drawing

bool RoundTachoGauge::hasColourController() const {
    return displayType().roundTachoColourController.canBeAvailable();
}

RoundTachoDial RoundTachoGauge::storedDial() const {
    RoundTachoDial dial(item().get());
    // An item without a size has the default size.
    if (dial.width == 0) dial.width = height.value();
    // The constructor leaves out these four members, so they are filled from the gauge.
    dial.isSmooth = smoothPosition();
    dial.isTransparent = hasTransparentBackground.value();
    dial.backgroundGradient = backgroundGradient.gradient;
    dial.fillGradient = fillGradient.gradient;
    return dial;
}

RoundTachoDial RoundTachoGauge::shownDial() {
    RoundTachoDial dial = storedDial();
    dial.backgroundGradient = backgroundGradient.shown();
    dial.fillGradient = fillGradient.shown();
    // This comes after the gradients, because a controlled colour has to replace a previewed
    // background too.
    if (const auto colour = controlledColourOnScale()) dial.overrideBackground(*colour);
    return dial;
}

const wxImage& RoundTachoGauge::turnedFace(const RoundTachoDial& dial, FontManager& fonts) {
    std::shared_ptr<FontMetrics> font = fonts.getMetrics(dial.font);
    // The cache shares ownership of the metrics. Their address therefore can't be reused by other
    // metrics while it is cached, and comparing the pointers is enough.
    if (!dialCache || dialCache->dial != dial || dialCache->font != font)
        dialCache = TurnedFace{dial, std::move(font), dial.renderRotated(fonts)};
    return dialCache->picture;
}

void RoundTachoGauge::draw(GaugeRenderer& renderer) {
    const RoundTachoDial dial = shownDial();
    if (dial.angleOffset == 0) {
        // An unrotated dial needs no picture, so its memory is released.
        dialCache.reset();
        dial.drawFace(renderer);
    } else {
        const wxImage& face = turnedFace(dial, renderer.fontManager());
        // Labels that stand out make the picture larger than the dial. With a dial of 200 and a
        // picture of 240 pixels, the margin is 20, and the picture starts at (-20, -20). An
        // invalid picture has no width to ask for.
        const int margin = face.IsOk() ? (face.GetWidth() - dial.width) / 2 : 0;
        renderer.drawBitmap(face, {-margin, -margin});
    }
    dial.drawNeedle(renderer, preview);
}

// ---- The item

void RoundTachoGauge::takePageDefaults() {
    BarBaseGauge::takePageDefaults();
    labelColour.resetTo(pageDefaults().text);
}

void RoundTachoGauge::add(const wxRect& rect) {
    BarBaseGauge::add(rect);
    recalculate();
    // recalculate() returns before it applies the limits if the gauge is busy, so they are applied
    // here in any case.
    applyPositionLimits();
    setFormat(labelFormat, "#");
    labelFont = pageDefaults().font;
    labelFont.writeToItem(*item());
    writeValues(labelColour, labelFrequency, labelDivisor, angleDegrees, startAngle, endAngle);
}

void RoundTachoGauge::load() {
    BarBaseGauge::load();
    loadValues(labelColour, labelFrequency, labelDivisor, angleDegrees, startAngle, endAngle);
    labelFormat.readFromItem(*item());
    labelFont = GaugeFont(*item());
}

void RoundTachoGauge::validate(SetupCheckModel& checks) {
    BarBaseGauge::validate(checks);
    labelFormat.reportProblems(checks, item());
}

void RoundTachoGauge::defineProperties(GaugeProperties& rows) {
    BarBaseGauge::defineProperties(rows);
    rows.add("gauge/angleDegrees", angleDegrees);
    rows.add({"gauge/Needle/startAngle", GaugeCategory::Needle}, startAngle);
    rows.add({"gauge/Needle/endAngle", GaugeCategory::Needle}, endAngle);
    rows.add("gauge/labelColour", labelColour);
    rows.add(
        "gauge/labelFont", [this] { return labelFont; },
        [this](const GaugeFont& font) { setFontKeepingPosition(labelFont, font, *item()); },
        GaugeFontPropertyPolicy(getSetup()));
    rows.add(
        "gauge/formatString", [this] { return labelFormat.text(); },
        [this](const quor::String& text) { setFormat(labelFormat, text); }, quor::StringPropertyPolicy());
    rows.add("gauge/labelFrequency", labelFrequency);
    rows.add("gauge/labelDivisor", labelDivisor);
    addInputPreviewProperty(rows);
    if (displayType().roundTachoSmoothPosition.canBeAvailable()) addSmoothPositionProperty(rows);
    rows.addColourController();
}
