#pragma once

#include <functional>

#include "widgets/properties/typed_property.h"

namespace quor {

/// Plain colours.
class ColourPropertyPolicy : public PropertyPolicy {
  public:
    ColourPropertyPolicy() = default;
    explicit ColourPropertyPolicy(std::function<ColourRgba()> unsetColour)
        : unsetColour(std::move(unsetColour)) {}

    /// Whether the colour stands at the archive's current place, without an element "value" of its own.
    bool isStoredBare = false;
    /// What the user gets by "Unset". Without it, the colour stays.
    std::function<ColourRgba()> unsetColour;

    String toText(ColourRgba value) const { return colourToString(value); }
    std::optional<ColourRgba> fromText(const String& text) const { return colourFromString(text); }
    void serialize(TypedProperty<ColourRgba>& property, Archive& archive) const;
    wxWindow* createEditor(TypedProperty<ColourRgba>& property, const PropertyEditorContext& context,
                           long style) const;
};

extern template class Property2<ColourRgba, ColourPropertyPolicy>;

} // namespace quor
