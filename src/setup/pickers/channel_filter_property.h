/*
 * Describes how a property handles a filter chain that is edited in place: it is never stored, has
 * empty text, and can't be read from text or converted to a variant.
 */
#pragma once

#include "setup/channels/input_modifier_chain.h"
#include "widgets/properties/typed_property.h"

/// A property for the filters of a gauge's input. Its editor writes directly to the chain.
class ChannelFilterPropertyPolicy : public quor::PropertyPolicy {
  public:
    ChannelFilterPropertyPolicy() { storeMode = quor::StoreMode::Never; }

    quor::String toText(const InputModifierChain&) const { return {}; }
    std::optional<InputModifierChain> fromText(const quor::String&) const { return std::nullopt; }
    quor::Variant toVariant(const InputModifierChain& chain) const;
    std::optional<InputModifierChain> fromVariant(const quor::Variant& value) const;
    wxWindow* createEditor(quor::TypedProperty<InputModifierChain>& property,
                           const quor::PropertyEditorContext& context, long style) const;
};

// Stops including files from instantiating the class themselves; they link to the instance in the
// .cpp file.
extern template class quor::Property2<InputModifierChain, ChannelFilterPropertyPolicy>;
