/*
 * Implements a row of equal lights that is either a limiter driven by an input or a set of
 * on-screen LEDs driven by rules. typeCode decides which values are written and which property
 * rows appear, and setGaugeType() turns one kind into the other on the same item. The width
 * follows from the height and the number of lights, so setLightCount() ends in recalculate().
 * load() fills the members from the item, and draw() paints mostly from them. listsRules links the
 * two sides: defineProperties() sets it, and load() compares it with the item to find out whether
 * the rows are outdated.
 */
#include "gauges/types/limiter_gauge.h"

#include <cmath>

#include "framework/base/translate.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "gauges/gauge_renderer.h"
#include "gauges/gauge_type.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup_group.h"
#include "setup/pickers/led_rules_property.h"

using quor::ColourRgba;
using quor::translate;

namespace {

bool isLimiterCode(uint16_t code) {
    return code == GAUGE_LIMITER || code == GAUGE_ONSCREEN_LED;
}

// Halves the colour but moves the alpha half way to opaque, so even a transparent light can be
// seen when dimmed: alpha 0 becomes 127, and 255 stays 255.
ColourRgba halfAsBright(ColourRgba colour) {
    return {uint8_t(colour.red / 2), uint8_t(colour.green / 2), uint8_t(colour.blue / 2),
            uint8_t((colour.alpha + 255) / 2)};
}

} // namespace

LimiterGauge::LimiterGauge(GaugeModel& model, quor::RCPtr<SetupItem> item, uint16_t typeNumber)
    : Gauge(model, std::move(item), typeNumber) {
    // The methods treat whatever isn't GAUGE_ONSCREEN_LED as a limiter, so no other code may get
    // into typeCode.
    if (!isLimiterCode(typeNumber))
        throw quor::Exception(translate("LimiterGauge: Invalid gauge type %0").arg(typeNumber));
}

// ---- The two types

void LimiterGauge::setGaugeType(uint16_t code) {
    if (!mayWrite() || !isLimiterCode(code) || code == typeCode) return;
    const GaugeChangeScope change(*this);
    // count() depends on typeCode, so the number must be read before the type changes.
    const uint8_t lights = count();
    typeCode = code;
    // Both counts take over the number, but LEDs stop at mostLeds: 40 limiter lights become 32
    // LEDs.
    limiterCount.assign(lights);
    ledCount.assign(std::min<uint8_t>(lights, mostLeds));
    isLed() ? becomeLed() : becomeLimiter();
    writeValuesOfType();
    // A name that the user chose stays; otherwise the name follows the new type.
    if (!isUserNamed()) setName(type().title());
    writeIdentity();
    recalculate();
    queuePropertyRebuild();
}

// Takes the input with its modifiers and the limiter's own values from the item, then makes sure
// that there are rules. VID_COUNT goes too, because LEDs keep their number in VID_SEGMENT.
void LimiterGauge::becomeLed() {
    InputModifierChain(item(), inputRef).clear();
    setInput(inputRef, nullptr);
    for (const uint16_t vid : {VID_HIDE_ABOVE_VALUE, VID_HIDE_BELOW_VALUE, VID_LIMITER_START,
                               VID_LIMITER_OFFSET, VID_MIRROR_HW_LEDS, VID_COUNT})
        item()->deleteValue(vid);
    ensureRules();
}

// Deletes the rules, the LED values and the channel references that belonged to the rules. The
// item gets its limiter values afterwards from writeValuesOfType().
void LimiterGauge::becomeLimiter() {
    item()->deleteItems(TID_LED_GROUP);
    item()->deleteItems(TID_GROUP);
    for (const uint16_t vid :
         {VID_MILLISECS, VID_SEGMENT, VID_RULE_COUNT, VID_CONDITION_COUNT, VID_STATE_COUNT})
        item()->deleteValue(vid);
    // The channels of the deleted rules must no longer count as used.
    constexpr uint16_t firstFurtherChannel = 1000;
    for (const quor::RCPtr<SetupItem>& reference : item()->getGroup(TID_REFERENCE)->items()) {
        // References numbered between RID_LAST_INPUT and 1000 stay. One without a number counts as
        // 0 and is removed.
        const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
        if (number <= RID_LAST_INPUT || number >= firstFurtherChannel) reference->remove();
    }
}

