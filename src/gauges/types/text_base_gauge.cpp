/*
 * Provides what gauges with a text share: a box measured from the text, its font, direction and
 * justification, and the colour mode. recalculate() and draw() use the same measures, so the drawn
 * runs match the box. The colour mode isn't stored as one value; colourMode() derives it from the
 * limit, the reference to the colour input and a switch in the item. Each method that changes one
 * of these has to leave a combination that gives the intended mode. The property rows depend on
 * the mode too, so load() asks for new ones when it has changed.
 */
#include "gauges/types/text_base_gauge.h"

#include "framework/base/translate.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/input_name.h"
#include "graphics/fonts/font_manager.h"
#include "graphics/fonts/gauge_font_property.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "widgets/properties/property_errors.h"

using quor::ColourRgba;
using quor::translate;

TextBaseGauge::TextBaseGauge(GaugeModel& model, quor::RCPtr<SetupItem> gaugeItem, uint16_t typeNumber)
    : Gauge(model, std::move(gaugeItem), typeNumber) {
    colourMap.attach(item(), RID_COLOUR_MODE_INPUT);
    // The colour map can change without one of this gauge's setters, so it has to trigger the
    // redraw itself.
    colourMap.changed.connect(this, [this] { invalidate(); });
}

// ---- The text and its box

void TextBaseGauge::setFont(const GaugeFont& wanted) {
    if (!isValid()) return;
    const GaugeChangeScope change(*this);
    // The text is measured again only if the font really changed.
    if (setFontKeepingPosition(font, wanted, *item())) recalculate();
}

void TextBaseGauge::setDirection(GaugeDirection wanted) {
    if (!isValid()) return;
    const GaugeChangeScope change(*this);
    if (setValue(direction, wanted)) recalculate();
}

void TextBaseGauge::setJustify(GaugeJustify wanted) {
    if (!isValid() || wanted == justify.value()) return;
    const GaugeChangeScope change(*this);
    // The origin is taken before and after the change of justification, and the position makes up
    // for the difference. If the origin would go from x = 100 to x = 60, the position grows by 40
    // and the text stays where it was. In a batch, the position is left as it is.
    const wxPoint corner = drawOrigin();
    justify.assign(wanted);
    if (!getSetup().isBatch()) setPosition(position() + corner - drawOrigin());
    applyPositionLimits();
    writeValues(justify);
}

int TextBaseGauge::anchorOffsetX(int boxWidth) const {
    // With leftEdgePosition the position already is the left edge, so there is nothing to add.
    // Otherwise it is the point to which the text is justified.
    return leftEdgePosition ? 0 : justificationOffset(justify.value(), boxWidth);
}

TextMeasures TextBaseGauge::measures(FontManager& fonts) const {
    // The function below keeps a share of the metrics, so the measures stay usable after this
    // method has returned.
    const std::shared_ptr<FontMetrics> metrics = fonts.getMetrics(font);
    // The display ignores the baseline when it rotates vector fonts.
    return {[metrics](const quor::String& measured) { return metrics->textExtent(measured); },
            metrics->lineHeight(),
            font.embedded ? std::nullopt : std::optional(metrics->measures().baseline)};
}

void TextBaseGauge::recalculate() {
    // setSize() replaces the width, but the shift below needs the former one.
    const int formerWidth = width.value();
    if (!setSize(placedTextSize(text, direction.value(), measures(FontManager::of(getSetup()))))) return;
    invalidate();
    if (isBusy()) return;
    if (leftEdgePosition) {
        // A position at the left edge has to move when the width changes, so that the justified
        // point of the text stays in place. If the offset goes from -30 to -50, the gauge moves 20
        // pixels to the left.
        const int shift = justificationOffset(justify.value(), width.value()) -
                          justificationOffset(justify.value(), formerWidth);
        setPosition(position() + wxPoint(shift, 0));
        storePositionIfChanged();
    }
    notifyParentGeometry();
}

void TextBaseGauge::draw(GaugeRenderer& renderer) {
    renderer.setFont(font, effectiveTextColour());
    // The runs are computed from the same text, direction and kind of measures as the box in
    // recalculate(). A change to one of the two calls has to be made in the other as well.
    for (const TextRun& run : placeText(text, direction.value(), measures(renderer.fontManager())))
        renderer.drawText(run.text, run.position, run.transform);
}

