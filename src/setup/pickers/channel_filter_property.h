#pragma once

#include "setup/channels/input_modifier_chain.h"
#include "widgets/properties/typed_property.h"

/// The filters of a gauge's input. They have neither text nor variant: the user edits them in a picker, which
/// writes into the chain itself.
class ChannelFilterPropertyPolicy : public quor::PropertyPolicy {
  public:
    ChannelFilterPropertyPolicy() { storeMode = quor::StoreMode::Never; }

    quor::String toText(const InputModifierChain&) const { return {}; }
    std::optional<InputModifierChain> fromText(const quor::String&) const { return std::nullopt; }
    /// Both throw a quor::PropertyError.
    quor::Variant toVariant(const InputModifierChain& chain) const;
    std::optional<InputModifierChain> fromVariant(const quor::Variant& value) const;
    wxWindow* createEditor(quor::TypedProperty<InputModifierChain>& property,
                           const quor::PropertyEditorContext& context, long style) const;
};

extern template class quor::Property2<InputModifierChain, ChannelFilterPropertyPolicy>;
