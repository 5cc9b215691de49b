/*
 * Converts numbers to and from text, stores them, and creates a plain editor or, for a range, one
 * with a knob. The shown text follows the policy's decimals, but the stored text is made from the
 * unrounded value. If empty values are allowed, NaN stands for them in the property, and an empty
 * text in editors and archives.
 */
#include "widgets/properties/real_property_policy.h"

#include <cmath>

#include "framework/base/numbers.h"
#include "framework/base/shortest_text.h"
#include "framework/serial/archive/archive.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/properties/real_property_editor_target.h"

namespace quor {

namespace {

/// Returns the digits that a user can have typed, without rounding errors.
String significantText(double value) {
    // Fifteen digits hide the rounding errors of a double: 0.1 + 0.2 gives 0.3.
    const String text = formatDouble(value, 'g', std::numeric_limits<double>::digits10);
    // The range is tested first, as converting a double beyond the range of a float is undefined.
    const bool wasFloat =
        std::abs(value) <= std::numeric_limits<float>::max() && static_cast<float>(value) == value;
    // The float 0.1 would be shown as 0.100000001490116. Its fifteen digits don't lead back to the
    // same double, so the shortest text of the float is used, which is 0.1.
    return wasFloat && stringToDouble(text) != value ? String(shortestText(static_cast<float>(value))) : text;
}

} // namespace

String RealPropertyPolicy::toText(double value) const {
    if (allowsEmpty && std::isnan(value)) return {};
    const double shown = rounded(value);
    // With at least two decimals, 1.5 is shown as 1.50. Numbers that already have enough go on to
    // the lines below.
    if (minimumDecimals >= 0 && countDecimalPlaces(shown) < minimumDecimals)
        return formatDouble(shown, 'f', minimumDecimals);
    if (decimals < 0) return significantText(value);
    // With three decimals, 1.5 is first written as 1.500 and then trimmed to 1.5.
    return trimTrailingZeros(formatDouble(value, 'f', decimals));
}

double RealPropertyPolicy::rounded(double value) const {
    return decimals < 0 ? value : roundToDecimals(value, decimals);
}

std::optional<double> RealPropertyPolicy::fromText(const String& text) const {
    if (allowsEmpty && text.empty()) return std::numeric_limits<double>::quiet_NaN();
    const std::optional<double> value = stringToDouble(text);
    return value ? std::optional(rounded(*value)) : std::nullopt;
}

std::optional<double> RealPropertyPolicy::fromVariant(const Variant& value) const {
    return value.isText() ? fromText(value.toString()) : rounded(value.toDouble());
}

void RealPropertyPolicy::serialize(TypedProperty<double>& property, Archive& archive) const {
    if (archive.isLoading()) {
        String text;
        double number = 0;
        // The attribute is read as text first, to tell an empty value from a missing one. An empty
        // text is passed on as text, as it has no number to read.
        if (archive.serializeAttribute("value", text) && text.empty()) return property.setStringValue(text);
        if (archive.serializeAttribute("value", number)) property.setVariant(number);
        return;
    }
    const bool isStoredAsShown = allowsEmpty && std::isnan(property.getValue());
    serializeText(property, archive, isStoredAsShown ? String() : String(shortestText(property.getValue())));
}

wxWindow* RealPropertyPolicy::createKnobEdit(TypedProperty<double>& property,
                                             const PropertyEditorContext& context, long style) const {
    const RCPtr<qwx::DoubleValidator> validator(new qwx::DoubleValidator);
    validator->setAllowEmpty(allowsEmpty);
    auto* const edit = takeEditor<qwx::SpinKnobEdit>(context, style);
    edit->setEditValue(new RealPropertyEditorTarget(property, *this));
    edit->setValidator(validator);
    showNumberKind(property, *edit, kind);
    followProperty(property, edit, [edit] { edit->refresh(); });
    return edit;
}

wxWindow* RealPropertyPolicy::createEditor(TypedProperty<double>& property,
                                           const PropertyEditorContext& context, long style) const {
    if (knobSpan != 0) return createKnobEdit(property, context, style);
    auto* const edit = takeEditor<qwx::DoubleEdit>(context, property.getValue(), style);
    edit->setAllowEmpty(allowsEmpty);
    showNumberKind(property, *edit, kind);
    edit->setDecimals(decimals);
    // The lambda has its own copy of the policy, so it doesn't depend on how long this object
    // exists.
    edit->setFormat([policy = *this](double value) { return policy.toText(value); });
    edit->traitsOverride = buddyTraits;
    bindEditor(
        property, edit, edit->valueCommitted, [&property, edit] { edit->setValue(property.getValue()); },
        [&property, policy = *this](double value) {
            // An unchanged value isn't rounded, as it may have more decimals than users can enter.
            property.assignValue(value == property.getValue() ? value : policy.rounded(value));
        });
    return edit;
}

// Creates the members of this class template here, where the editors' headers are included.
template class Property2<double, RealPropertyPolicy>;

} // namespace quor
