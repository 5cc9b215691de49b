#pragma once

#include "widgets/properties/typed_property.h"

namespace quor {

/// Truth values, edited by a check box.
class BoolPropertyPolicy : public PropertyPolicy {
  public:
    String toText(bool value) const { return value ? "1" : "0"; }
    /// A text that is no truth value throws a BadStringConversion.
    std::optional<bool> fromText(const String& text) const;
    Variant toVariant(bool value) const { return value; }
    std::optional<bool> fromVariant(const Variant& value) const;
    wxWindow* createEditor(TypedProperty<bool>& property, const PropertyEditorContext& context,
                           long style) const;
};

/// "Yes" or "No" in the user's language.
String yesNoText(bool value);

/// Truth values that are answers, edited by a list of both.
class YesNoPolicy : public BoolPropertyPolicy {
  public:
    String toText(bool value) const { return yesNoText(value); }
    std::optional<bool> fromText(const String& text) const;
    std::optional<bool> fromVariant(const Variant& value) const;
    wxWindow* createEditor(TypedProperty<bool>& property, const PropertyEditorContext& context,
                           long style) const;
};

extern template class Property2<bool, BoolPropertyPolicy>;
extern template class Property2<bool, YesNoPolicy>;

} // namespace quor
