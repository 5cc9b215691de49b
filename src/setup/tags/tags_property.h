#pragma once

#include "setup/model/setup_item.h"
#include "widgets/properties/typed_property.h"

/// A property for the tags of an item. Its value is the item itself, whose tags the editor changes.
class TagsEditorPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::RCPtr<SetupItem>;

    quor::String toText(const Value& item) const;
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    /// Throws a quor::PropertyError, as an item can't be converted.
    quor::Variant toVariant(const Value& item) const;

    /// Loads or saves the item's tags.
    void serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const;
    /// Returns null if several items are edited together.
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;
};

extern template class quor::Property2<quor::RCPtr<SetupItem>, TagsEditorPolicy>;
