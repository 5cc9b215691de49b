#pragma once

#include "framework/units/number_kind.h"
#include "widgets/inputs/buddyable.h"
#include "widgets/properties/typed_property.h"

namespace quor {

/// The policy of numbers with a fraction.
class RealPropertyPolicy : public PropertyPolicy {
  public:
    double defaultValue = 0;
    /// The range of the knob. With a span of 0, the editor is a text box.
    double knobMinimum = 0;
    double knobSpan = 0;
    /// The most decimals that are shown, and that are kept of an entered value; -1 sets no limit.
    int decimals = -1;
    /// The fewest decimals that are shown; -1 sets no limit.
    int minimumDecimals = -1;
    /// True if the value may be missing, which is shown as an empty text.
    bool allowsEmpty = false;
    /// Returns the unit that the editor shows.
    units::NumberKindGetter kind;
    /// Returns the range and the step for dragging a text box's label.
    std::function<qwx::BuddyTraits()> buddyTraits;

    String toText(double value) const;
    /// Returns nothing if the text doesn't begin with a number.
    std::optional<double> fromText(const String& text) const;
    Variant toVariant(double value) const { return value; }
    std::optional<double> fromVariant(const Variant& value) const;
    bool isDefault(double value) const { return value == defaultValue; }
    /// Stores numbers with all digits.
    void serialize(TypedProperty<double>& property, Archive& archive) const;
    wxWindow* createEditor(TypedProperty<double>& property, const PropertyEditorContext& context,
                           long style) const;

  private:
    wxWindow* createKnobEdit(TypedProperty<double>& property, const PropertyEditorContext& context,
                             long style) const;
    double rounded(double value) const;
};

extern template class Property2<double, RealPropertyPolicy>;

} // namespace quor