// ---- Colour modes

bool TextBaseGauge::hasDirectColours() const {
    return displayType().hasDirectColourDriveOnTextGauges;
}

ColourMode TextBaseGauge::colourMode() const {
    if (!isValid()) return ColourMode::Normal;
    // A limit counts unless the colour input leads to an existing channel. If the channel is
    // missing, the limit still wins over the bare reference.
    const bool hasLimit = offersLimit && item()->hasValue(VID_LIMITER_START);
    if (hasLimit && !item()->getReference(RID_COLOUR_MODE_INPUT)) return ColourMode::Limit;
    // A colour input counts even if its channel is missing.
    if (!item()->hasReference(RID_COLOUR_MODE_INPUT)) return ColourMode::Normal;
    // The switch tells Direct from Logic, and it is ignored on displays that can't take colours
    // directly.
    return hasDirectColours() && item()->getInteger(VID_BOOL) ? ColourMode::Direct : ColourMode::Logic;
}

void TextBaseGauge::setColourMode(ColourMode mode) {
    if (!mayWrite() || mode == colourMode() || (mode == ColourMode::Limit && !offersLimit)) return;
    // This is thrown before anything is changed, so the item keeps its former mode.
    if (mode == ColourMode::Direct && !hasDirectColours())
        throw quor::PropertyError(translate("Direct colour mode not supported by the display"));

    const GaugeChangeScope change(*this);
    // The map belongs to direct colours and would otherwise stay in the item unused.
    if (mode != ColourMode::Direct) colourMap.setValue({});
    // The mere presence of the limit marks the mode, so 0 is stored as well, and each other mode
    // has to delete it.
    if (mode == ColourMode::Limit)
        item()->insertValueT<double>(VID_LIMITER_START, 0);
    else
        item()->deleteValue(VID_LIMITER_START);
    // Where the switch is shared and the display has no direct colours, it isn't this mode's to
    // change. Normal leaves it as it is, since colourMode() doesn't read it without a colour
    // input.
    if (mode != ColourMode::Normal && (hasDirectColours() || !sharesDirectSwitch))
        item()->changeValueT<uint8_t>(VID_BOOL, mode == ColourMode::Direct);
    // Without a reference, colourMode() would fall back to Normal at once, even though no channel
    // has been chosen yet.
    if (mode == ColourMode::Logic || mode == ColourMode::Direct)
        keepPlaceOfColourInput();
    else
        removeColourInput();
    // This reads the mode again, so it has to come after all changes to the item.
    validateAlarmColour();
}

void TextBaseGauge::setInput(uint16_t reference, Channel* channel) {
    if (!mayWrite()) return;
    // Only the removal of a colour input that the mode needs is special. Other references, and new
    // channels, take the usual way.
    if (reference != RID_COLOUR_MODE_INPUT || channel || !needsColourInput())
        return Gauge::setInput(reference, channel);
    // A reference without a name is just the placeholder, so there is nothing to remove.
    if (inputDisplayName(item(), reference).empty()) return;
    const GaugeChangeScope change(*this);
    Gauge::setInput(reference, nullptr);
    // The empty reference keeps the gauge in Logic or Direct mode after its channel has been taken
    // away.
    keepPlaceOfColourInput();
}

bool TextBaseGauge::needsColourInput() const {
    const ColourMode mode = colourMode();
    return mode == ColourMode::Logic || mode == ColourMode::Direct;
}

// Adds a reference with an empty name if there is none. An existing one keeps its channel.
void TextBaseGauge::keepPlaceOfColourInput() {
    if (!item()->hasReference(RID_COLOUR_MODE_INPUT))
        setReferenceByName(*item(), RID_COLOUR_MODE_INPUT, TID_OUTPUT, {});
}

void TextBaseGauge::removeColourInput() {
    // The modifiers are reached through the reference, so they are cleared before it is removed.
    InputModifierChain(item(), RID_COLOUR_MODE_INPUT).clear();
    item()->removeReference(RID_COLOUR_MODE_INPUT);
}

ColourRgba TextBaseGauge::alarmColour() const {
    // Green stands in until the item has an alarm colour of its own.
    return item()->getColour(VID_WARNING_RGB, {0, 255, 0});
}

void TextBaseGauge::setAlarmColour(ColourRgba colour) {
    if (!mayWrite()) return;
    const GaugeChangeScope change(*this);
    item()->setColour(VID_WARNING_RGB, colour);
}

