#pragma once

#include "framework/units/number_kind.h"
#include "widgets/inputs/buddyable.h"
#include "widgets/properties/typed_property.h"

namespace quor {

/// Numbers with a fraction.
class RealPropertyPolicy : public PropertyPolicy {
  public:
    double defaultValue = 0;
    /// The travel of a knob. A span of 0 makes the editor a text box.
    double knobMinimum = 0;
    double knobSpan = 0;
    /// At most so many decimals are shown, and kept of what the user enters. With -1 everything is kept, and
    /// up to 15 digits are shown.
    int decimals = -1;
    /// At least so many decimals are shown; -1 asks for none.
    int minimumDecimals = -1;
    /// Whether no number is a value too, shown as an empty text.
    bool allowsEmpty = false;
    /// The editor shows their unit.
    units::NumberKindGetter kind;
    /// For the text box: how far its buddies move the value.
    std::function<qwx::BuddyTraits()> buddyTraits;

    String toText(double value) const;
    /// A text that begins with no number leaves the value alone.
    std::optional<double> fromText(const String& text) const;
    Variant toVariant(double value) const { return value; }
    std::optional<double> fromVariant(const Variant& value) const;
    bool isDefault(double value) const { return value == defaultValue; }
    /// Numbers are stored so that they read back exactly.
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
