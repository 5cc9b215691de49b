#pragma once

#include <memory>

#include "framework/units/number_kind.h"
#include "setup/sensors/colour_gradient.h"
#include "widgets/properties/typed_property.h"

class Setup;

/// For properties that hold a colour map or another gradient. Their text is the name of the style or of the
/// shared preset. They can't be set by a text or a variant.
class ColourMapPropertyPolicy : public quor::PropertyPolicy {
  public:
    /// The owner may be null. If it is a ColourGradientWithPreview, it previews what the user tries.
    ColourMapPropertyPolicy(Setup& setup, quor::GuardedObject* owner);

    std::weak_ptr<Setup> setup;
    quor::GuardedPtr<quor::GuardedObject> owner;
    quor::units::NumberKindGetter kind; ///< of the numbers at the ends of a gradient's range

    quor::String toText(const ColourGradient& gradient) const;
    std::optional<ColourGradient> fromText(const quor::String& text) const;
    quor::Variant toVariant(const ColourGradient& gradient) const;
    std::optional<ColourGradient> fromVariant(const quor::Variant& value) const;
    void serialize(quor::TypedProperty<ColourGradient>& property, quor::Archive& archive) const;
    wxWindow* createEditor(quor::TypedProperty<ColourGradient>& property,
                           const quor::PropertyEditorContext& context, long style) const;
};

extern template class quor::Property2<ColourGradient, ColourMapPropertyPolicy>;
