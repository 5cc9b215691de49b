#pragma once

#include <memory>

#include "framework/units/number_kind.h"
#include "setup/sensors/colour_gradient.h"
#include "widgets/properties/typed_property.h"

class Setup;

/// A colour map or a gradient. It is shown by the name of its style or its shared preset, and neither a text
/// nor a variant can set it.
class ColourMapPropertyPolicy : public quor::PropertyPolicy {
  public:
    /// The owner is what the gradient belongs to, and may be null. A ColourGradientWithPreview shows what the
    /// user tries.
    ColourMapPropertyPolicy(Setup& setup, quor::GuardedObject* owner);

    std::weak_ptr<Setup> setup;
    quor::GuardedPtr<quor::GuardedObject> owner;
    quor::units::NumberKindGetter kind; ///< of the ends of its range

    quor::String toText(const ColourGradient& gradient) const;
    std::optional<ColourGradient> fromText(const quor::String& text) const;
    quor::Variant toVariant(const ColourGradient& gradient) const;
    std::optional<ColourGradient> fromVariant(const quor::Variant& value) const;
    void serialize(quor::TypedProperty<ColourGradient>& property, quor::Archive& archive) const;
    wxWindow* createEditor(quor::TypedProperty<ColourGradient>& property,
                           const quor::PropertyEditorContext& context, long style) const;
};

extern template class quor::Property2<ColourGradient, ColourMapPropertyPolicy>;
