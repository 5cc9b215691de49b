#pragma once

#include "widgets/properties/typed_property.h"

namespace quor {

/// The policy of truth values that are edited by a check box.
class BoolPropertyPolicy : public PropertyPolicy {
  public:
    String toText(bool value) const { return value ? "1" : "0"; }
    /// Throws a BadStringConversion if the text is no truth value.
    std::optional<bool> fromText(const String& text) const;
    Variant toVariant(bool value) const { return value; }
    std::optional<bool> fromVariant(const Variant& value) const;
    wxWindow* createEditor(TypedProperty<bool>& property, const PropertyEditorContext& context,
                           long style) const;
};

/// Returns "Yes" or "No" in the user's language.
String yesNoText(bool value);

/// The policy of truth values that are shown as "Yes" and "No", and are edited by a list.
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
