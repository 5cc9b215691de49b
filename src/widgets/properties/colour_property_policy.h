#pragma once

#include <functional>

#include "widgets/properties/typed_property.h"

namespace quor {

/// The policy of plain colours.
class ColourPropertyPolicy : public PropertyPolicy {
  public:
    ColourPropertyPolicy() = default;
    explicit ColourPropertyPolicy(std::function<ColourRgba()> unsetColour)
        : unsetColour(std::move(unsetColour)) {}

    /// True if the colour is stored without an element "value" around it.
    bool isStoredBare = false;
    /// Returns the colour that "Unset" gives. If null, "Unset" changes nothing.
    std::function<ColourRgba()> unsetColour;

    String toText(ColourRgba value) const { return colourToString(value); }
    std::optional<ColourRgba> fromText(const String& text) const { return colourFromString(text); }
    void serialize(TypedProperty<ColourRgba>& property, Archive& archive) const;
    wxWindow* createEditor(TypedProperty<ColourRgba>& property, const PropertyEditorContext& context,
                           long style) const;
};

extern template class Property2<ColourRgba, ColourPropertyPolicy>;

} // namespace quor
