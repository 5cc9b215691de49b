/*
 * Translates between the position of a knob, where 0 is the minimum and 1 the end of the range,
 * and the value of a property. Turned values are rounded and limited to the range, while typed
 * text goes to the property as it is.
 */
#include "widgets/properties/real_property_editor_target.h"

#include <algorithm>
#include <cmath>

#include "framework/base/numbers.h"
#include "widgets/properties/editor_binding.h"

namespace quor {

RealPropertyEditorTarget::RealPropertyEditorTarget(TypedProperty<double>& property,
                                                   const RealPropertyPolicy& policy)
    : property(&property), minimum(policy.knobMinimum), span(policy.knobSpan), decimals(policy.decimals) {}

double RealPropertyEditorTarget::reachable(double value) const {
    // With a range from 0 to 10 and one decimal, 3.14 becomes 3.1 and 12 becomes 10.
    const double rounded = decimals < 0 ? value : roundToDecimals(value, decimals);
    return std::min(std::max(rounded, minimum), minimum + span);
}

void RealPropertyEditorTarget::setText(const String& text) {
    if (isLive()) writeEntered([&] { property->setStringValue(text); });
}

void RealPropertyEditorTarget::setPosition(double position) {
    turned = position;
    setValue(minimum + position * span);
}

void RealPropertyEditorTarget::setValue(double value) {
    if (!isLive() || std::isnan(value)) return;
    const double wanted = reachable(value);
    if (wanted != property->getValue()) property->assignValue(wanted);
}

String RealPropertyEditorTarget::text() const {
    return isLive() ? property->getStringValue() : String();
}

double RealPropertyEditorTarget::position() const {
    constexpr double precision = 1e-6;
    if (!isLive()) return 0;
    const double current = property->getValue();
    // While the property still has the value that the last position leads to, that position is
    // returned, so small turns add up. Without decimals and with a span of 10, 0.52 gives 5, but
    // the position stays 0.52.
    const bool isThere = std::abs(reachable(minimum + turned * span) - current) < precision;
    return isThere ? turned : (current - minimum) / span;
}

double RealPropertyEditorTarget::value() const {
    return isLive() ? property->getValue() : 0;
}

void RealPropertyEditorTarget::step(int count) {
    constexpr double fewestSteps = 10;
    // A span of 0.5 grows to 5 and then 50, which makes 50 steps of 0.01.
    double steps = span;
    while (steps > 0 && steps < fewestSteps) steps *= 10;
    if (steps > 0) setPosition(position() + count / steps);
}

qwx::BuddyTraits RealPropertyEditorTarget::buddyTraits() const {
    return {minimum, minimum + span, 0.1};
}

} // namespace quor