// Gives the item a group with one rule that has one condition. An existing group stays as it is,
// so repeated calls add nothing.
void LimiterGauge::ensureRules() {
    if (ruleGroup()) return;
    const quor::RCPtr<SetupItem> group = item()->appendItem(TID_LED_GROUP);
    group->setString(VID_NAME, "Rules");
    const quor::RCPtr<SetupItem> rule = group->appendItem(TID_LED_RULE);
    rule->setString(VID_NAME, "Main");
    rule->appendItem(TID_CONDITION);
}

// Writes just the present type's values, so that those which becomeLed() or becomeLimiter()
// deleted don't come back.
void LimiterGauge::writeValuesOfType() {
    isLed() ? writeValues(ledCount, cycleTime)
            : writeValues(limiterCount, mirrorsLeds, startValue, increment);
}

quor::String LimiterGauge::inputText() const {
    return isLed() ? quor::String(translate("Rule Based")) : Gauge::inputText();
}

// ---- Lights and their values

uint8_t LimiterGauge::count() const {
    // A stored 0 counts as one light. shapedSize() divides by this number, so it must not be 0.
    return std::max<uint8_t>(1, isLed() ? ledCount.value() : limiterCount.value());
}

void LimiterGauge::setLightCount(uint8_t wanted) {
    if (!mayWrite()) return;
    // n lights need n * (side + gap) - gap pixels, hence the added gap. With a width of 800 and a
    // height of 30, 803 / 33 leaves room for 24 lights.
    const int room = (int(displayType().width) + gap) / (std::max<int>(height.value(), 1) + gap);
    const auto lights = uint8_t(std::max(1, std::min({int(wanted), room, isLed() ? mostLeds : UINT8_MAX})));
    // Compares with the stored number rather than with count(), so that a stored 0 is replaced by
    // 1.
    if (lights == (isLed() ? ledCount.value() : limiterCount.value())) return;
    const SetupUndoScope step(getSetup(), translate("Set Limiter Gauge Count"));
    // A single light keeps the former end value in the increment.
    const double end = count() > 1 ? endValue() : startValue.value() + increment.value();
    // The number must change first, as setEndValue() divides by it. With a start of 10 and an
    // increment of 5, five lights end at 30. Going to one light leaves setEndValue() without
    // effect, so the increment becomes 20. Going on to three lights finds the end at 10 + 20 = 30
    // again and sets the increment to 10.
    isLed() ? setValue(ledCount, lights) : setValue(limiterCount, lights);
    setEndValue(end);
    if (count() == 1) setValue(increment, end - startValue.value());
    recalculate();
}

void LimiterGauge::setEndValue(double value) {
    // The first light sits at the start value, so n lights have n - 1 steps: from 0 to 100, five
    // lights are 25 apart.
    if (count() > 1) setValue(increment, (value - startValue.value()) / (count() - 1));
}

double LimiterGauge::hideThreshold(uint16_t vid) const {
    return item()->getValueOr<double>(vid, std::numeric_limits<double>::quiet_NaN());
}

void LimiterGauge::setHideThreshold(uint16_t vid, double value) {
    if (!mayWrite()) return;
    const GaugeChangeScope change(*this);
    // NaN stands for "no threshold", as in hideThreshold(), and is stored by deleting the value.
    std::isnan(value) ? item()->deleteValue(vid) : item()->changeValueT<double>(vid, value);
}

quor::String LimiterGauge::breakpointText() const {
    if (isLed()) return translate("Not applicable for On-Screen LED gauge.");
    quor::String lines;
    // A start of 0 and an increment of 5 give "L1: v >= 0", "L2: v >= 5" and so on, the same
    // comparison as in lightColour().
    for (int light = 0; light < count(); ++light)
        lines += quor::String(quor::String("L%0: v >= %1\n").arg(light + 1).arg(lightValue(light)));
    return lines;
}

// ---- Size

wxSize LimiterGauge::shapedSize(wxSize wanted, wxOrientation leading) const {
    // Limits the side so that the row stays at least two gaps narrower than the display: with a
    // width of 800 and five lights, 797 / 5 - 3 = 156, which makes a row of 792.
    const int largest = (int(displayType().width) - gap) / count() - gap;
    // Reverses sizeForLights(): a width of 162 with five lights gives 165 / 5 - 3 = 30. Widths in
    // between are rounded down to whole pixels per light.
    const int side = leading == wxHORIZONTAL ? (wanted.x + gap) / count() - gap : wanted.y;
    return sizeForLights(std::max(1, std::min(side, largest)));
}

