/*
 * Chooses the colour that overrides a gauge's own, from conditions on values that the user enters
 * in the editor, and defines the property rows that edit these conditions. The warnings are a copy
 * in memory of values in the gauge's item: load fills the copy, and setWarning changes copy and
 * item together inside one change scope. The warnings are tried from the highest down, and the
 * colour map of the source comes last. If the item changes in another way, load must run again,
 * since setWarning compares with the copy.
 */
#include "gauges/gauge_colour_controller.h"

#include <cmath>

#include "framework/base/translate.h"
#include "gauges/gauge.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_properties.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"

using quor::ColourRgba;

namespace {

/// The numbers of a warning's values in an item.
struct WarningIds {
    uint16_t source, comparator, threshold, tolerance, colour, flashMs;
};

// The numbers of the four warnings follow one another.
constexpr WarningIds warningIds(int level) {
    // Levels count from 0, so level 2 gives RID_WARNING_1_SOURCE + 2, the source of the warning
    // that users see as number 3.
    const auto of = [level](int first) { return static_cast<uint16_t>(first + level); };
    return {of(RID_WARNING_1_SOURCE),    of(VID_WARNING_1_COMPARATOR), of(VID_WARNING_1_THRESHOLD),
            of(VID_WARNING_1_TOLERANCE), of(VID_WARNING_1_RGB),        of(VID_WARNING_1_FLASH_MILLISEC)};
}

quor::ChoicePolicy<Comparator> comparatorSymbols() {
    quor::ChoicePolicy<Comparator>::Choices choices;
    for (const ComparisonOperatorInfo& info : comparisonOperators())
        choices.emplace_back(comparisonOperatorSymbol(info.code), info.code);
    return quor::ChoicePolicy(std::move(choices));
}

// The defaults equal those of a new WarningLevel. Since setWarning writes only what differs from
// the loaded warning, a value that is absent from the item stays absent until it is really
// changed.
WarningLevel loadWarning(const SetupItem& gauge, int level) {
    const WarningIds ids = warningIds(level);
    return {gauge.getValueOr<Comparator>(ids.comparator, {}), gauge.getValueOr<double>(ids.threshold, 0),
            gauge.getValueOr<double>(ids.tolerance, 0), gauge.getColour(ids.colour, {}),
            gauge.getValueOr<uint32_t>(ids.flashMs, 0)};
}

} // namespace

std::vector<quor::String> findIdleWarnings(const SetupItem& gauge) {
    std::vector<quor::String> texts;
    for (int level = 0; level < GaugeColourController::warningCount; ++level) {
        const quor::RCPtr<SetupItem> source = gauge.getReference(warningIds(level).source);
        if (!source) continue;
        const WarningLevel warning = loadWarning(gauge, level);
        // A warning gets at most one text, and the first reason wins. With Equal and a tolerance
        // of 0, isMetBy asks for a distance below 0, which no value has. The channel's range is
        // tested last, by isMetBy itself, so that both follow the same rule.
        if (warning.comparator == Comparator{})
            texts.push_back(
                quor::translate("Warning %0 has no comparator, and is never active").arg(level + 1));
        else if (warning.comparator == Comparator::Equal && warning.tolerance <= 0)
            texts.push_back(
                quor::translate("Warning %0 is never active: '=' needs a tolerance").arg(level + 1));
        else if (SetupChannel* const channel = source->getChannel())
            if (const quor::String range = rangeThatNeverMeets(
                    *channel, warning.threshold, [&](double value) { return warning.isMetBy(value); });
                !range.empty())
                texts.push_back(quor::translate("Warning %0 is never active: the range of '%1' is %2")
                                    .arg(level + 1)
                                    .arg(channel->displayName())
                                    .arg(range));
    }
    return texts;
}

// With a threshold of 100 and a tolerance of 5, Equal is met between 95 and 105 without the ends,
// NotEqual from these ends outwards, LessEqual up to 105 and GreaterEqual from 95. Less and
// Greater ignore the tolerance. A NaN fails every one of these comparisons, so it meets no
// condition, not even NotEqual.
bool WarningLevel::isMetBy(double value) const {
    switch (comparator) {
        case Comparator::Less:
            return value < threshold;
        case Comparator::Greater:
            return value > threshold;
        case Comparator::Equal:
            return std::abs(value - threshold) < tolerance;
        case Comparator::NotEqual:
            return std::abs(value - threshold) >= tolerance;
        case Comparator::LessEqual:
            return value <= threshold + tolerance;
        case Comparator::GreaterEqual:
            return value >= threshold - tolerance;
    }
    return false;
}

// A zero must be tested first, since it would be the divisor. The period is twice flashMs,
// computed in 64 bits because doubling may overflow 32. With 500, a time of 1200 ms leaves 200 and
// is lit, while 1700 ms leaves 700 and is dark.
bool WarningLevel::isLitAt(std::chrono::milliseconds time) const {
    return flashMs == 0 || time.count() % (2 * int64_t(flashMs)) <= flashMs;
}

GaugeColourController::GaugeColourController(Gauge& gauge) : gauge(gauge) {
    colourMap.attach(gauge.item(), RID_COLOUR_SOURCE);
    colourMap.changed.connect(&gauge, &Gauge::invalidate);
    load();
}

void GaugeColourController::load() {
    for (int level = 0; level < warningCount; ++level) warnings[level] = loadWarning(*gauge.item(), level);
}