bool TextBaseGauge::alarmFlash() const {
    return item()->getInteger(VID_FLASH_ALL) != 0;
}

void TextBaseGauge::setAlarmFlash(bool isOn) {
    if (!mayWrite() || isOn == alarmFlash()) return;
    const GaugeChangeScope change(*this);
    item()->insertValueT<uint8_t>(VID_FLASH_ALL, isOn);
}

double TextBaseGauge::alarmLimit() const {
    return item()->getValueOr<double>(VID_LIMITER_START, 0);
}

void TextBaseGauge::setAlarmLimit(double limit) {
    // A missing limit reads as 0, so setting 0 then stores nothing.
    if (!mayWrite() || limit == alarmLimit()) return;
    const GaugeChangeScope change(*this);
    item()->insertValueT<double>(VID_LIMITER_START, limit);
    // A colour input with an existing channel would win over the limit in colourMode(), so it has
    // to go.
    removeColourInput();
}

// Limit and Logic use the normal text colour here, not the alarm colour. The colour controller is
// applied last, so it also acts on a direct colour.
ColourRgba TextBaseGauge::effectiveTextColour() {
    return applyColourController(colourMode() == ColourMode::Direct
                                     ? colourMap.directColour(colourPreview, {0, 100})
                                     : textColour.value());
}

// Stores the page's warning colour if the mode has an alarm colour and the item has none yet. An
// existing colour is never replaced, so repeated calls are harmless.
void TextBaseGauge::validateAlarmColour() {
    const ColourMode mode = colourMode();
    if (mode != ColourMode::Limit && mode != ColourMode::Logic) return;
    if (!mayUpgrade() || item()->hasValue(VID_WARNING_RGB)) return;
    const SetupUndoScope step(getSetup(), translate("Validate alarm colour"));
    item()->setColour(VID_WARNING_RGB, pageDefaults().warning);
}

void TextBaseGauge::validate(SetupCheckModel& checks) {
    Gauge::validate(checks);
    // An empty name is what keepPlaceOfColourInput() leaves behind. A connected colour source
    // makes up for the missing input, so there is no warning then.
    if (isValid() && needsColourInput() && !hasInput(RID_COLOUR_SOURCE) &&
        inputDisplayName(item(), RID_COLOUR_MODE_INPUT).empty())
        reportWarning(checks, translate("Missing Colour Input"));
    // A limit and a colour input with an existing channel exclude each other. colourMode() already
    // ignores the limit in this case, so deleting it doesn't change the mode.
    if (!mayWrite() || !item()->hasValue(VID_LIMITER_START) || !item()->getReference(RID_COLOUR_MODE_INPUT))
        return;
    const SetupUndoScope step(getSetup(), translate("Fix colour mode on gauge \"%0\"").arg(name()));
    item()->deleteValue(VID_LIMITER_START);
    checks.addWarning(translate("Fixed gauge '%0' had both a limit and a colour mode input, removed limit "
                                "for correct functioning")
                          .arg(name()),
                      item(), true);
}

// ---- The item

void TextBaseGauge::takePageDefaults() {
    textColour.resetTo(pageDefaults().text);
    backgroundColour.resetTo(pageDefaults().background);
    // These are starting values; load() puts the item's own font over the page's.
    font = pageDefaults().font;
    text = name();
}

void TextBaseGauge::add(const wxRect& rect) {
    writeIdentity();
    takePageDefaults();
    // Only the corner of the rectangle is used, since the size follows from the text.
    setPosition(rect.GetPosition());
    writeValues(x, y, textColour);
    font.writeToItem(*item());
}

void TextBaseGauge::load() {
    loadCommon();
    takePageDefaults();
    loadValues(textColour, direction, justify);
    // A gauge whose item has no valid font keeps the one of the page.
    if (GaugeFont stored(*item()); stored.isValid()) font = std::move(stored);
    validateAlarmColour();
    // listedMode is the mode for which the rows were last made. The exchange stores the new mode
    // at once, so a second load with the same mode doesn't ask for the rows again.
    if (const ColourMode mode = colourMode(); std::exchange(listedMode, mode) != mode) queuePropertyRebuild();
}

// ---- Properties

void TextBaseGauge::defineTextColourProperty(GaugeProperties& rows) {
    rows.add("gauge/textColour", textColour);
}