void LimiterGauge::recalculate() {
    setSize(sizeForLights(height.value()));
    // While the gauge is busy, just its size is set; storing it and limiting the position are left
    // out.
    if (isBusy()) return;
    storeSizeIfChanged();
    applyPositionLimits();
}

// ---- The item

void LimiterGauge::takePageDefaults() {
    lineColour.resetTo(pageDefaults().line);
    backgroundColour.resetTo(pageDefaults().background);
    fillColour.resetTo(pageDefaults().fill);
}

void LimiterGauge::add(const wxRect& rect) {
    if (isLed()) ensureRules();
    takePageDefaults();
    writeIdentity();
    setGeometry(rect);
    writeValues(x, y);
    storeSize();
    writeValues(lineColour, fillColour, backgroundColour, circularLights);
    writeValuesOfType();
    recalculate();
    applyPositionLimits();
}

void LimiterGauge::load() {
    const auto code = item()->getValueOr<uint16_t>(VID_GAUGE, typeCode);
    // The item's type replaces the one from the constructor, unless it is neither of the two
    // codes. It must be known before the steps below, which depend on isLed().
    if (isLimiterCode(code) && std::exchange(typeCode, code) != code) queuePropertyRebuild();
    if (isLed() && !ruleGroup() && mayUpgrade()) {
        const SetupUndoScope step(getSetup(), SetupUndoScope::Mode::Amend);
        ensureRules();
    }
    // The rules may have come or gone since the rows were defined.
    if (listsRules != (isLed() && ruleGroup())) queuePropertyRebuild();
    // The page's colours must be in place before loadValues(), so that they hold where the item
    // has no colour of its own.
    takePageDefaults();
    loadCommon();
    // Items may have only the other type's light count.
    limiterCount.resetTo(item()->getValueOr<uint8_t>(VID_SEGMENT, 5));
    // VID_COUNT is read with 16 bits, the width in which limiterCount stores it.
    ledCount.resetTo(uint8_t(item()->getValueOr<uint16_t>(VID_COUNT, 10)));
    loadValues(lineColour, fillColour, backgroundColour, circularLights, limiterCount, mirrorsLeds,
               startValue, increment, ledCount, cycleTime);
}

void LimiterGauge::validate(SetupCheckModel& checks) {
    Gauge::validate(checks);
    // On-screen LEDs have no input that could be checked.
    if (isLed()) return;
    validateInput(checks);
}

// ---- Drawing

ColourRgba LimiterGauge::lightColour(int light) {
    // Only the display knows the colours of LEDs, so the editor shows a pattern.
    constexpr ColourRgba pattern[] = {{255, 0, 0}, {0, 255, 0}, {0, 0, 255}};
    if (isLed() || mirrorsLeds.value()) return pattern[light % 3];
    // Written as a negation so that a NaN preview leaves the light off.
    if (!(preview >= lightValue(light))) return backgroundColour.value();
    // The colour range reaches one increment beyond the last light: 0 to 25 for five lights from 0
    // in steps of 5. A negative increment makes the values fall, so the two ends are put in order.
    const auto [lower, upper] = std::minmax({lightValue(0), lightValue(count())});
    return applyColourController(fillColour.value(), lower, upper);
}

void LimiterGauge::draw(GaugeRenderer& renderer) {
    // Missing thresholds are NaN, and comparisons with NaN are false, so they hide nothing. A
    // value equal to a threshold still counts as shown. Hidden lights are drawn dimmed, which
    // keeps the gauge visible in the editor.
    const bool isHidden =
        !isLed() && !mirrorsLeds.value() &&
        (preview > hideThreshold(VID_HIDE_ABOVE_VALUE) || preview < hideThreshold(VID_HIDE_BELOW_VALUE));
    const auto shown = [isHidden](ColourRgba colour) { return isHidden ? halfAsBright(colour) : colour; };
    const int side = height.value();
    renderer.setPen(shown(lineColour.value()));
    for (int light = 0; light < count(); ++light) {
        const wxRect box(light * (side + gap), 0, side, side);
        renderer.setBrush(shown(lightColour(light)));
        circularLights.value() ? renderer.drawEllipse(box) : renderer.drawRectangle(box);
    }
}

