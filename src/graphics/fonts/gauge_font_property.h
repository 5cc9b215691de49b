#pragma once

#include <memory>

#include "graphics/fonts/gauge_font.h"
#include "widgets/properties/typed_property.h"

class Setup;

/// For properties that hold the font of a gauge or a page. Their text is, for example, "Arial,14". They can't
/// be set by a text or a variant.
class GaugeFontPropertyPolicy : public quor::PropertyPolicy {
  public:
    explicit GaugeFontPropertyPolicy(Setup& setup);

    /// The setup whose embedded fonts may be chosen.
    std::weak_ptr<Setup> setup;

    quor::String toText(const GaugeFont& font) const { return font.toString(); }
    std::optional<GaugeFont> fromText(const quor::String& text) const;
    quor::Variant toVariant(const GaugeFont& font) const;
    std::optional<GaugeFont> fromVariant(const quor::Variant& value) const;
    void serialize(quor::TypedProperty<GaugeFont>& property, quor::Archive& archive) const;
    wxWindow* createEditor(quor::TypedProperty<GaugeFont>& property,
                           const quor::PropertyEditorContext& context, long style) const;
};

/// Sets the fonts of several gauges. While the user edits them, only the edited part of each font changes.
template <>
void quor::MultiProperty<GaugeFont, GaugeFontPropertyPolicy>::setValue(const GaugeFont& font);

extern template class quor::Property2<GaugeFont, GaugeFontPropertyPolicy>;
