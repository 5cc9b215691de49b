/*
 * Spreads a condition's range of values evenly over its LEDs and gives each LED the value and
 * comparison that switch it on. The range is read from the condition, with defaults for what isn't
 * stored, and split into thresholds, which the text output pairs with the lit LEDs in pattern
 * order.
 */
#include "features/leds/led_range.h"

#include "features/leds/led_rule_items.h"
#include "setup/displaytypes/led_layout.h"

namespace {

double insetBands(LEDRangeMode mode) {
    return mode == LEDRangeMode::Inset ? 1 : mode == LEDRangeMode::HalfInset ? 0.5 : 0;
}

LEDRange::Threshold makeThreshold(double value, bool isFalling, bool isStrict) {
    using enum Comparator;
    // The two comparators are exact opposites. In a falling range an LED comes on as the value
    // drops to its limit.
    if (isFalling) return {value, isStrict ? Less : LessEqual, isStrict ? GreaterEqual : Greater};
    return {value, isStrict ? Greater : GreaterEqual, isStrict ? LessEqual : Less};
}

} // namespace

LEDRange LEDRange::of(const SetupItem& condition) {
    const LEDRange usual;
    return {condition.getValueOr<double>(VID_MIN, usual.from),
            condition.getValueOr<double>(VID_MAX, usual.to),
            condition.getValueOr<LEDRangeMode>(VID_RANGE_MODE_MIN, usual.fromMode),
            condition.getValueOr<LEDRangeMode>(VID_RANGE_MODE_MAX, usual.toMode)};
}

std::vector<LEDRange::Threshold> LEDRange::thresholds(size_t ledCount) const {
    // Counting at least two bands keeps the divisor of the step above 0 for a single LED, which
    // then gets the start value.
    const auto bands = double(std::max<size_t>(2, ledCount));
    const double band = (to - from) / bands;
    const double start = from + band * insetBands(fromMode);
    // For 5 LEDs from 0 to 100, Inset and Inclusive give a band, start and step of 20, so 20, 40,
    // 60, 80, 100. HalfInset at both ends gives 10, 30, 50, 70, 90.
    const double step = (to - band * insetBands(toMode) - start) / (bands - 1);
    const bool isStrict = toMode == LEDRangeMode::Exclusive;
    // The first LED follows an Exclusive far end too, unless its own end is Inclusive.
    const bool isFirstStrict =
        fromMode == LEDRangeMode::Exclusive || (isStrict && fromMode != LEDRangeMode::Inclusive);

    std::vector<Threshold> all;
    for (size_t led = 0; led < ledCount; ++led)
        all.push_back(
            makeThreshold(double(led) * step + start, to < from, led == 0 ? isFirstStrict : isStrict));
    return all;
}

uint8_t LEDRange::formatVersion() const {
    return fromMode == LEDRangeMode::Inclusive && toMode == LEDRangeMode::Inclusive ? 0 : 3;
}

quor::String breakpointsText(SetupItem& condition) {
    quor::String lines;
    if (patternModeOf(condition) == LEDPatternMode::Interpolate) {
        const LedLayout layout = ledLayoutFor(condition);
        const std::vector<uint16_t> leds = patternLeds(condition, layout.items.size());
        // One limit is made per lit LED, so the same index is valid in both lists.
        const std::vector<LEDRange::Threshold> limits = LEDRange::of(condition).thresholds(leds.size());
        for (size_t place = 0; place < leds.size(); ++place)
            lines += layout.items[leds[place]].name.text() + ": v " +
                     comparisonOperatorSymbol(limits[place].reached) + " " +
                     quor::toString(limits[place].value) + "\n";
    }
    return lines.empty() ? quor::translate("No breakpoints") : lines;
}
