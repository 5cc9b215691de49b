#pragma once

#include <memory>

#include "graphics/fonts/gauge_font.h"
#include "widgets/properties/typed_property.h"

class Setup;

/// The font of a gauge or a page. It is shown as "Arial,14", and neither a text nor a variant can set it.
class GaugeFontPropertyPolicy : public quor::PropertyPolicy {
  public:
    explicit GaugeFontPropertyPolicy(Setup& setup);

    /// Whose embedded fonts may be chosen.
    std::weak_ptr<Setup> setup;

    quor::String toText(const GaugeFont& font) const { return font.toString(); }
    std::optional<GaugeFont> fromText(const quor::String& text) const;
    quor::Variant toVariant(const GaugeFont& font) const;
    std::optional<GaugeFont> fromVariant(const quor::Variant& value) const;
    void serialize(quor::TypedProperty<GaugeFont>& property, quor::Archive& archive) const;
    wxWindow* createEditor(quor::TypedProperty<GaugeFont>& property,
                           const quor::PropertyEditorContext& context, long style) const;
};

/// An edit in the form changes only its part of each font.
template <>
void quor::MultiProperty<GaugeFont, GaugeFontPropertyPolicy>::setValue(const GaugeFont& font);

extern template class quor::Property2<GaugeFont, GaugeFontPropertyPolicy>;