// ---- Properties

void LimiterGauge::defineProperties(GaugeProperties& rows) {
    if (displayType().onScreenLeds.canBeAvailable()) {
        const quor::ChoicePolicy<uint16_t> types(
            {{translate("Limiter"), GAUGE_LIMITER}, {translate("On-Screen LED"), GAUGE_ONSCREEN_LED}},
            GAUGE_LIMITER);
        rows.add("gauge/gaugeType", &Gauge::typeNumber, &LimiterGauge::setGaugeType, types);
    }
    rows.addNames();
    if (!isLed()) defineInputProperties(rows);
    rows.addPosition();
    rows.addHeight();
    rows.addVisibility();
    rows.add("gauge/lineColour", lineColour);
    rows.add("gauge/backgroundColour", backgroundColour);
    rows.add("gauge/fillColour", fillColour);
    rows.addAntiAliasing();
    rows.add({"gauge/Limiter/circularLights", GaugeCategory::Appearance}, circularLights);
    if (!isLed() && displayType().limiterMirrorsLeds.canBeAvailable())
        rows.add({"gauge/Limiter/mirrorHwLEDs", GaugeCategory::Data}, mirrorsLeds);
    rows.add({"gauge/Limiter/lightCount", GaugeCategory::Data}, &LimiterGauge::count,
             &LimiterGauge::setLightCount, quor::BoundedIntPolicy(1, UINT8_MAX));
    // Must be set before defineRuleProperties(), which reads it, and must match the test in
    // load(), or load() would ask for new rows again and again.
    listsRules = isLed() && ruleGroup();
    isLed() ? defineRuleProperties(rows) : defineThresholdProperties(rows);
    rows.addColourController();
}

void LimiterGauge::defineInputProperties(GaugeProperties& rows) {
    rows.addInput("gauge/input", inputRef);
    rows.addInputFilter();
    // The traits come from a function, so they can follow later changes of the start, the
    // increment and the number of lights.
    rows.addPreview("gauge/inputPreviewValue", preview, inputRef,
                    [this] { return lightsBuddyTraits(startValue.value(), increment.value(), count()); });
}

void LimiterGauge::defineThresholdProperties(GaugeProperties& rows) {
    constexpr GaugeCategory data = GaugeCategory::Data;
    rows.add({"gauge/Limiter/start", data}, startValue, rows.number(inputRef));
    rows.add({"gauge/Limiter/end", data}, &LimiterGauge::endValue, &LimiterGauge::setEndValue,
             rows.number(inputRef));
    rows.add({"gauge/Limiter/increment", data}, increment, rows.number(inputRef));
    const auto addHideThreshold = [&](const char* key, uint16_t vid) {
        quor::RealPropertyPolicy numberOrNone = rows.number(inputRef);
        numberOrNone.allowsEmpty = true;
        // The functions outlive this call, so they hold their own copy of vid.
        rows.add(
            {key, data}, [this, vid] { return hideThreshold(vid); },
            [this, vid](double value) { setHideThreshold(vid, value); }, numberOrNone);
    };
    if (displayType().limiterHideThresholds.canBeAvailable()) {
        addHideThreshold("gauge/Limiter/hideAboveValue", VID_HIDE_ABOVE_VALUE);
        addHideThreshold("gauge/Limiter/hideBelowValue", VID_HIDE_BELOW_VALUE);
    }
    quor::LongStringPropertyPolicy lines;
    lines.isReadOnly = true;
    lines.showsToolTip = true;
    rows.add({"gauge/Limiter/limiterBreakpoints", data}, &LimiterGauge::breakpointText, nullptr, lines);
}

void LimiterGauge::defineRuleProperties(GaugeProperties& rows) {
    rows.add({"gauge/Limiter/priorityGroupCycleTime", GaugeCategory::Data}, cycleTime);
    if (!listsRules) return;
    // The row hands out the group item itself, and its setter does nothing.
    rows.add(
        {"gauge/Limiter/ledRules", GaugeCategory::Data}, &LimiterGauge::ruleGroup,
        [](const quor::RCPtr<SetupItem>&) {}, LEDRuleGroupsPropertyPolicy());
}