void GaugeColourController::setWarning(int level, const WarningLevel& wanted) {
    if (!gauge.mayWrite() || wanted == warnings[level]) return;
    const GaugeChangeScope change(gauge);
    // The former warning is kept so that only differing values are written. beginWarning relies on
    // this: changing a threshold gives the item no colour, so the page's colour can still be
    // filled in.
    const WarningLevel former = std::exchange(warnings[level], wanted);
    const WarningIds ids = warningIds(level);
    SetupItem& item = *gauge.item();
    if (wanted.comparator != former.comparator)
        item.insertValueT<Comparator>(ids.comparator, wanted.comparator);
    if (wanted.threshold != former.threshold) item.insertValueT<double>(ids.threshold, wanted.threshold);
    if (wanted.tolerance != former.tolerance) item.insertValueT<double>(ids.tolerance, wanted.tolerance);
    if (wanted.colour != former.colour) item.setColour(ids.colour, wanted.colour);
    if (wanted.flashMs != former.flashMs) item.insertValueT<uint32_t>(ids.flashMs, wanted.flashMs);
}

void GaugeColourController::beginWarning(int level) {
    if (gauge.item()->hasValue(warningIds(level).colour)) return;
    WarningLevel wanted = warnings[level];
    wanted.colour = gauge.pageDefaults().warning;
    setWarning(level, wanted);
}

// Without a preview the value is NaN, which meets no condition. The input is tested as well, since
// nothing here clears a preview when the gauge loses its source.
bool GaugeColourController::isActive(int level) const {
    return warnings[level].isMetBy(warningPreviews[level]) && gauge.hasInput(warningIds(level).source);
}

bool GaugeColourController::isFlashing() const {
    for (int level = 0; level < warningCount; ++level)
        if (warnings[level].flashMs != 0 && isActive(level)) return true;
    return false;
}

std::optional<ColourRgba> GaugeColourController::colour(ColourGradient::Range gaugeRange, uint8_t alpha,
                                                        Clock::time_point now) const {
    const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch());
    // Visits the levels 3, 2, 1, 0. In the dark phase of a flash the search goes on, so a flashing
    // warning 4 alternates with an active warning 2, or else with the colour of the source.
    for (int level = warningCount; level-- > 0;)
        if (isActive(level) && warnings[level].isLitAt(time)) return warnings[level].colour;
    return sourceColour(gaugeRange, alpha);
}

std::optional<ColourRgba> GaugeColourController::sourceColour(ColourGradient::Range gaugeRange,
                                                              uint8_t alpha) const {
    if (std::isnan(sourcePreview) || !gauge.hasInput(RID_COLOUR_SOURCE)) return std::nullopt;
    return colourMap.directColour(sourcePreview, gaugeRange, alpha);
}

void GaugeColourController::defineProperties(GaugeProperties& rows) {
    defineSource(rows);
    for (int level = 0; level < warningCount; ++level) defineWarning(rows, level);
}

void GaugeColourController::defineSource(GaugeProperties& rows) {
    const auto hasSource = rows.when([this] { return gauge.namesInput(RID_COLOUR_SOURCE); });
    rows.addInput("gauge/colourSourceInput", RID_COLOUR_SOURCE);
    rows.addColourMap("gauge/colourSourceColourMap", colourMap).setVisibleWhen(hasSource);
    rows.addPreview("gauge/colourSourcePreview", sourcePreview, RID_COLOUR_SOURCE).setVisibleWhen(hasSource);
}

void GaugeColourController::defineWarning(GaugeProperties& rows, int level) {
    const uint16_t source = warningIds(level).source;
    const auto key = [level](const char* name) {
        return gaugeProperty("gauge/warning" + std::to_string(level + 1) + name);
    };
    const auto needsSource =
        [hasSource = rows.when([this, source] { return gauge.namesInput(source); })](quor::Property& row) {
            row.setVisibleWhen(hasSource);
            row.setEnabledWhen(hasSource);
        };
    // Adds a row for one member of the warning. The setter changes a copy and hands it to
    // setWarning, so that these rows share its comparison, undo step and redraw. The accessors
    // capture by value, since they are called after this function has returned.
    const auto add = [&]<class Value>(const char* name, Value WarningLevel::* member, const auto& policy) {
        const auto get = [this, level, member] { return warnings[level].*member; };
        const auto set = [this, level, member](const Value& value) {
            WarningLevel wanted = warnings[level];
            wanted.*member = value;
            setWarning(level, wanted);
        };
        needsSource(rows.add(key(name), get, set, policy));
    };

    rows.addInput(key("Source"), source);
    if (level == 0) rows.addInfoText(key("Priority"), quor::translate("Lowest Priority"));
    if (level == warningCount - 1) rows.addInfoText(key("Priority"), quor::translate("Highest Priority"));
    add("Comparator", &WarningLevel::comparator, comparatorSymbols());
    add("Threshold", &WarningLevel::threshold, rows.number(source));
    add("Tolerance", &WarningLevel::tolerance, rows.number(source));
    add("Colour", &WarningLevel::colour, quor::ColourPropertyPolicy([] { return WarningLevel().colour; }));
    add("FlashRate", &WarningLevel::flashMs, quor::BoundedIntPolicy::fullRange<uint32_t>());
    needsSource(rows.addPreview(key("Preview"), warningPreviews[level], source));
}