void TextBaseGauge::defineBackgroundColourProperty(GaugeProperties& rows) {
    rows.add("gauge/backgroundColour", backgroundColour);
}

void TextBaseGauge::defineFontProperty(GaugeProperties& rows) {
    rows.add("gauge/font", &TextBaseGauge::getFont, &TextBaseGauge::setFont,
             GaugeFontPropertyPolicy(getSetup()));
}

void TextBaseGauge::defineJustifyProperty(GaugeProperties& rows) {
    const auto get = [this] { return justify.value(); };
    rows.add("gauge/textJustify", get, &TextBaseGauge::setJustify, quor::EnumPolicy<GaugeJustify>());
}

void TextBaseGauge::defineDirectionProperty(GaugeProperties& rows) {
    const auto get = [this] { return direction.value(); };
    rows.add("gauge/textDirection", get, &TextBaseGauge::setDirection, quor::EnumPolicy<GaugeDirection>());
}

void TextBaseGauge::defineColourModeProperties(GaugeProperties& rows) {
    // Rows passed to this are disabled while a colour source is connected. Gauges without a colour
    // controller can't have such a source decide, so their rows stay as they are.
    const auto yieldsToSource = [&](quor::Property& row) {
        if (hasColourController())
            row.setEnabledWhen(rows.when([this] { return !hasInput(RID_COLOUR_SOURCE); }));
    };
    // Normal and Logic are on offer for each gauge; the other two depend on the gauge type and the
    // display.
    quor::ChoicePolicy<ColourMode> modes{ColourMode::Normal, ColourMode::Logic};
    const auto offer = [&](ColourMode mode) {
        modes.choices.emplace_back(quor::EnumTraits<ColourMode>::instance().toString(mode), mode);
    };
    if (offersLimit) offer(ColourMode::Limit);
    if (hasDirectColours()) offer(ColourMode::Direct);
    quor::Property& modeRow =
        rows.add("gauge/colourMode", &TextBaseGauge::colourMode, &TextBaseGauge::setColourMode, modes);
    // Where a limit is on offer, the mode stays editable despite a colour source.
    if (!offersLimit) yieldsToSource(modeRow);

    // This is remembered for load(), which compares it with the mode it finds.
    listedMode = colourMode();
    if (listedMode == ColourMode::Normal) return;
    // Direct colours come from the map, so this mode ends here without the alarm rows.
    if (listedMode == ColourMode::Direct) {
        yieldsToSource(rows.addInput("gauge/colourDriveInput", RID_COLOUR_MODE_INPUT));
        quor::Property& map = rows.addColourMap("gauge/colourDriveColourMap", colourMap);
        // The map appears once the reference names an input, so the empty placeholder doesn't show
        // it.
        map.setVisibleWhen(rows.when([this] { return namesInput(RID_COLOUR_MODE_INPUT); }));
        yieldsToSource(map);
        yieldsToSource(rows.addPreview("gauge/colourPreview", colourPreview, RID_COLOUR_MODE_INPUT));
        return;
    }
    // Limit compares with a number, while Logic needs an input; the two alarm rows below serve
    // both.
    if (listedMode == ColourMode::Limit)
        rows.add("gauge/alarmLimit", &TextBaseGauge::alarmLimit, &TextBaseGauge::setAlarmLimit,
                 rows.number(inputRef));
    else
        yieldsToSource(rows.addInput("gauge/colourModeInput", RID_COLOUR_MODE_INPUT));
    yieldsToSource(rows.add("gauge/alarmColour", &TextBaseGauge::alarmColour, &TextBaseGauge::setAlarmColour,
                            quor::ColourPropertyPolicy([this] { return pageDefaults().warning; })));
    rows.add("gauge/alarmFlash", &TextBaseGauge::alarmFlash, &TextBaseGauge::setAlarmFlash,
             quor::BoolPropertyPolicy());
}

template <>
const quor::EnumTraits<ColourMode>& quor::EnumTraits<ColourMode>::instance() {
    using enum ColourMode;
    // The table is made on the first call and then shared. Its names are also the texts of the
    // modes that defineColourModeProperties() adds.
    static const EnumTraits traits(
        Normal, {{Normal, "Normal"}, {Limit, "Limit"}, {Logic, "Logic"}, {Direct, "Direct"}});
    return traits;
}
