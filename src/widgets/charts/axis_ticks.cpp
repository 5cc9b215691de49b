/*
 * Chooses where the ticks of a chart axis go and what their labels say. The constructor of
 * `AxisTickGen` first places linear or logarithmic ticks, using `AxisRange` to turn values into
 * shares of the length. For linear ticks it then settles the decimals. Last, it marks major ticks
 * for labelling at the smallest regular interval that avoids overlaps; this measures the label
 * texts, so the decimals have to be known by then.
 */
#include "widgets/charts/axis_ticks.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "framework/base/format_text.h"
#include "framework/base/numbers.h"

namespace qwx {

namespace {

using quor::formatDouble;
using quor::String;

/// The largest rounding error of a computed value, as a share of the step.
constexpr double tolerance = 1e-9;

struct StepRow {
    double upTo; // the largest mantissa that takes this step
    AxisStep step;
};

/// Returns the first step in the rows that is large enough, scaled to the magnitude of `step`.
AxisStep niceStep(double step, std::span<const StepRow> rows) {
    if (step == 0) return {1, 1};
    // A step of 37 has the magnitude 10 and the mantissa 3.7. In the rows of `niceNumber` that
    // gives 5, so the result is 50 in 5 parts.
    const double magnitude = std::pow(10, std::floor(std::log10(std::abs(step))));
    const double mantissa = std::abs(step) / magnitude;
    auto row = rows.begin();
    while (row != rows.end() - 1 && mantissa > row->upTo * (1 + tolerance)) ++row;
    return {std::copysign(row->step.size * magnitude, step), row->step.parts};
}

size_t decimalsIn(const String& number) {
    const std::string text = number.toUtf8();
    const size_t point = text.find('.');
    return point == std::string::npos ? 0 : text.size() - point - 1;
}

} // namespace

bool AxisRange::isValid() const {
    return std::isfinite(maximum - minimum) && maximum > minimum && !(isLogarithmic && minimum <= 0);
}

double AxisRange::share(double value) const {
    // -1 puts values without a logarithm before the start of the axis. From 1 to 1000, the value
    // 10 has the share 1/3.
    if (isLogarithmic) return value > 0 ? std::log10(value / minimum) / std::log10(maximum / minimum) : -1;
    const double span = maximum - minimum;
    return (value - minimum) / (span == 0 ? 1 : span);
}

double AxisRange::valueAt(double share) const {
    if (isLogarithmic) return minimum * std::pow(maximum / minimum, share);
    const double span = maximum - minimum;
    return minimum + share * (span == 0 ? 1 : span);
}

AxisStep niceNumber(double step) {
    static constexpr StepRow rows[] = {{1, {1, 1}}, {2, {2, 2}}, {5, {5, 5}}, {10, {10, 10}}};
    return niceStep(step, rows);
}

AxisStep niceTimeNumber(double step) {
    static constexpr StepRow rows[] = {
        {1.5, {1.5, 1}}, {3, {3, 3}}, {6, {6, 6}}, {9, {9, 3}}, {10, {10, 10}}};
    return niceStep(step, rows);
}

AxisTickGen::AxisTickGen(const AxisRange& range, int length, AxisLabelStyle style,
                         const TextExtent& textExtent)
    : style(style) {
    // An invalid range gets no ticks. The logarithmic loop relies on this check, as a minimum of 0
    // would never grow.
    if (!range.isValid() || length <= 0) return;
    if (range.isLogarithmic) {
        addLogarithmicTicks(range, length);
    } else {
        constexpr int closest = 40;
        const int charactersPerTick = style.areTimes ? 12 : 8;
        // Half the width of two digits stands for one character: if "00" is 14 wide, numbers get
        // at least 14 * 8 / 2 = 56 per major tick.
        addLinearTicks(range, length, std::max(closest, textExtent("00").x * charactersPerTick / 2));
    }
    chooseLabelled(textExtent);
}

void AxisTickGen::addLinearTicks(const AxisRange& range, int length, int leastSpacing) {
    constexpr double minutesFrom = 600; // ticks of shorter times are like those of numbers
    const double span = range.maximum - range.minimum;
    // With a length of 400 and a spacing of 56, a span of 100 is divided by 7. The resulting 14.3
    // becomes major steps of 20 and minor ones of 10.
    const double roughStep = span / std::clamp(length / leastSpacing, 1, 100);
    const bool showsMinutes = style.areTimes && std::max(span, range.minimum) >= minutesFrom;
    const auto [majorStep, parts] = showsMinutes ? niceTimeNumber(roughStep) : niceNumber(roughStep);
    const double minorStep = majorStep / parts;

    // Starts at the last major tick that isn't above the minimum.
    const double start = std::floor(range.minimum / majorStep + tolerance) * majorStep;
    // The index starts on a major tick, so each multiple of `parts` is major. Multiplying it,
    // rather than adding up steps, keeps rounding errors from growing.
    for (int index = 0;; ++index) {
        const double exact = start + index * minorStep;
        const double value = std::abs(exact) < minorStep * tolerance ? 0 : exact;
        if (value > range.maximum + minorStep * tolerance) break;
        if (value < range.minimum - minorStep * tolerance) continue;
        const int position = int(range.share(value) * length + tolerance);
        allTicks.push_back({value, position, index % parts == 0, false});
    }
    chooseDecimals(majorStep);
}

void AxisTickGen::addLogarithmicTicks(const AxisRange& range, int length) {
    constexpr int parts = 10; // of equal length in each decade
    // Decades start at the minimum, not at a power of ten: from 2, the major ticks are 2, 20, 200.
    for (double decade = range.minimum; decade <= range.maximum; decade *= 10) {
        for (int part = 0; part < parts; ++part) {
            const double value = decade + decade * 9 * part / parts;
            if (value > range.maximum) break;
            allTicks.push_back({value, int(range.share(value) * length + tolerance), part == 0, false});
        }
    }
}

// The pointers go into `allTicks`, and are valid only until ticks are added.
std::vector<AxisTickGen::Tick*> AxisTickGen::majorTicks() {
    std::vector<Tick*> result;
    for (Tick& tick : allTicks)
        if (tick.isMajor) result.push_back(&tick);
    return result;
}

/// Sets the number of decimals. Times have those of their step. Numbers have few, and a tick that would need
/// more gets no label.
void AxisTickGen::chooseDecimals(double majorStep) {
    if (style.areTimes) {
        const double fraction = majorStep - std::trunc(majorStep);
        // A step of 0.05 has the logarithm -1.3, rounded down to -2, so it gets 2 decimals. The
        // tolerance keeps 0.1 at 1 decimal.
        decimals = fraction == 0 ? 0 : int(-std::floor(std::log10(fraction) + tolerance));
        return;
    }
    constexpr int none = std::numeric_limits<int>::max();
    int fewest = none, next = none, count = 0;
    for (const Tick* tick : majorTicks()) {
        if (tick->value == 0) continue;
        const int places = quor::countDecimalPlaces(tick->value);
        if (places < fewest) {
            fewest = places;
            count = 1;
        } else if (places == fewest) {
            next = places;
            ++count;
        } else {
            next = std::min(next, places);
        }
    }
    // From 0.5 to 3 in steps of 0.5, three ticks are whole, so there are no decimals and only
    // those three get a text. Up to 2.5, just two are whole, and one decimal is shown.
    if (next == none)
        decimals = fewest == none ? -1 : fewest;
    else
        decimals = count > 2 ? next : fewest + 1;
}

void AxisTickGen::chooseLabelled(const TextExtent& textExtent) {
    constexpr int gap = 5;
    const std::vector<Tick*> major = majorTicks();
    std::vector<int> ends;
    for (const Tick* tick : major) {
        const wxSize extent = textExtent(label(*tick));
        ends.push_back(tick->position + (style.areStacked ? extent.y : extent.x) + gap);
    }
    const auto collides = [&](size_t step) {
        for (size_t index = step; index < major.size(); index += step)
            if (major[index]->position < ends[index - step]) return true;
        return false;
    };
    // Ends at the latest when the step passes the last index, as nothing is left to compare.
    // Labels 30 wide on ticks 20 apart end at 35 with the gap, so every second tick is labelled.
    size_t step = 1;
    while (collides(step)) ++step;
    for (size_t index = 0; index < major.size(); index += step) major[index]->isLabelled = true;
}

String AxisTickGen::label(const Tick& tick) const {
    if (style.areTimes) return timeLabel(tick.value);
    if (decimals < 0) return formatDouble(tick.value);
    if (decimalsIn(formatDouble(tick.value, 'f')) > size_t(decimals)) return {};
    return formatDouble(tick.value, 'f', decimals);
}

String AxisTickGen::timeLabel(double seconds) const {
    constexpr int perMinute = 60, perHour = 3600;
    // Rounds the whole time first, so that no label says 0:60.
    const double rounded = quor::roundToDecimals(std::abs(seconds), std::max(decimals, 0));
    const bool hasHours = rounded > perHour;
    const auto hours = hasHours ? int64_t(rounded / perHour) : 0;
    const auto minutes = int64_t((rounded - double(hours * perHour)) / perMinute);
    const double rest = rounded - double(hours * perHour + minutes * perMinute);

    // Without decimals, -0.2 rounds to 0 and gets no minus. 3725 becomes 1h02:05.
    String text = seconds < 0 && rounded > 0 ? "-" : "";
    if (hasHours) text += quor::toString(hours) + "h" + (minutes < 10 ? "0" : "");
    text += quor::toString(minutes) + (rest < 10 ? ":0" : ":");
    return text + formatDouble(rest, 'f', std::max(decimals, 0));
}

// Compares character counts, not widths, and includes major ticks that were left unlabelled to
// avoid overlaps.
String AxisTickGen::longestLabel() const {
    String longest;
    for (const Tick& tick : allTicks) {
        if (!tick.isMajor) continue;
        if (String text = label(tick); text.size() > longest.size()) longest = std::move(text);
    }
    return longest;
}

} // namespace qwx
